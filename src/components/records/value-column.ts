import { fitsRow, heldBy } from '@/components/kolt-form/elementTypes'
import { notFormSysFields, parseJson } from '@/components/kolt-form/formUtils'
import type { ElementConfig, FormElementDefinition } from '@/components/kolt-form/types'
import type { TableColumn } from '@/static/mixins/table'

export const fitsCell = ({ uniqueName, elementName }: FormElementDefinition): boolean =>
  notFormSysFields(uniqueName) && fitsRow(elementName)

/** How the values of a form element stand in a table: its title, and numbers to the right with their unit. */
export function valueColumn({ elementName, showName, elementConfigJson }: FormElementDefinition): TableColumn {
  const { title = showName, number_units: unit } = parseJson<ElementConfig>(elementConfigJson, {})
  if (heldBy(elementName) !== 'number') return { title }
  const units = unit && unit !== '无' ? { units: unit, unitsPosition: unit === '%' ? 'right' : 'left' } : {}
  return { title, tdStyle: { textAlign: 'right' }, ...units }
}
