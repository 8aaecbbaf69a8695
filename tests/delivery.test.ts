// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import type { FormDataRecord, SavedFormRecord, SubformRowValue } from '../src/components/kolt-form/types'
import { ApiError } from '../src/http/envelope'
import { closeDialog, notices } from '../src/shell/notices'
import { RecordSaver, type SaveTarget } from '../src/components/kolt-form/record-saver'
import { hasSubmittedValues, idsOfNewRows, type SentRecord } from '../src/components/kolt-form/sent-record'

/**
 * Builds a field value whose stored and displayed forms are the same.
 */
const cell = (un: string, value: unknown) => ({ un, sv: value, rv: value })
/**
 * A row without an id is new; one with an id already exists on the server.
 */
type Row = [key: string, name?: string, id?: string]
const toRow = ([, name, id]: Row, i: number): SubformRowValue => ({
  formElements: [...(id ? [cell('id', id)] : []), cell('row_no', i + 1), ...(name ? [cell('name', name)] : [])],
  version: 1,
})

/** Rows have their keys in the form; one without a name is unchanged. */
function buildSentRecord(title: string, rows: Row[], deletedIds: string[] = []): SentRecord {
  // Keeps the order of `rows`, so the same index leads from a built row back to its key and id in
  // the filters below.
  const all = rows.map(toRow)
  const rv = {
    insertDatas: all.filter((_, i) => !rows[i]![2]),
    updateDatas: all.filter((_, i) => rows[i]![2]),
    deleteDatas: deletedIds.map((id) => ({ formElements: [{ un: 'id', sv: id }] })),
    selectDatas: [],
  }
  const record: SavedFormRecord = { formElements: [cell('title', title), { un: 'lines', rv }], version: 1, hasQfPaymentPlugin: false }
  // Keeps the keys beside the record, because the submitted rows themselves don't contain them.
  return { record, rows: { lines: rows.map(([key], i) => ({ key, number: i + 1, values: all[i]!.formElements })) } }
}
const buildStoredRecord = (version: number, title: string | number, rows: Row[]): FormDataRecord => ({
  id: 'r',
  version,
  formElements: [cell('title', title), { un: 'lines', sv: null, rv: { selectDatas: rows.map(toRow) } }],
})
/**
 * An error without a server answer: the request may or may not have been carried out.
 */
const failWithoutResponse = () => Promise.reject(new ApiError({ errMsg: 'request:fail' }))

test('after a lost response, the stored record is merged into the form before the next save', async () => {
  // Both the save and the check afterwards fail at first, so the saver can't find out whether the
  // record was stored and has to say so.
  const save = vi.fn<SaveTarget['save']>(failWithoutResponse)
  const fetch = vi.fn<NonNullable<SaveTarget['fetch']>>(failWithoutResponse)
  // `next` is declared further down, which works because the function runs only after that.
  const mergeStored = vi.fn<NonNullable<SaveTarget['mergeStored']>>(async () => next)
  const saver = new RecordSaver({ kind: 'record', save, fetch, mergeStored })
  const [first, next] = [buildSentRecord('A', [['k1', '轴承']]), buildSentRecord('A', [['k1', undefined, 'id1']])] // prettier-ignore
  await expect(saver.send(first, false)).rejects.toThrow('可能已经保存')

  const now = buildStoredRecord(2, 'A', [['', '轴承', 'id1']]) // prettier-ignore
  fetch.mockResolvedValue(now)
  // From here on the server answers, so the next `send` can first fetch the stored record and
  // merge it.
  save.mockResolvedValue({ formData: [{ id: 'r' }] })
  await saver.send(buildSentRecord('B', [['k1', '轴承']]), false) // prettier-ignore
  expect(mergeStored.mock.calls).toEqual([[first, now]])
  // The request has to carry the merged record, in which the row already has the id `id1`. Sending
  // the row as new once more would create it twice.
  expect(save.mock.lastCall![0]).toBe(next.record)
})

test("after a lost response, a stored record isn't saved again, and later saves use the version of the stored record", async () => {
  // The stored record starts with another title, so it can't be mistaken for the submitted one
  // before `save` has run.
  let now = buildStoredRecord(1, 'B', [])
  // The server returns the entered "12.50" as a number.
  const save = vi.fn<SaveTarget['save']>(() => ((now = buildStoredRecord(8, 12.5, [])), failWithoutResponse()))
  const fetch = vi.fn<NonNullable<SaveTarget['fetch']>>(async () => now)
  const saver = new RecordSaver({ kind: 'contact', save, fetch })
  // The save fails, but the fetched record has the same content, so `send` reports success after a
  // single save. "12.50" and 12.5 have to count as equal.
  expect([await saver.send(buildSentRecord('12.50', []), false), save.mock.calls.length]).toEqual([{ formData: [{ id: 'r' }] }, 1])
  // Only the next fetch fails, which leaves the result of the following save unknown.
  fetch.mockImplementationOnce(failWithoutResponse)
  await expect(saver.send(buildSentRecord('12.50', []), false)).rejects.toThrow('可能已经保存')
  // The save stub rejects here too, so the outcome is ignored. What matters is the version it was
  // called with: 8 from the stored record instead of 1 from the form.
  await saver.send(buildSentRecord('13', []), false).catch(() => {})
  expect(save.mock.lastCall![0].version).toBe(8)
})

