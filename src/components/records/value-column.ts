import { notFormSysFields, parseJson } from '@/components/kolt-form/formUtils'
import type { ElementConfig, FormElementDefinition } from '@/components/kolt-form/types'
import type { TableColumn } from '@/static/mixins/table'

/** Elements without a value that fits into a cell. */
const valueless = new Set(['subform', 'segment_line', 'statictext', 'static_picture'])

export const fitsCell = ({ uniqueName, elementName }: FormElementDefinition): boolean =>
  notFormSysFields(uniqueName) && !valueless.has(elementName) && !elementName.endsWith('_plugin')

/** How the values of a form element stand in a table: its title, and numbers to the right with their unit. */
export function valueColumn({ elementName, showName, elementConfigJson }: FormElementDefinition): TableColumn {
  const { title = showName, number_units: unit } = parseJson<ElementConfig>(elementConfigJson, {})
  if (elementName !== 'number') return { title }
  const units = unit && unit !== '无' ? { units: unit, unitsPosition: unit === '%' ? 'right' : 'left' } : {}
  return { title, tdStyle: { textAlign: 'right' }, ...units }
}
