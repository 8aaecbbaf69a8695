// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { keysOf, matchQuotedRows } from '../src/components/kolt-form/b-subform/response-rows'
import { copyDown } from '../src/components/kolt-form/b-subform/carrying'
import { valuesOf } from '../src/components/kolt-form/b-subform/subform-rows'
import { SubformTable } from '../src/components/kolt-form/b-subform/subform-table'
import { noteFilled } from '../src/components/kolt-form/filled-fields'
import { linkNumbers } from '../src/components/kolt-form/formula'
import { InputLog } from '../src/components/kolt-form/input-log'
import { noteQuoted, wasQuoted } from '../src/components/kolt-form/quotes'
import type { SubformRow } from '../src/components/kolt-form/types'
import { notices } from '../src/shell/notices'
import { openForm } from './record-form'

// createFormWithTotal and the test of quotes that trigger each other switch to fake timers and
// don't switch back. This hook does it for them, even after a failed test, so that later tests run
// on the real clock.
afterEach(() => void vi.useRealTimers())

/**
 * Gives sv and rv the same content. Formulas write strings such as '60', while the tests mostly
 * enter numbers such as 99, so the type in an assertion often shows whether a cell was calculated
 * or left alone.
 */
const value = (un: string, text: unknown) => ({ un, sv: text, rv: text })
/**
 * The number is used twice, as row_no and as count. A response with row(2, 'B2') therefore also
 * carries the count 2, which would undo a count that a test has changed in the meantime.
 */
const row = (number: number, name: string, id = '') => ({
  version: 1,
  formElements: [value('id', id), value('row_no', number), value('count', number), value('name', name)],
})

/** A table with the rows A, B and C, of which A is stored. `name` triggers a quote and a calculation; formulas may link the numbers. */
function createTable(formulas: Record<string, string> | Record<string, string>[] = [], numberElements: unknown[] = []) {
  const numbers = ['count', 'price', 'tax', 'sum']
  // Tests address columns by position: columns[2] is name and columns[3] is count. Another column
  // belongs at the end, or those indexes point elsewhere.
  const columns = ['id', 'row_no', 'name', ...numbers].map((un) => ({
    un,
    elementName: un === 'name' ? 'inputbox' : numbers.includes(un) ? 'number' : un,
    title: un,
    showName: un,
    isChild: true,
    parentWidgetId: 'subform1',
    elementConfig: {},
    funcInfo: { canEdit: true, canShow: true },
    ...(un === 'name' && { needComputed: true, quoteInfo: { type: 'Auto' } }),
  }))
  // A has the id a1 and isNew false; B and C have an empty id and isNew true. The prices, taxes
  // and sums start as null. The name stays last in each row because the deserialize test reads it
  // with at(-1).
  const rowCache = ['A', 'B', 'C'].map((name, i) =>
    Object.fromEntries(
      [value('price', null), value('tax', null), value('sum', null), ...row(i + 1, name, name === 'A' ? 'a1' : '').formElements].map(
        (formElements) => [
          formElements.un,
          { un: formElements.un, rowNoId: `key${name}`, changed: false, isNew: name !== 'A', formElements },
        ],
      ),
    ),
  )
  const item = { un: 'subform1', title: '明细', showName: '明细', funcInfo: { canEdit: true }, childWidget: columns, rowCache }
  // The map shares its column objects with childWidget, so a change to a column shows in both.
  Object.assign(item, { childWidgetMap: Object.fromEntries(columns.map((column) => [column.un, column])) })
  // addQuote and pageComputed only record their calls. A trigger thus has no consequences, and
  // tests can check which rows caused one. Through flat(), calculateArray takes a single formula,
  // a list, or the empty default.
  const parent = {
    extParam: {},
    failures: {},
    inputLog: new InputLog(),
    numberElements,
    calculateArray: [formulas].flat().map((elementConfig) => ({ elementConfig })),
    isShow: () => false,
    addQuote: vi.fn(),
    pageComputed: vi.fn(),
    pendingConfirmation: undefined as Promise<unknown> | undefined,
  }
  const table = new SubformTable(item as any, parent as any) as any
  // Joins number and name, as in '1A 2B 3C', so one comparison covers the order, the numbering and
  // the names.
  const readRows = () => table.rows.list.map((it: SubformRow) => `${it.row_no!.formElements.rv}${it.name!.formElements.rv}`).join(' ')
  // Picks the second argument of each recorded call, the row key. A call that concerns no
  // particular row yields undefined.
  const calledKeys = (call: { mock: { calls: unknown[][] } }) => call.mock.calls.map(([, key]) => key)
  /** The context of a request that is sent now. */
  const createRequestContext = () => {
    // The spread cause brings `since`, the position in the input log, and sentRows gives the rows
    // as they are at this moment. Whether a test calls this before or after a change decides
    // whether the change counts as already sent.
    return { ...parent.inputLog.cause, rows: { subform1: table.sentRows() } }
  }
  return { table, parent, readRows, calledKeys, createRequestContext }
}
/**
 * Its fireUn lies in the table, so the response updates and inserts rows by index. The quotes
 * called outsideQuote have a fireUn elsewhere, and their response replaces all rows.
 */
const quote = { functionId: 'q', fireUn: 'subform1.name' }