test('a save counts as successful if the server responds without data', async () => {
  // One target can fetch the stored record and the other can't; neither may treat the missing data
  // as a failure.
  const targetWithoutFetch = { kind: 'silent', save: async () => null as never }
  for (const target of [targetWithoutFetch, { ...targetWithoutFetch, fetch: async () => buildStoredRecord(2, 'A', []) }])
    expect(await new RecordSaver(target).send(buildSentRecord('A', []), false)).toBeTruthy()
})

test("after a lost response, the saved record is found by the user's input, ignoring older identical records", async () => {
  const identicalRecord = { ...buildStoredRecord(1, 'A', []), id: 'twin' }
  // `list` returns this same array, so a record added later is visible to the savers below.
  const rows = [identicalRecord]
  const time = (at: string) => cell('time', at)
  // `fixed` names the time field, whose value differs between attempts although the user's input
  // is the same.
  const visit: SentRecord = { ...buildSentRecord('A', []), fixed: ['time'] }
  visit.record.formElements.push(time('09:00'))
  const save = vi.fn(failWithoutResponse)
  // Each attempt gets a new saver, so the knowledge of an unanswered save has to outlast a single
  // instance.
  const createSaver = () => new RecordSaver({ kind: 'visit', save, list: async () => rows })
  // The list holds only the older twin, which has no time. It must not be taken for the new
  // record.
  await expect(createSaver().send(visit, false)).rejects.toThrow('可能已经提交成功')

  const secondSave = createSaver().send(visit, false)
  await vi.waitFor(() => expect(notices.dialogs).toHaveLength(1))
  // Declining the question ends the attempt with `undefined` and without a second save.
  closeDialog(false)
  expect([await secondSave, save.mock.calls.length]).toEqual([undefined, 1])

  // The submitted record now appears with the time 09:01, which equals neither 09:00 nor 09:05.
  rows.unshift({ ...identicalRecord, id: 'new', formElements: [...identicalRecord.formElements, time('09:01')] })
  // `slice(0, -1)` removes the time that was pushed above, so that there is only one time field.
  const laterVisit = { ...visit, record: { ...visit.record, formElements: [...visit.record.formElements.slice(0, -1), time('09:05')] } }
  // The new record is recognised despite its time, and the count of saves stays at 1.
  expect([await createSaver().send(laterVisit, false), save.mock.calls.length]).toEqual([{ formData: [{ id: 'new' }] }, 1])
})

test('after a lost response, a new row is found even if another user has added a row above it', async () => {
  // One new row, `k1`, and one that already has an id. In the stored record the first place
  // belongs to another user's row, so positions can't be used for matching.
  const sentRecord = buildSentRecord('A', [['k1', '轴承'], ['k2', '手套', 'id2']]) // prettier-ignore
  const now = buildStoredRecord(3, 'A', [['', '气缸', 'id3'], ['', '轴承', 'id1'], ['', '手套', 'id2']]) // prettier-ignore
  const save = vi.fn<SaveTarget['save']>(failWithoutResponse)
  const saver = new RecordSaver({ kind: 'record', save, fetch: async () => now })
  expect([await saver.send(sentRecord, false), save.mock.calls.length]).toEqual([{ formData: [{ id: 'r' }] }, 1])
  // Only the new row is in the result: `k1` gets `id1`, found by its content, while `id3` is left
  // out.
  expect([...idsOfNewRows(sentRecord, now)]).toEqual([['k1', 'id1']])
})

test('hasSubmittedValues distinguishes drafts that differ only in their rows', () => {
  // Puts the rows into `selectDatas`, without ids and numbered from 1.
  const draft = (...names: string[]) => {
    const selectDatas = names.map((name, i) => toRow(['', name], i))
    const rv = { insertDatas: [], updateDatas: [], deleteDatas: [], selectDatas }
    return { formElements: [cell('title', 'A'), { un: 'lines', sv: null, rv }], version: null, hasQfPaymentPlugin: false }
  }
  const ownDraft = draft('轴承', '手套')
  // In order: the same rows, a changed row, an additional row and a missing row. Only the first
  // may match.
  expect([ownDraft, draft('轴承', '气缸'), draft('轴承', '手套', '气缸'), draft('轴承')].map((it) => hasSubmittedValues(it, ownDraft, true))).toEqual([true, false, false, false]) // prettier-ignore
})
