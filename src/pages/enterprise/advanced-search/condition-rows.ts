import type { PickerKind } from '@/pages/enterprise/person-select/open'
import type { SearchField } from '@/http/groups/form'
import { asSearch, condition, type Conditions } from '@/utils/conditions'
import { searchWords } from '@/utils/texts'
import type { AdvancedSearchRow } from './open'

/** What the picker of persons and organisations chooses for a value type. */
export const pickerKinds: Record<string, PickerKind> = { STAFF: 'staff', DEPMENT: 'department', ORGANIZ: 'struct', POST: 'post' }
const ranges = ['DATE', 'TIME', 'DATETIME', 'ENUMITEM']

export const isTest = (word: string): boolean => word === '为空' || word === '非空'

export const emptyRow = (): AdvancedSearchRow => ({
  aliasName: '',
  uniqueName: '',
  condition: '',
  value: '',
  type: '',
  operator: '并且',
  valueId: '',
  conditionOperators: [],
  enum: {},
})

export const rowFor = ({ aliasName, uniqueName, type, conditionOperators, value }: SearchField, word = ''): AdvancedSearchRow => ({
  ...emptyRow(),
  aliasName,
  uniqueName,
  type,
  conditionOperators: conditionOperators ?? [],
  enum: value ?? {},
  condition: word,
})

/** The first fields to fill in; of times from when to when. */
export function defaultRows(fields: SearchField[]): AdvancedSearchRow[] {
  return fields.slice(0, 5).flatMap((field) => {
    const words = ranges.includes(field.type) ? ['大于等于', '小于等于'] : [pickerKinds[field.type] ? '包含' : '等于']
    return words.map((word) => rowFor(field, word))
  })
}

/** The search that the rows make; unfinished ones count for nothing. */
export function toSearch(rows: AdvancedSearchRow[]): string {
  const conditions: Conditions = {}
  for (const { uniqueName, condition: word, value, valueId, type, operator } of rows) {
    if (!uniqueName || !word || (!value && !isTest(word))) continue
    const isPicked = type === 'ENUM' || type in pickerKinds
    // What a field is compared with may end as it does.
    const isWhole = /^不?等于$/.test(word) && value.endsWith('。')
    const sent = isTest(word) ? '' : isPicked ? valueId : isWhole ? value : searchWords(value)
    const names = type in pickerKinds ? (isTest(word) ? '' : value) : undefined
    ;(conditions[uniqueName] ??= []).push(condition(word, sent, type, operator, names))
  }
  return asSearch(conditions)
}