test('a quote updates its own row and inserts new rows below, even if the row has moved meanwhile', () => {
  const { table, parent, readRows, calledKeys, createRequestContext } = createTable()
  // The context has to be taken before the deletion. The indexes of the response refer to the rows
  // as sent (A, B, C), so index 1 still means B although B has become the first row. Index 2 is
  // inserted below it, which gives '1B2 2new 3C'.
  const requestContext = createRequestContext()
  table.deleteRows(['keyA'])
  table.applyRows(
    { selectDatas: [row(1, 'A', 'a1'), row(2, 'B2'), row(3, 'new'), row(4, 'C')] },
    {
      requestContext,
      quote: { ...quote, updateSubDatas: { subform1: [0, 1] }, insertSubDatas: { subform1: [2] } },
    },
  )
  expect(readRows()).toBe('1B2 2new 3C')
  // The field that has triggered the quote triggers no other one.
  expect(parent.addQuote).not.toHaveBeenCalled()
  // The response contains A again, with its id. That must neither bring the deleted row back nor
  // cancel its deletion in the next save.
  const { deleteDatas } = table.getFormData({ mode: 'Update' })
  expect(deleteDatas).toEqual([{ formElements: [{ un: 'id', sv: 'a1' }] }])
  // The first computation was requested without a row key, unlike those that a change within a row
  // causes.
  expect(calledKeys(parent.pageComputed)[0]).toBeUndefined()
})

test('a quote or a calculation does not revert a cell that has changed since the request', () => {
  const { table, readRows, createRequestContext } = createTable()
  const requestContext = createRequestContext()
  // B was sent with the count 2 and now has 3. The response repeats the 2, so its count is out of
  // date, while its name B2 is still wanted.
  table.takeRow('keyB', [value('count', 3)])
  const options = { requestContext, quote: { ...quote, updateSubDatas: { subform1: [1] } } }
  table.applyRows({ selectDatas: [row(1, 'A', 'a1'), row(2, 'B2')] }, options)
  expect([readRows(), table.rows.list[1].count.formElements.rv]).toEqual(['1A 2B2 3C', 3])
  // The second round does the same with a calculation. Its context already contains the count 3,
  // so only the change to 4 is newer than the request, and updateDatas finds the row by its number
  // instead of by a quote's index.
  const laterContext = createRequestContext()
  table.takeRow('keyB', [value('count', 4)])
  table.applyRows({ updateDatas: [row(2, 'B3')] }, { requestContext: laterContext })
  expect([readRows(), table.rows.list[1].count.formElements.rv]).toEqual(['1A 2B3 3C', 4])
})

test('rows that other users have added are not mistaken for the rows that the user has sent', () => {
  const { table, readRows, createRequestContext } = createTable()
  // These rows have an id such as x1 that the table doesn't know. That tells them apart from the
  // user's own unsaved rows, which come back without an id.
  const foreignRow = (number: number) => row(number, 'theirs', `x${number}`)
  // The foreign rows shift the numbers: B comes back as number 4 and C as number 5. Matching by
  // number alone would give B and C the wrong values.
  table.applyRows({ selectDatas: [foreignRow(1), row(2, 'A2', 'a1'), foreignRow(3), row(4, 'B2'), row(5, 'C2')] })
  expect(readRows()).toBe('1A2 2B2 3C2')
  const selectDatas = [row(1, 'A3', 'a1'), row(2, 'new'), foreignRow(3), row(4, 'B3'), row(5, 'C3')]
  // Only the indexes 0 and 1 belong to the quote. B3 and C3 are in the response too, but neither
  // list names them, so these rows keep B2 and C2.
  const rowIndexes = { updateSubDatas: { subform1: [0] }, insertSubDatas: { subform1: [1] } }
  table.applyRows({ selectDatas }, { requestContext: createRequestContext(), quote: { ...quote, ...rowIndexes } })
  expect(readRows()).toBe('1A3 2new 3B2 4C2')
  // The quote was for the second row that was sent, but the server has filled another user's row.
  const filled = { updateSubDatas: { subform1: [1] } }
  const sent = createRequestContext().rows.subform1
  // Index 1 was meant for an unsaved row. Here it holds a row with the foreign id x2, so the
  // values went to the wrong place. In the next response, index 1 holds B3 without an id, and the
  // foreign row behind it does no harm.
  expect(matchQuotedRows([row(1, 'A3', 'a1'), foreignRow(2), row(3, 'B3')], filled, 'subform1', sent).isMisplaced).toBe(true)
  expect(matchQuotedRows([row(1, 'A3', 'a1'), row(2, 'B3'), foreignRow(3)], filled, 'subform1', sent).isMisplaced).toBe(false)
  // Indexes may be strings.
  const textIndexes = { updateSubDatas: { subform1: ['0', '2'] }, insertSubDatas: { subform1: ['1'] } } as any
  const response = [row(1, 'A3', 'a1'), row(2, 'new'), row(3, 'B3'), row(4, 'C3')]
  expect(matchQuotedRows(response, textIndexes, 'subform1', sent).isMisplaced).toBe(false)
})

test('a response with null instead of a list of rows causes no error', () => {
  const { table, readRows } = createTable()
  table.applyRows(null)
  // A null list counts as empty and doesn't keep the other lists from being applied: B still takes
  // its new name.
  table.applyRows({ insertDatas: null, selectDatas: [row(2, 'B2')] })
  expect(readRows()).toBe('1A 2B2 3C')
  // Since 'order' isn't a field of the table, this response replaces A, B and C with the single
  // row X, even though deleteDatas is null.
  const outsideQuote = { functionId: 'q', fireUn: 'order', insertSubDatas: { subform1: [0] } }
  table.applyRows({ selectDatas: [row(1, 'X')], deleteDatas: null }, { quote: outsideQuote })
  expect(readRows()).toBe('1X')
})

