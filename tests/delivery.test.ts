// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { FormDataRecord, SavedFormRecord, SubformRowValue } from '../src/components/kolt-form/types'
import { ApiError } from '../src/http/envelope'
import { closeDialog, notices } from '../src/shell/notices'
import { RecordSaver, type SaveTarget } from '../src/components/kolt-form/record-saver'
import { hasSubmittedValues, storedRows, type SentRecord } from '../src/components/kolt-form/sent-record'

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
  return { record, rows: { lines: rows.map(([key], i) => ({ key, number: i + 1, values: all[i]!.formElements })) } }
}
const stored = (version: number, title: string | number, rows: Row[]): FormDataRecord => ({
  id: 'r',
  version,
  formElements: [cell('title', title), { un: 'lines', sv: null, rv: { selectDatas: rows.map(toRow) } }],
})
const lost = () => Promise.reject(new ApiError({ errMsg: 'request:fail' }))

test('what was stored without an answer goes into the form before the next changes go out', async () => {
  const save = vi.fn<SaveTarget['save']>(lost)
  const fetch = vi.fn<NonNullable<SaveTarget['fetch']>>(lost)
  const takeStored = vi.fn<NonNullable<SaveTarget['takeStored']>>(async () => next)
  const delivery = new RecordSaver({ kind: 'record', save, fetch, takeStored })
  const [first, next] = [sent('A', [['k1', '轴承']]), sent('A', [['k1', undefined, 'id1']])] // prettier-ignore
  await expect(delivery.send(first, false)).rejects.toThrow('可能已经保存')

  const now = stored(2, 'A', [['', '轴承', 'id1']]) // prettier-ignore
  fetch.mockResolvedValue(now)
  save.mockResolvedValue({ formData: [{ id: 'r' }] })
  await delivery.send(sent('B', [['k1', '轴承']]), false) // prettier-ignore
  expect(takeStored.mock.calls).toEqual([[first, now]])
  expect(save.mock.lastCall![0]).toBe(next.record)
})

test('a save that was stored counts without being sent again; elsewhere than in a form, later changes go over its version', async () => {
  let now = stored(1, 'B', [])
  // A typed "12.50" comes back as a number.
  const save = vi.fn<SaveTarget['save']>(() => ((now = stored(8, 12.5, [])), lost()))
  const fetch = vi.fn<NonNullable<SaveTarget['fetch']>>(async () => now)
  const delivery = new RecordSaver({ kind: 'contact', save, fetch })
  expect([await delivery.send(sent('12.50', []), false), save.mock.calls.length]).toEqual([{ formData: [{ id: 'r' }] }, 1])
  fetch.mockImplementationOnce(lost)
  await expect(delivery.send(sent('12.50', []), false)).rejects.toThrow('可能已经保存')
  await delivery.send(sent('13', []), false).catch(() => {})
  expect(save.mock.lastCall![0].version).toBe(8)
})

test('what a server has stored without a word about it is stored', async () => {
  const post = { kind: 'silent', save: async () => null as never }
  for (const way of [post, { ...post, fetch: async () => stored(2, 'A', []) }])
    expect(await new RecordSaver(way).send(sent('A', []), false)).toBeTruthy()
})

test('a new record is found by what the user gave, whatever the server has set; an equal one that was there before is not it', async () => {
  const twin = { ...stored(1, 'A', []), id: 'twin' }
  const rows = [twin]
  const time = (at: string) => cell('time', at)
  const visit: SentRecord = { ...sent('A', []), fixed: ['time'] }
  visit.record.formElements.push(time('09:00'))
  const save = vi.fn(lost)
  const delivery = () => new RecordSaver({ kind: 'visit', save, list: async () => rows })
  await expect(delivery().send(visit, false)).rejects.toThrow('可能已经提交成功')

  const again = delivery().send(visit, false)
  await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
  closeDialog(false)
  expect([await again, save.mock.calls.length]).toEqual([undefined, 1])

  rows.unshift({ ...twin, id: 'new', formElements: [...twin.formElements, time('09:01')] })
  const later = { ...visit, record: { ...visit.record, formElements: [...visit.record.formElements.slice(0, -1), time('09:05')] } }
  expect([await delivery().send(later, false), save.mock.calls.length]).toEqual([{ formData: [{ id: 'new' }] }, 1])
})

test('a new row that was stored without an answer is found below the one that somebody else has added since', async () => {
  const wanted = sent('A', [['k1', '轴承'], ['k2', '手套', 'id2']]) // prettier-ignore
  const now = stored(3, 'A', [['', '气缸', 'id3'], ['', '轴承', 'id1'], ['', '手套', 'id2']]) // prettier-ignore
  const save = vi.fn<SaveTarget['save']>(lost)
  const delivery = new RecordSaver({ kind: 'record', save, fetch: async () => now })
  expect([await delivery.send(wanted, false), save.mock.calls.length]).toEqual([{ formData: [{ id: 'r' }] }, 1])
  expect([...storedRows(wanted, now)]).toEqual([['k1', 'id1']])
})

test('a draft in which only rows differ is another one', () => {
  const draft = (...names: string[]) => {
    const selectDatas = names.map((name, i) => toRow(['', name], i))
    const rv = { insertDatas: [], updateDatas: [], deleteDatas: [], selectDatas }
    return { formElements: [cell('title', 'A'), { un: 'lines', sv: null, rv }], version: null, hasQfPaymentPlugin: false }
  }
  const own = draft('轴承', '手套')
  expect([own, draft('轴承', '气缸'), draft('轴承', '手套', '气缸'), draft('轴承')].map((it) => hasSubmittedValues(it, own, true))).toEqual([true, false, false, false]) // prettier-ignore
})
