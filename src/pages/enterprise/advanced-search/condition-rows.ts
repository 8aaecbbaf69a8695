/*
 * Builds the editable rows of an advanced search from form fields, and turns the rows back into
 * the text of a query. `toSearch` groups conditions by `uniqueName` in row order, so both ends of
 * a range land in the same list.
 */
import type { PickerKind } from '@/pages/enterprise/person-select/open'
import type { SearchField } from '@/http/groups/form'
import { toSearchParameter, condition, type Conditions } from '@/utils/conditions'
import { searchWords } from '@/utils/texts'
import type { AdvancedSearchRow } from './open'

/** What the person picker offers for a value type. */
export const pickerKinds: Record<string, PickerKind> = { STAFF: 'staff', DEPMENT: 'department', ORGANIZ: 'struct', POST: 'post' }
const rangeTypes = ['DATE', 'TIME', 'DATETIME', 'ENUMITEM']

export const isPresenceOperator = (comparison: string): boolean => comparison === '为空' || comparison === '非空'

/**
 * A function rather than a constant, so that rows don't share one `conditionOperators` array or
 * `enum` object.
 */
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

export const rowFor = ({ aliasName, uniqueName, type, conditionOperators, value }: SearchField, comparison = ''): AdvancedSearchRow => ({
  ...emptyRow(),
  aliasName,
  uniqueName,
  type,
  conditionOperators: conditionOperators ?? [],
  enum: value ?? {},
  condition: comparison,
})

/** Rows for the first five fields: two for a range, else one. */
export function defaultRows(fields: SearchField[]): AdvancedSearchRow[] {
  return fields.slice(0, 5).flatMap((field) => {
    // A DATE field gives 大于等于 and 小于等于, a STAFF field 包含, and a type in neither list 等于. Five
    // range fields therefore make ten rows.
    const comparisons = rangeTypes.includes(field.type) ? ['大于等于', '小于等于'] : [pickerKinds[field.type] ? '包含' : '等于']
    return comparisons.map((comparison) => rowFor(field, comparison))
  })
}

/** The search as the server reads it, without incomplete rows. */
export function toSearch(rows: AdvancedSearchRow[]): string {
  const conditions: Conditions = {}
  for (const { uniqueName, condition: comparison, value, valueId, type, operator } of rows) {
    // 为空 and 非空 count as complete without a value. Other rows without one are dropped, so
    // untouched default rows don't narrow the search.
    if (!uniqueName || !comparison || (!value && !isPresenceOperator(comparison))) continue
    const hasValueId = type === 'ENUM' || type in pickerKinds
    // `searchWords` would remove the full stop of an exact value.
    const keepsFullStop = /^不?等于$/.test(comparison) && value.endsWith('。')
    // The order matters: a presence operator discards a leftover value, and selected options send
    // their ids, not the displayed text. Typed "完成。" stays as it is with 等于, but goes through
    // `searchWords` with 包含.
    const searchValue = isPresenceOperator(comparison) ? '' : hasValueId ? valueId : keepsFullStop ? value : searchWords(value)
    // Only picker types pass names along with the ids; ENUM sends just its key.
    const names = type in pickerKinds ? (isPresenceOperator(comparison) ? '' : value) : undefined
    ;(conditions[uniqueName] ??= []).push(condition(comparison, searchValue, type, operator, names))
  }
  return toSearchParameter(conditions)
}