test('copyDown copies the values that a quote has filled in, and no other values of the row', () => {
  const { table } = createTable()
  const column = table.rows.columns[2]!
  // copyDown gets this column, whose quote is named 'goods'. The functionId has to match the one
  // of the response below, because that links the filled values to the column.
  column.quoteInfo = { type: 'Manual', icon: '', quoteArr: [{ functionId: 'goods', title: '商品' }] }
  // The response repeats the count 1 that A already has, so only the name counts as filled in.
  // After copyDown, B and C have the new name but keep their counts 2 and 3.
  table.applyRows(
    { selectDatas: [row(1, 'new', 'a1')] },
    {
      quote: {
        fireUn: 'subform1.name',
        functionId: 'goods',
        byHand: { row: 'keyA', addsFiles: false },
        updateSubDatas: { subform1: [0] },
      },
    },
  )
  copyDown(table, column, 'keyA')
  expect(table.rows.list.map((it: SubformRow) => `${it.count!.formElements.rv}${it.name!.formElements.rv}`)).toEqual([
    '1new',
    '2new',
    '3new',
  ])
})

test('a quote that was triggered outside the table replaces all rows, and the next save deletes the stored ones', () => {
  const { table, parent, readRows, calledKeys } = createTable()
  const response = { selectDatas: [row(1, 'X'), row(2, 'Y')], deleteDatas: [{ id: 'a1' }] }
  // 'subform10.name' begins with the same letters as 'subform1' but belongs to another table. A
  // comparison without the dot would take the quote for one of this table and not replace the
  // rows.
  const outsideQuote = { functionId: 'q', fireUn: 'subform10.name', insertSubDatas: { subform1: [0, 1] } }
  table.applyRows(response, { quote: outsideQuote })
  expect(readRows()).toBe('1X 2Y')
  // The new rows have generated keys, so the test reads them from the table. Each new row triggers
  // one quote and one computation, in row order.
  const keys = table.rows.list.map((it: SubformRow) => it.name!.rowNoId)
  expect([calledKeys(parent.addQuote), calledKeys(parent.pageComputed)]).toEqual([keys, keys])
  expect(table.getFormData({ mode: 'New' }).insertDatas).toHaveLength(2)
  // The response also lists a1 in deleteDatas. The stored row must still be deleted just once.
  expect(table.getFormData({ mode: 'New' }).deleteDatas).toHaveLength(1)
})

test('countReplacedRows does not count rows that the same quote has added, unless the user has changed them', () => {
  const { table } = createTable()
  const outsideQuote = { fireUn: 'order', functionId: 'q' }
  // A quote from outside would replace all three rows, one from within the table none.
  expect([table.countReplacedRows(outsideQuote), table.countReplacedRows(quote)]).toEqual([3, 0])
  const response = { selectDatas: [row(1, 'X'), row(2, 'Y')] }
  table.applyRows(response, { quote: { ...outsideQuote, insertSubDatas: { subform1: [0, 1] } } })
  // After the response, the same quote may replace its own two rows without a loss, hence 0. For a
  // quote with another functionId, the same rows count as 2.
  expect([table.countReplacedRows(outsideQuote), table.countReplacedRows({ ...outsideQuote, functionId: 'other' })]).toEqual([0, 2])
  // Once the user has changed Y to Y2, repeating the quote would lose that input, so this row
  // counts again.
  table.takeRow(table.rows.list[1].name.rowNoId, [value('name', 'Y2')])
  expect(table.countReplacedRows(outsideQuote)).toBe(1)
})

test('while a row is open, calculated values are written to its form, and requests contain its values', () => {
  const { table, parent, readRows, calledKeys } = createTable()
  const applyResponse = vi.fn()
  // The open row has its own form, which holds unsaved input. The table has to pass values for B
  // to applyResponse and read the current ones through values().
  table.openRow = { key: 'keyB', form: { applyResponse, values: () => [value('name', 'typed')] } }
  table.applyRows({ selectDatas: [row(2, 'B9'), row(3, 'C9')] })
  // B keeps its old name in the table since B9 went to the form, while the closed row C takes C9
  // directly.
  expect(readRows()).toBe('1A 2B 3C9')
  expect(applyResponse.mock.calls[0]![0]).toContainEqual(value('name', 'B9'))
  // The request takes B's name from the form ('typed') and not from the table ('B').
  const { selectDatas } = table.getFormData({ mode: 'quote' })
  expect(selectDatas[1].formElements).toContainEqual(value('name', 'typed'))
  // A calculated value triggers a quote, but no further calculation.
  expect([calledKeys(parent.addQuote), parent.pageComputed.mock.calls]).toEqual([['keyC'], []])
})

test('a quote does not overwrite a value that the user has copied to the row since the request', () => {
  const { table, createRequestContext } = createTable()
  // `since` is from before the copy, but the rows sent are from after it. A comparison with the
  // sent rows finds no change, so only the input log can show that the copied count is newer.
  const { since } = createRequestContext()
  copyDown(table, table.rows.columns[3], 'keyA')
  const requestContext = { ...createRequestContext(), since }
  // The second row carries the count 9. B keeps the copied count 1 and takes only the name B2. The
  // row number 9 doesn't matter, because the quote names the row by its index.
  const selectDatas = [row(1, 'A'), row(9, 'B2')]
  table.applyRows({ selectDatas }, { requestContext, quote: { ...quote, updateSubDatas: { subform1: [1] } } })
  expect([table.rows.list[1].name.formElements.rv, table.rows.list[1].count.formElements.rv]).toEqual(['B2', 1])
})

