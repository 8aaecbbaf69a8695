/*
 * Decides which form elements can be table columns and builds the column for one; the two are
 * independent, so callers have to filter first.
 */
import { unitSettings } from '@/components/kolt-form/b-number/number'
import { fitsRow, valueKindOf } from '@/components/kolt-form/elementTypes'
import { isDataField, parseJson } from '@/components/kolt-form/formUtils'
import type { ElementConfig, FormElementDefinition } from '@/components/kolt-form/types'
import type { TableColumn } from '@/static/mixins/table'

export const fitsCell = ({ uniqueName, elementName }: FormElementDefinition): boolean => isDataField(uniqueName) && fitsRow(elementName)

/** Table column for a form element. Numbers are right-aligned with their unit. */
export function valueColumn({ elementName, showName, elementConfigJson }: FormElementDefinition): TableColumn {
  const config = parseJson<ElementConfig>(elementConfigJson, {})
  // `showName` replaces only an undefined title; an empty one stays empty.
  const { title = showName } = config
  if (valueKindOf(elementName) !== 'number') return { title }
  // The unit settings are spread last, so they would override a `title` or `tdStyle` of the same
  // name.
  return { title, tdStyle: { textAlign: 'right' }, ...unitSettings(elementName, config) }
}
