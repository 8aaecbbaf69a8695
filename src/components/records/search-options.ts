import type { SortOption } from '@/components/OrderBy/order'
import { notFormSysFields, notPluginFields, parseJson } from '@/components/kolt-form/formUtils'
import type { FormDefinition } from '@/components/kolt-form/types'
import type { SearchField } from '@/http/groups/form'

/** Fields without a value that has an order. */
const notSortArray = new Set(
  'picture_upload map_pickup annex_upload video_play subform statictext segment_line static_picture payment_qf_plugin ocr_plugin calculate_plugin'.split(
    ' ',
  ),
)
const choiceFields = ['checkbox', 'pull_down', 'cascade_select']

export function sortOptionsOf({ formElements }: Pick<FormDefinition, 'formElements'>): SortOption[] {
  const isSortable = ({ uniqueName, elementName }: (typeof formElements)[number]) =>
    notFormSysFields(uniqueName) && notPluginFields(elementName) && !notSortArray.has(elementName)
  const titleOf = (config?: string) => parseJson<{ title?: string }>(config, {}).title
  return [
    { name: '默认排序' },
    ...formElements
      .filter(isSortable)
      .map(({ uniqueName, elementConfigJson, showName }) => ({ un: uniqueName, asc: true, name: titleOf(elementConfigJson) || showName })),
  ]
}

/** The fields whose options narrow the list. */
export const filtersOf = (fields: SearchField[]): SearchField[] => fields.filter(({ elementName }) => choiceFields.includes(elementName))