test('after copyDown has copied a price, a count and an amount, a late response does not change the price', () => {
  const { table, createRequestContext } = createTable(sums)
  const { since } = createRequestContext()
  const column = table.rows.columnMap.price!
  column.quoteInfo = { type: 'Manual', icon: '', quoteArr: [{ functionId: 'prices', title: '价格' }] }
  // The three values deliberately don't fit the formulas: 1.2345 * 3 is 3.7035, and 3.7 / 3 is
  // about 1.2333. If anything were recalculated, one of them would change.
  const prices = [value('price', 1.2345), value('count', 3), value('sum', 3.7)]
  const fillingQuote = { fireUn: 'subform1.price', functionId: 'prices', byHand: { row: 'keyA', addsFiles: false } }
  table.applyRows(
    { selectDatas: [{ formElements: [value('id', 'a1'), ...prices] }] },
    { quote: { ...fillingQuote, updateSubDatas: { subform1: [0] } } },
  )
  copyDown(table, column, 'keyA')
  // This response carries the count 2 for B and belongs to a request from before the copy. B takes
  // the name but keeps the count 3; otherwise the formulas would also change the price or the
  // amount.
  table.applyRows({ updateDatas: [row(2, 'B2')] }, { requestContext: { ...createRequestContext(), since } })
  expect(valuesOf(table.rows.list[1])).toEqual(expect.arrayContaining([...prices, value('name', 'B2')]))
})

test('copyDown copies a price, a count and an amount unchanged into a row that already has the price', () => {
  const { table } = createTable(sums)
  const column = table.rows.columnMap.price!
  column.quoteInfo = { type: 'Manual', icon: '', quoteArr: [{ functionId: 'prices', title: '价格' }] }
  const prices = [value('price', 1.2345), value('count', 3), value('sum', 3.7)]
  table.takeRow('keyA', prices)
  // B already has the price that will be copied, so only its count and amount change. The price
  // must not be recalculated from these two.
  table.takeRow('keyB', [value('price', 1.2345)])
  // Records by hand what an applied quote would leave behind: the values under row key and
  // functionId, and, in the loop below, the fields that the quote fills.
  table.valuesByQuote.set('keyA prices', prices)
  for (const { un } of prices) noteFilled('prices', `subform1.${un}`)
  copyDown(table, column, 'keyA')
  expect(valuesOf(table.rows.list[1])).toEqual(expect.arrayContaining(prices))
})

test('the price of a quoted row stays empty if its amount is 0 by default', () => {
  const { table } = createTable(sums)
  // The default has to be set before the response creates the row. The reverse formula would give
  // 0 / 3 = 0 as the price, but a default amount wasn't entered and must not determine anything.
  table.rows.columnMap.sum!.default = value('sum', 0)
  const outsideQuote = { functionId: 'q', fireUn: 'order', insertSubDatas: { subform1: [0] } }
  table.applyRows({ selectDatas: [{ formElements: [value('count', 3)] }] }, { quote: outsideQuote })
  expect([table.rows.list[0].price.formElements.rv, table.rows.list[0].sum.formElements.rv]).toEqual([null, 0])
})

test('deserialize restores rows that were deleted after serialize', () => {
  const { table, readRows } = createTable()
  // The snapshot must not share state with the table, because the next two calls change names and
  // remove rows.
  const before = table.serialize()
  copyDown(table, table.rows.columns[2], 'keyA')
  table.deleteRows(['keyA', 'keyB'])
  // Confirms that the copy has reached C, the only row left. Otherwise the restored name C below
  // would prove nothing.
  expect(valuesOf(table.rows.list[0]).at(-1)).toEqual(value('name', 'A'))
  table.deserialize(before)
  expect(readRows()).toBe('1A 2B 3C')
  // Restoring also takes back the pending deletion of a1; otherwise the next save would delete a
  // row that is visible again.
  expect(table.getFormData({ mode: 'Update' }).deleteDatas).toEqual([])
})

test('a value that a quote has filled in is still marked as quoted after a restart', () => {
  const { table } = createTable()
  table.applyRows({ selectDatas: [row(1, 'A2', 'a1')] }, { quote: { ...quote, updateSubDatas: { subform1: [0] } } })
  // The round trip through JSON leaves only what text can hold. A mark that exists just in memory,
  // tied to the object, would be lost here.
  table.deserialize(JSON.parse(JSON.stringify(table.serialize())))
  expect(table.rows.list.map(({ name }: SubformRow) => wasQuoted(name!.formElements))).toEqual([true, false, false])
})

test('deleting a row of a copied record does not delete it from the source record', () => {
  const { table } = createTable()
  // B now has an id although its isNew is true, as in a copied record whose rows still carry the
  // ids of the source. Only A, which isn't new, may appear in deleteDatas.
  table.rows.list[1].id.formElements.sv = 'b1'
  table.deleteRows(['keyA', 'keyB'])
  expect(table.getFormData({ mode: 'New' }).deleteDatas).toEqual([{ formElements: [{ un: 'id', sv: 'a1' }] }])
})

/**
 * The amount is count * price, and in reverse the price is amount / count. Tests further up can
 * use this constant because their callbacks run only after the whole module has been evaluated; a
 * test.each table above it could not.
 */
const sums = {
  main_variable: 'subform1.sum',
  minor_variable: 'subform1.price',
  main_formula: '{"text":"$明细.count$*$明细.price$"}',
  minor_formula: '{"text":"$明细.sum$/$明细.count$"}',
}

