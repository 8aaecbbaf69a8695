// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { FormDataRecord, SavedFormRecord, SubformRowValue } from '../src/components/kolt-form/types'
import { CallError } from '../src/http/envelope'
import { answerDialog, notices } from '../src/shell/notices'
import { Delivery, type Post } from '../src/components/kolt-form/delivery'
import type { SentRecord } from '../src/components/kolt-form/sent-record'

const cell = (un: string, value: unknown) => ({ un, sv: value, rv: value })
type Row = [key: string, name?: string, id?: string]
const toRow = ([, name, id]: Row, i: number): SubformRowValue => ({
  formElements: [...(id ? [cell('id', id)] : []), cell('row_no', i + 1), ...(name ? [cell('name', name)] : [])],
  version: 1,
})

/** Rows by their keys in the form; one without a name was left alone. */
function sent(title: string, rows: Row[], gone: string[] = []): SentRecord {
  const all = rows.map(toRow)
  const rv = {
    insertDatas: all.filter((_, i) => !rows[i]![2]),
    updateDatas: all.filter((_, i) => rows[i]![2]),
    deleteDatas: gone.map((id) => ({ formElements: [{ un: 'id', sv: id }] })),
    selectDatas: [],
  }
  const record: SavedFormRecord = { formElements: [cell('title', title), { un: 'lines', rv }], version: 1, hasQfPaymentPlugin: false }
  return { record, rows: { lines: rows.map(([key], i) => ({ key, number: i + 1 })) } }
}
const stored = (version: number, title: string | number, rows: Row[]): FormDataRecord => ({
  id: 'r',
  version,
  formElements: [cell('title', title), { un: 'lines', sv: null, rv: { selectDatas: rows.map(toRow) } }],
})
const lost = () => Promise.reject(new CallError({ errMsg: 'request:fail' }))

test('rows that were stored without an answer are changed by the next save, not added again, and those taken out since are deleted', async () => {
  const saved: SavedFormRecord[] = []
  let isReached = false
  const post: Post = {
    kind: 'record',
    save: async (record) => {
      saved.push(record)
      return saved.length > 1 ? { formData: [{ id: 'r' }] } : lost()
    },
    fetch: async () => (isReached ? stored(2, 'A', [['', '轴承', 'id1'], ['', '皮带', 'id2']]) : lost()), // prettier-ignore
  }
  const delivery = new Delivery(post)
  await expect(delivery.send(sent('A', [['k1', '轴承'], ['k2', '皮带']]), false)).rejects.toThrow() // prettier-ignore
  isReached = true
  await delivery.send(sent('A', [['k2', '同步带'], ['k3', '齿轮']]), false) // prettier-ignore

  const { rv } = saved[1]!.formElements[1]!
  const ids = (rows: { formElements: { un: string; sv?: unknown }[] }[]) =>
    rows.map(({ formElements }) => formElements.find(({ un }) => un === 'id')?.sv)
  expect(saved[1]!.version).toBe(2)
  expect([ids(rv.insertDatas), ids(rv.updateDatas), ids(rv.deleteDatas)]).toEqual([[undefined], ['id2'], ['id1']])
})

test('over a newer state only the changed rows are sent, and a save that was stored counts without being sent again', async () => {
  const saved: SavedFormRecord[] = []
  let now = stored(7, 'B', [['', '轴承', 'id1'], ['', '皮带', 'id2']]) // prettier-ignore
  const post: Post = {
    kind: 'record',
    save: async (record) => {
      saved.push(record)
      // A typed "12.50" comes back as a number.
      now = stored(8, 12.5, [['', '轴承', 'id1'], ['', '同步带', 'id2']]) // prettier-ignore
      return lost()
    },
    fetch: async () => now,
  }
  const delivery = new Delivery(post)
  delivery.base = await delivery.newerThan(1)
  const changes = sent('12.50', [['k1', undefined, 'id1'], ['k2', '同步带', 'id2']]) // prettier-ignore
  expect(await delivery.send(changes, false)).toEqual({ formData: [{ id: 'r' }] })
  expect(saved).toHaveLength(1)
  expect(saved[0]!.version).toBe(7)
  expect(saved[0]!.formElements[1]!.rv.updateDatas).toHaveLength(1)
})

test('what a server has stored without a word about it is stored', async () => {
  const post = { kind: 'silent', save: async () => null as never }
  for (const way of [post, { ...post, fetch: async () => stored(2, 'A', []) }])
    expect(await new Delivery(way).send(sent('A', []), false)).toBeTruthy()
})

test('a new record is found by what the user gave, whatever the server has set; an equal one that was there before is not it', async () => {
  const twin = { ...stored(1, 'A', []), id: 'twin' }
  const rows = [twin]
  const time = (at: string) => cell('time', at)
  const visit: SentRecord = { ...sent('A', []), fixed: ['time'] }
  visit.record.formElements.push(time('09:00'))
  const save = vi.fn(lost)
  const delivery = () => new Delivery({ kind: 'visit', save, list: async () => rows })
  await expect(delivery().send(visit, false)).rejects.toThrow('可能已经提交成功')

  const again = delivery().send(visit, false)
  await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
  answerDialog(false)
  expect([await again, save.mock.calls.length]).toEqual([undefined, 1])

  rows.unshift({ ...twin, id: 'new', formElements: [...twin.formElements, time('09:01')] })
  const later = { ...visit, record: { ...visit.record, formElements: [...visit.record.formElements.slice(0, -1), time('09:05')] } }
  expect([await delivery().send(later, false), save.mock.calls.length]).toEqual([{ formData: [{ id: 'new' }] }, 1])
})
