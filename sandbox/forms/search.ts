import type { Value, FormRecord } from './fields'
import type { Form } from './form'
import { fieldsOf, isSubform } from './records'

interface Condition {
  key: string
  word: string
  value: string
  type: string
  /** "或者" joins it to the next condition. */
  isOr: boolean
}

/** "word|value|TYPE|operator", for people and departments followed by their names; the value may contain "|". */
const conditionPattern = /^([^|]*)\|(.*)\|([A-Z]*)\|(并且|或者)(?:\|[^|]*)?$/s

function read(text = ''): Condition[] {
  const lists: Record<string, string[]> = text ? (JSON.parse(text) ?? {}) : {}
  return Object.entries(lists).flatMap(([key, list]) =>
    list.flatMap((one) => {
      const [, word = '', value = '', type = '', operator] = conditionPattern.exec(one) ?? []
      return operator ? [{ key, word, value, type, isOr: operator === '或者' }] : []
    }),
  )
}

/** The ids in a stored value of people, departments or options. */
function partsOf(sv: unknown): string[] {
  const text = String(sv ?? '')
  return text.startsWith('[') ? (JSON.parse(text) as { sourceId: string }[]).map(({ sourceId }) => sourceId) : text.split(',')
}

const isListed = new Set(['ENUM', 'STAFF', 'DEPMENT', 'ORGANIZ', 'POST'])

function matches({ sv, rv }: Value, { word, value, type }: Condition): boolean {
  const isEmpty = sv === null || sv === ''
  if (word === '为空') return isEmpty
  if (word === '非空') return !isEmpty
  if (isListed.has(type)) {
    const searchedIds = value.split(',')
    const found = partsOf(sv).some((part) => searchedIds.some((id) => part === id || part.startsWith(`${id}:`)))
    return word === '不等于' ? !found : found
  }
  const [own, other] =
    type === 'NUMBER' ? [Number(sv), Number(value)] : [String((type.includes('DATE') || type === 'TIME' ? sv : rv) ?? ''), value]
  if (word === '包含') return String(own).includes(value)
  if (word === '不等于') return own !== other
  if (isEmpty) return false
  return own === other || (word === '大于等于' ? own > other : word === '小于等于' && own < other)
}

/** The values of a field in a record: one, or one for each row. */
function valuesAt(record: FormRecord, key: string): Value[] {
  const [own = '', child] = key.split('.')
  if (child) return (record.rows[own] ?? []).flatMap(({ values }) => values[child] ?? [])
  return record.values[own] ? [record.values[own]] : []
}

type Shows = (key: string) => boolean

/** Conditions joined by "或者" form a group; in each group one must match. Fields that are hidden from the user never match. */
export function search(texts: (string | undefined)[], shows: Shows): (record: FormRecord) => boolean {
  const groups = texts.flatMap((text) => {
    const own: Condition[][] = [[]]
    for (const condition of read(text)) {
      own.at(-1)!.push(condition)
      if (!condition.isOr) own.push([])
    }
    return own.filter((group) => group.length)
  })
  return (record) =>
    groups.every((group) => group.some((one) => shows(one.key) && valuesAt(record, one.key).some((value) => matches(value, one))))
}

/** Whether a field that the user may see contains the keyword. */
export function containsKeyword(form: Form, record: FormRecord, keyword = '', shows: Shows): boolean {
  const word = keyword.trim().toLowerCase()
  if (!word) return true
  return fieldsOf(form.fields).some((field) => {
    const keys = isSubform(field) ? fieldsOf(field.fields).map(({ un }) => `${field.un}.${un}`) : [field.un]
    return keys.some(
      (key) =>
        shows(key) &&
        valuesAt(record, key).some(({ rv }) =>
          String(rv ?? '')
            .toLowerCase()
            .includes(word),
        ),
    )
  })
}

const collator = new Intl.Collator('zh-CN', { numeric: true })

/** Sorts by the field that the pages send, places by distance if known; without a field the newest record is first. */
export function sorted(records: FormRecord[], text = '', shows: Shows): FormRecord[] {
  const [order] = (text ? JSON.parse(text) : null) ?? []
  if (!order || !shows(order.un)) return records.toReversed()
  const shown = (record: FormRecord) => {
    const [value] = valuesAt(record, order.un)
    return String((value?.sv as { distance?: number } | null)?.distance ?? value?.rv ?? '')
  }
  return records.toSorted((a, b) => collator.compare(shown(a), shown(b)) * (String(order.asc) === 'false' ? -1 : 1))
}