// Case one gives 6 * 10 = '60'. In the others the entered 99 wins over the quoted price: 99 / 6 =
// 16.5, which becomes '17' because these columns have no data_rule.
test.each([
  ['is recalculated after a quoted price, even if the user has changed the count', [], 10, '60'],
  ['that was entered since the request is kept, and the price is calculated from it', ['sum'], '17', 99],
  ['that was entered since the request is kept, even after it has changed the price', ['sum', 'price'], '17', 99],
])('an amount %s', (_, typedFields, price, sum) => {
  const { table, parent, createRequestContext } = createTable(sums)
  const requestContext = createRequestContext()
  table.takeRow('keyA', [
    value('count', 6),
    ...(typedFields.length ? [value('sum', 99)] : []),
    ...(typedFields[1] ? [value('price', 4)] : []),
  ])
  // The second argument marks an entry as calculated. In the third case the price 4 is noted after
  // the amount, but as its result, so the amount still counts as the last input.
  for (const un of ['count', ...typedFields]) parent.inputLog.note(`keyA ${un}`, un === 'price')
  // The rows are sent as they are now, so only the order of the input matters.
  const sent = { ...requestContext, rows: createRequestContext().rows }
  const selectDatas = [{ formElements: [value('id', 'a1'), value('row_no', 1), value('price', 10), value('sum', null)] }]
  table.applyRows({ selectDatas }, { requestContext: sent, quote: { ...quote, updateSubDatas: { subform1: [0] } } })
  expect([table.rows.list[0].price.formElements.rv, table.rows.list[0].sum.formElements.rv]).toEqual([price, sum])
})

// In both cases the amount isn't the latest entry, and the price is empty. Calculating the amount
// from count and price would replace 99, so it has to stay.
test.each([
  ['a count is entered after it and a name arrives late', value('count', 7), value('name', 'A2')],
  ['the empty price is confirmed and a count arrives late', value('price', ''), value('count', 7)],
])('an amount entered in a closed row stays if %s', (_, nextInput, response) => {
  const { table, parent, createRequestContext } = createTable(sums)
  const { since } = createRequestContext()
  table.takeRow('keyA', [value('sum', 99), nextInput])
  // The order of the notes is the order of input: the amount first, then the count or the empty
  // price.
  for (const un of ['sum', nextInput.un]) parent.inputLog.note(`keyA ${un}`)
  const updateDatas = [{ formElements: [value('row_no', 1), response] }]
  table.applyRows({ updateDatas }, { requestContext: { ...createRequestContext(), since } })
  expect(valuesOf(table.rows.list[0])).toEqual(expect.arrayContaining([response, value('sum', 99)]))
})

test('in a closed row, a late price triggers one computation, even if the server returns another amount', () => {
  const { table, parent, createRequestContext } = createTable(sums)
  // Lets a change of the amount trigger a computation on the server.
  table.rows.columnMap.sum!.needComputed = true
  const { since } = createRequestContext()
  table.takeRow('keyA', [value('count', 6)])
  parent.inputLog.note('keyA count')
  // The first response brings the price, and the table calculates 6 * 10 = '60', which triggers
  // the computation. The second brings the server's 60.01. Taking it would change the amount and
  // trigger the next computation, so the two sides could go on correcting each other.
  for (const values of [[value('price', 10)], [value('sum', 60.01)]]) {
    const updateDatas = [{ formElements: [value('row_no', 1), ...values] }]
    table.applyRows({ updateDatas }, { requestContext: { ...createRequestContext(), since } })
  }
  expect(table.rows.list[0].sum.formElements.rv).toBe('60')
  expect(parent.pageComputed).toHaveBeenCalledTimes(1)
})

/** A table whose numbers depend on the form's rate. `enterRate` replaces the rate, or clears it. */
function createTableWithRate(formulas: Record<string, string>[]) {
  // linkNumbers gets this very object, and enterRate changes it in place. Replacing it would leave
  // the formulas with the old rate.
  const rate = { un: 'rate', elementName: 'number', showName: 'rate', title: '汇率', elementConfig: {}, formElements: value('rate', 7) }
  const plugins = formulas.map((elementConfig) => ({ elementConfig }))
  const { table, parent } = createTable(formulas, linkNumbers([rate as any], '主表', plugins as any[]))
  // With this rule, results have two decimals, as in '80.00'.
  for (const un of ['price', 'tax', 'sum']) Object.assign(table.rows.columnMap[un], { elementConfig: { data_rule: '2' } })
  const enterRate = (text: unknown) => {
    Object.assign(rate, { formElements: value('rate', text), changed: true })
    table.recalculateRows(rate)
  }
  return { table, parent, enterRate }
}
/**
 * The price is the minor variable of each of these formulas. An entered tax or total therefore
 * determines the price, from which the other fields follow.
 */
const linkPriceWith = (field: string, main: string, minor: string) => ({
  main_variable: `subform1.${field}`,
  minor_variable: 'subform1.price',
  main_formula: JSON.stringify({ text: main }),
  minor_formula: JSON.stringify({ text: minor }),
})
/**
 * A foreign price times the rate gives the amount: 10 * 7 = 70.
 */
const exchange = linkPriceWith('sum', '$明细.price$*$主表.rate$', '$明细.sum$/$主表.rate$')
/**
 * Both formulas start from the same price. With a rate of 6 and a price of 39, the tax is 2.34 and
 * the total 41.34.
 */
const taxes = [
  linkPriceWith('tax', '$明细.price$*$主表.rate$/100', '$明细.tax$/$主表.rate$*100'),
  linkPriceWith('sum', '$明细.price$*(1+$主表.rate$/100)', '$明细.sum$/(1+$主表.rate$/100)'),
]

