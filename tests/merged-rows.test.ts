/*
 * Checks how the rows of a subform are merged when others have saved the same form in the
 * meantime. Each case is written as short texts, which `rowsOf` turns into the user's, the
 * server's and the base rows. The result of `mergeRows` is turned back into text for the
 * comparison, and `findDeletedRows` gets the same input. The last checks cover what the text can't
 * show: row numbers, change marks and versions.
 */
import { expect, test } from 'vitest'
import { mergeRows, findDeletedRows } from '../src/components/kolt-form/b-subform/merged-rows'
import { InputLog } from '../src/components/kolt-form/input-log'
import { numberRows } from '../src/components/kolt-form/b-subform/subform-rows'
import type { SubformColumn, SubformRow } from '../src/components/kolt-form/types'

const names = ['id', 'row_no', 'version', 'name', 'count', 'sum']
/**
 * Only "sum" has an `el` in its config. That sets it apart as a computed column, whose new value
 * alone must not count as a change by the user.
 */
const columns = Object.fromEntries(names.map((un) => [un, { un, elementConfig: un === 'sum' ? { el: '…' } : {} }])) as unknown as Record<
  string,
  SubformColumn
>

/** "a:轴承 5" is the stored row "a", without a letter it is a new one. */
function rowsOf(text: string, version = 1, changed = false): SubformRow[] {
  // Splitting an empty text gives one empty string. Without the filter, the case in which all rows
  // are deleted would fail in the pattern below.
  const rows = text.split(', ').filter(Boolean)
  return rows.map((row, i) => {
    // "b:皮带 2 =8" gives the id "b", the name 皮带, the count "2" and the sum "8". Without a letter
    // or "=", id or sum is undefined. A text that doesn't match throws here.
    const [, id, name, count, sum] = /^(?:(\w+):)?(\S+) (\d+)(?: =(\d+))?$/.exec(row)!
    const values = { id, row_no: i + 1, version, name, count, sum }
    // Contains the whole text, so the same stored row has different values in lists that differ.
    // The merge can't pair those rows by `rowNoId`.
    const rowNoId = `${text} ${id ?? name}`
    const cellOf = (un: string, value: unknown) => ({ un, rowNoId, changed, isNew: !id, formElements: { un, sv: value, rv: value } })
    return Object.fromEntries(Object.entries(values).map(([un, value]) => [un, cellOf(un, value ?? null)]))
  })
}
const readCell = (row: SubformRow, un: string) => row[un]!.formElements.rv ?? ''
const textOf = (rows: SubformRow[]) =>
  rows.map((row) => `${readCell(row, 'id')}${readCell(row, 'id') && ':'}${readCell(row, 'name')} ${readCell(row, 'count')}`).join(', ')

const before = 'a:轴承 1, b:皮带 2, c:齿轮 3'
/**
 * After the expected text come the numbers of the rows that others have deleted but the user has
 * changed, then the ids that the user has deleted. For example, "2" is the position of 皮带 9 in the
 * user's list, which is kept without its id.
 */
const cases: [what: string, now: string, newer: string, merged: string, deletedByOthers?: string, deleted?: string][] = [
  ['keeps the changes of the user if others have changed nothing', 'a:轴承 9, b:皮带 2, c:齿轮 3', before, 'a:轴承 9, b:皮带 2, c:齿轮 3'],
  ['keeps the changes of both users in different rows', 'a:轴承 9, b:皮带 2, c:齿轮 3', 'a:轴承 1, b:皮带 7, c:齿轮 3', 'a:轴承 9, b:皮带 7, c:齿轮 3'],
  ['keeps the changes of both users in different cells of a row', 'a:轴承 9, b:皮带 2, c:齿轮 3', 'a:滚珠 1, b:皮带 2, c:齿轮 3', 'a:滚珠 9, b:皮带 2, c:齿轮 3'],
  ['removes a row that others have deleted', 'a:轴承 9, b:皮带 2, c:齿轮 3', 'a:轴承 1, c:齿轮 3', 'a:轴承 9, c:齿轮 3'],
  ['turns a row that others have deleted and the user has changed into a new row', 'a:轴承 1, b:皮带 9, c:齿轮 3', 'a:轴承 1, c:齿轮 3', 'a:轴承 1, 皮带 9, c:齿轮 3', '2'],
  ['removes a row that others have deleted if only a total was computed in it', 'a:轴承 1, b:皮带 2 =8, c:齿轮 3', 'a:轴承 1, c:齿轮 3', 'a:轴承 1, c:齿轮 3'],
  ['keeps the rows that both users have added', `${before}, 螺母 4`, 'a:轴承 1, d:油封 5, b:皮带 2, c:齿轮 3, e:垫片 6', 'a:轴承 1, d:油封 5, b:皮带 2, c:齿轮 3, e:垫片 6, 螺母 4'],
  ['removes a row that the user has deleted, even if others have changed it', 'a:轴承 1, c:齿轮 3', 'a:轴承 1, b:皮带 7, c:齿轮 3, d:油封 5', 'a:轴承 1, c:齿轮 3, d:油封 5', '', 'b'],
  ['keeps only a row that others have added if the user has deleted all rows', '', 'd:油封 5, a:轴承 1', 'd:油封 5', '', 'a'],
] // prettier-ignore

test.for(cases)('mergeRows %s', ([, now, newer, expected, deletedByOthers = '', deleted = '']) => {
  // All cells of the user's rows are marked as changed, even those equal to the base, so the merge
  // has to correct the marks. Version 2 identifies what comes from the server.
  const [rows, serverRows, baseRows] = [rowsOf(now, 1, true), rowsOf(newer, 2), rowsOf(before)]
  const merged = mergeRows(rows, serverRows, baseRows, columns, new InputLog())
  expect(textOf(merged.rows)).toBe(expected)
  expect(merged.deleted.join()).toBe(deleted)
  expect(findDeletedRows(rows, serverRows, baseRows, columns).map((row) => readCell(row, 'row_no')).join()).toBe(deletedByOthers) // prettier-ignore
  expect(numberRows(merged.rows).map((row) => readCell(row, 'row_no'))).toEqual(merged.rows.map((_, i) => i + 1))
  // Changes of others aren't marked as the user's, and every saved row has its new version.
  for (const row of merged.rows.filter((it) => readCell(it, 'id'))) {
    const stored = serverRows.find((it) => readCell(it, 'id') === readCell(row, 'id'))!
    const changed = ['name', 'count'].filter((un) => row[un]!.changed)
    // A cell must be marked exactly if it differs from the server's. If the server has 滚珠 1 and
    // the merged row is 滚珠 9, only the count is marked.
    expect(changed).toEqual(['name', 'count'].filter((un) => readCell(row, un) !== readCell(stored, un)))
    expect(readCell(row, 'version')).toBe(2)
  }
})
