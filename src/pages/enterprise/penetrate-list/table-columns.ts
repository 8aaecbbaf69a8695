import { notFormSysFields, parseJson } from '@/components/kolt-form/formUtils'
import type { ElementConfig, FormDefinition } from '@/components/kolt-form/types'
import type { PenetrateReply } from '@/http/groups/form'
import type { TableColumn, TableRow } from '@/static/mixins/table'

/** Elements without a value that fits into a cell. */
const valueless = new Set(['subform', 'segment_line', 'statictext', 'static_picture'])

export function columnsOf({ formElements }: FormDefinition): TableColumn[] {
  return formElements
    .filter(({ uniqueName, elementName }) => notFormSysFields(uniqueName) && !valueless.has(elementName))
    .map(({ uniqueName: key, elementName, elementConfigJson }) => {
      const { title, number_units: unit } = parseJson<ElementConfig>(elementConfigJson, {})
      if (elementName !== 'number') return { key, title }
      const units = unit && unit !== '无' ? { units: unit, unitsPosition: unit === '%' ? 'right' : 'left' } : {}
      return { key, title, tdStyle: { textAlign: 'right' }, ...units }
    })
}

export const toRow = ({ id, formElements }: PenetrateReply['aaData'][number]): TableRow => ({
  ...Object.fromEntries(formElements.map(({ un, rv }) => [un, rv])),
  id,
})