// The rate goes from 7 to 8. Either the price stays and the amount becomes 10 * 8 = 80, or the
// amount stays and the price becomes 100 / 8 = 12.5. An empty price or an initial 0 must not be
// taken for the source.
test.each([
  ['an amount that was calculated from a price', 'price', 'sum', [10, 70], [10, '80.00']],
  ['a price that was calculated from the amount', 'sum', 'price', [14.29, 100], ['12.50', 100]],
  ['the price if the user has entered the amount', 'sum', '', [14.29, 100], ['12.50', 100]],
  ["an empty price that couldn't be calculated without a rate", 'sum', '', [null, 100], ['12.50', 100]],
  ["an initial price of 0 that the user hasn't entered", 'sum', '', [0, 100], ['12.50', 100]],
  ['nothing if the price and the amount are empty', '', '', [null, null], [null, null]],
])('a new exchange rate changes %s, in closed and open rows', (_, entered, calculated, [price, sum], after) => {
  const { table, parent, enterRate } = createTableWithRate([exchange])
  for (const un of ['price', 'sum']) table.rows.columnMap[un].needComputed = true
  const rowValues = [value('price', price), value('sum', sum)]
  table.takeRow('keyA', rowValues)
  const applyResponse = vi.fn()
  // The open row B gets the same values as the closed row A. Its form has no pending fields, so
  // the new rate can be applied at once.
  table.openRow = { key: 'keyB', form: { applyResponse, values: () => rowValues, followUps: { pendingFields: () => [] } } }
  // The entered field is noted first and the calculated one after it, for both rows. An empty name
  // in the table of cases means that there is nothing to note.
  for (const un of [entered, calculated].filter(Boolean)) parent.inputLog.note([`keyA ${un}`, `keyB ${un}`], un === calculated)
  const readRow = () => [table.rows.list[0].price, table.rows.list[0].sum].map(({ formElements }) => formElements.rv)
  const snapshot = table.serialize()
  // The second pass clears the rate first. That must leave the numbers alone, and the next rate
  // must still find out which of them to recalculate.
  for (const isClearedBefore of [false, true]) {
    for (const mock of [applyResponse, parent.pageComputed]) mock.mockClear()
    table.deserialize(snapshot)
    if (isClearedBefore) {
      enterRate(null)
      expect(readRow()).toEqual([price, sum])
    }
    enterRate(8)
    expect(readRow()).toEqual(after)
    // Only values that differ from the initial ones count as changes. The open form must receive
    // exactly these, and only the closed row A triggers a computation on the server through the
    // table.
    const changes = [value('price', after[0]), value('sum', after[1])].filter(({ sv }, i) => sv !== rowValues[i]!.sv)
    expect(applyResponse.mock.calls.flatMap(([values]) => values)).toEqual(changes)
    expect(parent.pageComputed.mock.calls.map(([, key]) => key)).toEqual(changes.length ? ['keyA'] : [])
  }
  expect(notices.dialogs).toEqual([])
})

// From the price: 39 * 0.06 = 2.34. From the total: 88.14 / 1.06 gives 83.15, and 4.99 is the tax
// on it. The initial numbers needn't fit the form's rate of 7, because the log and the quote mark
// decide what is recalculated.
test.each([
  ['a quoted price', '', [39, 5.07, 44.07], [39, '0.00', '39.00'], [39, '2.34', '41.34']],
  ['an entered total', 'sum', [78, 5.07, 88.14], ['88.14', '0.00', 88.14], ['83.15', '4.99', 88.14]],
])('a new tax rate changes what follows from %s, and a cleared one counts as 0', (_, entered, numbers, cleared, after) => {
  const { table, parent, enterRate } = createTableWithRate(taxes)
  const names = ['price', 'tax', 'sum']
  const readRow = () => names.map((un) => table.rows.list[0][un].formElements.rv)
  table.takeRow(
    'keyA',
    names.map((un, i) => value(un, numbers[i])),
  )
  // The source is either noted as input or marked as quoted. Without one of them, the table would
  // have to ask the user.
  if (entered) parent.inputLog.note(`keyA ${entered}`)
  else noteQuoted(table.rows.list[0].price.formElements)
  const calculated = names.filter((un) => un !== (entered || 'price'))
  parent.inputLog.note(
    calculated.map((un) => `keyA ${un}`),
    true,
  )
  const snapshot = table.serialize()
  enterRate(6)
  expect(readRow()).toEqual(after)
  table.deserialize(snapshot)
  // Here an empty rate counts as 0, so the tax becomes '0.00', whereas the exchange rate test
  // expects unchanged numbers. The rate 6 entered afterwards must give the same result as without
  // the clearing.
  enterRate(null)
  expect(readRow()).toEqual(cleared)
  enterRate(6)
  expect(readRow()).toEqual(after)
})

test('a new tax rate changes what follows from a computed price, without a confirmation', () => {
  const { table, enterRate } = createTableWithRate(taxes)
  // The server's price makes the table calculate tax and total itself. It hence knows that both
  // follow from the price and can apply the new rate without a dialog.
  table.applyRows({ updateDatas: [{ formElements: [value('row_no', 1), value('price', 39)] }] })
  enterRate(6)
  const { tax, sum } = table.rows.list[0]
  expect([tax.formElements.rv, sum.formElements.rv, notices.dialogs]).toEqual(['2.34', '41.34', []])
})

test("a conflict lists another user's tax if the user's own tax follows from a computed price", () => {
  const { table } = createTableWithRate(taxes)
  table.applyRows({ updateDatas: [{ formElements: [value('row_no', 1), value('price', 39)] }] })
  const rowWithTax = (tax: unknown) => ({ version: 1, formElements: [...row(1, 'A', 'a1').formElements, value('tax', tax)] })
  // The first list has the other user's tax, the second the tax before that change. 0 and null
  // must count as different. The user's own calculated tax must not hide the conflict.
  const overwritten = table.overwrittenCells([rowWithTax(0)], [rowWithTax(null)])
  expect(overwritten.map((cell: { value: unknown }) => cell.value)).toEqual([value('tax', 0)])
})

test('after clearing the tax rate, one confirmation recalculates the taxes of all stored rows', async () => {
  const { table, parent, enterRate } = createTableWithRate(taxes)
  for (const key of ['keyA', 'keyB']) table.takeRow(key, [value('price', 100), value('tax', 7), value('sum', 107)])
  enterRate(null)
  // splice empties the list that all tests share, so a dialog that has been dealt with can't
  // appear in a later test. Two rows are affected, but there must be just one dialog.
  const [confirmation, ...otherDialogs] = notices.dialogs.splice(0)
  confirmation!.resolve(true)
  await parent.pendingConfirmation
  const readRow = (row: SubformRow) => [row.tax, row.sum].map((cell) => cell!.formElements.rv)
  expect([otherDialogs, ...table.rows.list.slice(0, 2).map(readRow)]).toEqual([[], ['0.00', '100.00'], ['0.00', '100.00']])
})

test('a price that a new exchange rate has changed does not count as newer than a failed quote', () => {
  const { table, parent, enterRate } = createTableWithRate([exchange])
  table.takeRow('keyA', [value('price', 14.29), value('sum', 100)])
  parent.inputLog.note('keyA sum')
  parent.inputLog.note('keyA price', true)
  // Everything noted after this moment counts as newer than the failed quote. The recalculated
  // price '12.50' is a consequence of the rate and must not be among it.
  const failedAt = parent.inputLog.logicalTime
  enterRate(8)
  expect(table.rows.list[0].price.formElements.rv).toBe('12.50')
  expect(parent.inputLog.hasEntrySince('keyA price', failedAt)).toBe(false)
})

test('a tax that follows from a total fits it, even if the user declines to recalculate the total', async () => {
  // Here the tax follows from the total instead of the price, so the total is the minor variable:
  // 107 / 106 * 6 = 6.06.
  const taxOfTotal = {
    ...linkPriceWith('tax', '$明细.sum$/(100+$主表.rate$)*$主表.rate$', '$明细.tax$/$主表.rate$*(100+$主表.rate$)'),
    minor_variable: 'subform1.sum',
  }
  const { table, enterRate } = createTableWithRate([taxes[1]!, taxOfTotal])
  table.takeRow('keyA', [value('price', 100), value('sum', 107)])
  enterRate(6)
  // Declining keeps the total at 107, but the tax must still fit the new rate and this total.
  notices.dialogs.splice(0)[0]!.resolve(false)
  await Promise.resolve()
  expect([table.rows.list[0].tax, table.rows.list[0].sum].map(({ formElements }) => formElements.rv)).toEqual(['6.06', 107])
})

test.each([
  ['recalculated after one confirmation for all rows', true, '80.00'],
  ['kept if the user declines', false, 70],
])('with a new exchange rate, amounts that the user may have entered are %s', async (_, isConfirmed, after) => {
  const { table, parent, enterRate } = createTableWithRate([exchange])
  // Nothing is noted for A and B, so it isn't known whether price or amount was entered. Only C
  // has a mark and changes at once, to 3 * 8 = 24.
  table.takeRow('keyA', [value('price', 10), value('sum', 70)])
  table.takeRow('keyB', [value('price', 2), value('sum', 14)])
  // A quoted price was not calculated, so its sum was.
  table.takeRow('keyC', [value('price', 3), value('sum', 21)])
  noteQuoted(table.rows.list[2].price.formElements)
  enterRate(8)
  const readSums = () => table.rows.list.map((it: SubformRow) => it.sum!.formElements.rv)
  expect(readSums()).toEqual([70, 14, '24.00'])
  const [confirmation, ...otherDialogs] = notices.dialogs.splice(0)
  expect([confirmation!.content, otherDialogs]).toEqual(['「汇率」已变，是否重新计算各行的「sum」？', []])
  // A response that arrives in the meantime is newer.
  table.applyRows({ updateDatas: [{ formElements: [value('row_no', 2), value('price', 5)] }] })
  // B has meanwhile become 5 * 8 = '40.00'. The answer must not touch it, whether the user agrees
  // or not; it decides only about A.
  confirmation!.resolve(isConfirmed)
  await parent.pendingConfirmation
  expect(readSums()).toEqual([after, '40.00', '24.00'])
})

/** A table whose sum depends on a total of the form; the server calculates that total from one of the row's columns. */
function createFormWithTotal(summedField: string) {
  // The amount is price + total of the form. If the server sums up the amounts themselves, each
  // new total raises the amount again and the calculation has no natural end.
  const config = {
    ...sums,
    main_formula: '{"text":"$明细.price$+$主表.total$"}',
    minor_formula: '{"text":"$明细.sum$-$主表.total$"}',
  }
  const total = { un: 'total', elementName: 'number', showName: 'total', elementConfig: {}, funcInfo: {}, formElements: value('total', 0) }
  // Plays the server: it reads the row at the time of the call and returns the value of the summed
  // column as the total. `table` is assigned further down, before the first call.
  const saveForm = vi.fn(async () => {
    const sum = Number(table.rows.list[0][summedField].formElements.rv)
    return { formData: { formElements: [value('total', sum)] } }
  })
  const form = openForm([total], { extParam: { isEdit: 'New' }, api: { form: { saveForm } }, calculateArray: [{ elementConfig: config }] })
  // Takes only the item from createTable and gives it to a new table whose parent is a real form,
  // so that triggers have their actual effects.
  const table = new SubformTable(createTable(config).table.item, form) as any
  form.tables.set('subform1', table)
  Object.assign(table.rows.columnMap.sum, { needComputed: true, elementConfig: { data_rule: '2' } })
  vi.useFakeTimers()
  table.takeRow('keyA', [value('price', 10), value('sum', 10)])
  return { form, table, saveForm }
}

// For the price, the total becomes 10 and the amount 20; a second call confirms the 10. For the
// amount, the total grows to 10, 20 and so on up to 60, and after the sixth call the rows are no
// longer recalculated.
test.each([
  ['price', 2, [10, '20.00']],
  ['sum', 6, [60, '60.00']],
])('rows that depend on the total of the column "%s" are recalculated, but only a few times', async (summedField, times, after) => {
  const { form, table, saveForm } = createFormWithTotal(summedField)
  // Marks the amount as calculated. Without this, a dialog would interrupt the process, as in the
  // next test.
  form.inputLog.note('keyA sum', true)
  form.pageComputed(table.rows.columnMap.sum, 'keyA')
  await vi.advanceTimersByTimeAsync(20_000)
  expect([form.listMap.total!.formElements.rv, table.rows.list[0].sum.formElements.rv]).toEqual(after)
  expect(saveForm).toHaveBeenCalledTimes(times)
})

test('a save waits for a pending calculation, its confirmation, and the recalculation of the rows', async () => {
  const { form, table } = createFormWithTotal('price')
  form.pageComputed(table.rows.columnMap.sum, 'keyA')
  const ready = vi.fn()
  void form.hasAllResponses().then(ready)
  await vi.advanceTimersByTimeAsync(20_000)
  // The calculation is done by now, but the dialog is still open, so the save must keep waiting.
  expect(ready).not.toHaveBeenCalled()
  notices.dialogs.shift()!.resolve(true)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(ready).toHaveBeenCalledWith(true)
  expect(table.rows.list[0].sum.formElements.rv).toBe('20.00')
})

test('confirming a number of the form, which only formats it, does not ask about the rows again', async () => {
  const { form } = createFormWithTotal('price')
  // '5' changes the total from 0 and leads to a question. '5.00' is the same number in another
  // format and must not. '6.00' is a new number again.
  for (const [text, count] of [
    ['5', 1],
    ['5.00', 0],
    ['6.00', 1],
  ] as const) {
    form.input(value('total', text), 'total')
    form.followUps.fieldLeft(form.listMap.total!)
    const dialogs = notices.dialogs.splice(0)
    expect(dialogs, text).toHaveLength(count)
    dialogs[0]?.resolve(false)
    await form.pendingConfirmation
  }
})

test('quotes that trigger each other end after a few rounds', async () => {
  const field = (un: string) => ({ un, quoteInfo: { type: 'Auto', functionId: un }, formElements: value(un, 0) })
  // The second argument's second entry names the triggering field. The response raises the other
  // field to this value plus 1, so each quote triggers the next, and only a limit in the form ends
  // the chain.
  const commonQuote = vi.fn(async (_, [, from]: string[]) => {
    const formElements = [value(from === 'a' ? 'b' : 'a', form.listMap[from!]!.formElements.sv + 1)]
    return { formDataJson: JSON.stringify({ formElements }) }
  })
  const form = openForm([field('a'), field('b')], { api: { form: { quote: { commonQuote } } } })
  vi.useFakeTimers()
  form.addQuote(form.listMap.a!)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(commonQuote).toHaveBeenCalledTimes(6)
})

test("if two users have changed a row's count and price, the amount is recalculated, unless it was entered", () => {
  const sum = (isTyped: boolean) => {
    const { table, parent } = createTable(sums)
    const stored = (price: number, total: number) => [{ formElements: [value('id', 'a1'), value('price', price), value('sum', total)] }]
    table.takeRow('keyA', [value('count', 6), value('price', 10), value('sum', 60)])
    if (isTyped) parent.inputLog.note('keyA sum')
    // The other user's rows come first, the common original second. The user has changed the count
    // to 6, the other one the price from 10 to 12, so the amount becomes 6 * 12 = 72. An entered
    // 60 stays.
    table.mergeNewer(stored(12, 60), stored(10, 50))
    return table.rows.list[0].sum.formElements.rv
  }
  expect([sum(false), sum(true)]).toEqual(['72', 60])
})

/** Rows by name: those with capital letters are stored, and their name is their id. */
const rowsNamed = (names: string, temporaryId: (name: string) => string = () => '') =>
  [...names].map((name, i) => row(i + 1, name, name === name.toUpperCase() ? name : temporaryId(name)))
// Each letter is a row. In the expected keys, '-' stands for a row that matches none of those
// sent, such as C.
test.each([
  ['a new row', 'ABn', 'ABn', 'ABn'],
  ['a new row below a row of another user, after a stored row was deleted', 'ABn', 'CAn', '-An'],
  ['new rows between stored rows', 'nAmB', 'nACmB', 'nA-mB'],
])('keysOf identifies %s', (_, sent, response, expected) => {
  const rows = new Map(rowsNamed(sent).map(({ formElements }, i) => [i + 1, { key: sent[i]!, number: i + 1, values: formElements }]))
  const rowNumbers = [...response].map((__, i) => i + 1)
  expect(
    keysOf(rowsNamed(response), rowNumbers, rows)
      .map((key) => key ?? '-')
      .join(''),
  ).toBe(expected)
  // Next to a row of another user, the new one can't be identified.
  const isUnambiguous = !response.includes('Cm')
  // Now the server gives new rows ids of its own, so they look like rows of other users. In
  // 'nACmB', either C or m could be the new row between A and B, so neither may get a key.
  const keys = keysOf(rowsNamed(response, (name) => `tmp-${name}`), rowNumbers, rows).map((key) => key ?? '-').join('') // prettier-ignore
  expect(keys).toBe(isUnambiguous ? expected : 'nA--B')
})
