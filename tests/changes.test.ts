/*
 * Checks how values from a server response are merged into a form that the user may have edited in
 * the meantime. Each case compares three states of a field: the value sent with the request, the
 * value now in the field and the value in the response. findChanges returns what to write,
 * findOverwrittenValues names the conflicts, and findWritableChanges also decides which fields
 * formulas may fill.
 */
import { expect, test } from 'vitest'
import { findChanges, findOverwrittenValues, findWritableChanges } from '../src/components/kolt-form/changes'
import { InputLog } from '../src/components/kolt-form/input-log'
import { noteQuoted } from '../src/components/kolt-form/quotes'
import type { FieldValue } from '../src/components/kolt-form/types'

/**
 * Builds the value of a staff field: sv is the JSON text of the records and rv the names joined by
 * commas. Without names both are empty strings, not an empty JSON array.
 */
const persons = (...names: string[]) => {
  const records = names.map((name) => ({ name, sourceId: `seat of ${name}` }))
  return { sv: names.length ? JSON.stringify(records) : '', rv: names.join() }
}
const plainValue = (value: unknown) => ({ sv: value, rv: value })
/**
 * For values made of keys, such as file IDs or options. The displayed text equals the keys unless
 * it is given.
 */
const keyValue = (sv: string, rv = sv) => ({ sv, rv })

const text = { elementName: 'inputbox', elementConfig: {} }
/**
 * The limit of 3 decides two cases. With f1 sent, f1,f2 in the field and f1,f3 in the response,
 * the merged f1,f2,f3 still fits. With f1,f2,f3 in the field and f1,f4 in the response there would
 * be four files, so nothing is written.
 */
const files = { elementName: 'annex_upload', elementConfig: { max_number: 3 } }
/**
 * The position in a grid value is the cell: ",p2" has an empty first cell. Merging "p1," with
 * ",p2" therefore gives "p1,p2", while two different pictures for the same cell are a conflict.
 */
const grid = { elementName: 'picture_upload', elementConfig: { show_type: '九宫格模式' } }
const staff = { elementName: 'staff', elementConfig: { format: '多个' } }
/**
 * Up to five options can be merged, whereas the single choice below has no room for a second one
 * and keeps what the user has selected.
 */
const multiChoice = { elementName: 'checkbox', elementConfig: { select_number: '5' } }
const singleChoice = { elementName: 'pull_down', elementConfig: { select_number: '1' } }

type Value = Omit<FieldValue, 'un'>
/** The values sent with the request, now in the field, and in the response; the expected change. */
const cases: [what: string, field: typeof text, sent: Value | undefined, now: Value, response: Value, written: Value | undefined][] = [
  ['a new value for an untouched field', text, plainValue('a'), plainValue('a'), plainValue('b'), plainValue('b')],
  ['no unchanged value for a field edited since the request', text, plainValue('a'), plainValue('mine'), plainValue('a'), undefined],
  ['no new value for a field edited since the request', text, plainValue('a'), plainValue('mine'), plainValue('b'), undefined],
  ['no value that the field already has', text, plainValue('a'), plainValue('b'), plainValue('b'), undefined],
  ['the value of a field that was not sent', text, undefined, plainValue('a'), plainValue('b'), plainValue('b')],
  ['no equal number in another format', text, plainValue('6.50'), plainValue('6.50'), plainValue(6.5), undefined],
  ['no equal number for a field edited since the request', text, plainValue(6.5), plainValue('7.35'), plainValue('6.50'), undefined],
  ['no empty text instead of null', text, plainValue(null), plainValue(''), plainValue(''), undefined],
  ['a zero for an empty field', text, plainValue(null), plainValue(''), plainValue(0), plainValue(0)],
  ['null for a zero', text, plainValue('0'), plainValue('0'), plainValue(null), plainValue(null)],
  ['the files that two users have added', files, keyValue('f1'), keyValue('f1,f2'), keyValue('f1,f3'), keyValue('f1,f2,f3')],
  ['no file that another user has removed', files, keyValue('f1,f2'), keyValue('f1,f2,f3'), keyValue('f2'), keyValue('f2,f3')],
  ['no files if there are more than the field allows', files, keyValue('f1'), keyValue('f1,f2,f3'), keyValue('f1,f4'), undefined],
  ['pictures added in different cells of a grid', grid, keyValue(',', ''), keyValue('p1,', ''), keyValue(',p2', ''), keyValue('p1,p2', '')],
  ['no picture for a cell that two users have changed', grid, keyValue('p0,', ''), keyValue('p1,', ''), keyValue('p2,', ''), undefined],
  ['persons changed by two users', staff, persons('何静'), persons('何静', '王强'), persons('李敏'), persons('王强', '李敏')],
  ['merged options', multiChoice, keyValue('1', '红'), keyValue('1,2', '红,蓝'), keyValue('1,3', '红,绿'), keyValue('1,2,3', '红,蓝,绿')],
  ['no single option that two users have changed', singleChoice, keyValue('1', '红'), keyValue('2', '蓝'), keyValue('3', '绿'), undefined],
]

// test.for passes each case as one array, which is why the parameter is destructured. An undefined
// sent value stands for a field that wasn't part of the request, and an undefined expected value
// means that no change may be returned.
test.for(cases)('for a response, findChanges returns %s', ([, field, sent, now, response, expectedValue]) => {
  const un = 'f'
  const found = findChanges(
    [{ un, ...response }],
    { f: { formElements: { un, ...now } } },
    { fields: { f: field }, sent: sent && [{ un, ...sent }] },
  )
  expect(found).toEqual(expectedValue ? [{ un, ...expectedValue }] : [])
})

test('findOverwrittenValues returns fields that two users have changed differently, and numbers that both have entered', () => {
  const fields = { name: text, remark: text, count: { ...text, elementName: 'number' }, price: { ...text, elementName: 'number' } }
  // Builds the four fields in a fixed order, so that index 3 below is the price.
  const valuesOf = (name: string, remark: string, count: number, price: number) =>
    Object.entries({ name, remark, count, price }).map(([un, value]) => ({ un, ...plainValue(value) }))
  const ownValues = valuesOf('b', 'mine', 3, 5)
  // Marks the user's price as quoted. The state in now holds this same object and not a copy.
  noteQuoted(ownValues[3]!)
  const now = Object.fromEntries(ownValues.map((formElements) => [formElements.un, { formElements }]))
  const overwritten = findOverwrittenValues(valuesOf('b', 'theirs', 3, 5), now, { fields, sent: valuesOf('a', '', 0, 0) })
  // The name isn't returned because both users changed it to "b". The remarks differ. The count is
  // returned although both entered 3, as two equal numbers may be separate entries, but the quoted
  // price of 5 is not.
  expect(overwritten.map(({ un }) => un)).toEqual(['remark', 'count'])
})

// The last two columns list the fields that are written and those that formulas may fill. With
// since 1, "given" is left out because its input has the later number 2, while "made" with number
// 1 is still written.
test.each([
  ['neither a response nor a formula replaces later input', { since: 1 }, 'free made', 'sum old'],
  [
    'values saved by another user are written to all fields, and formulas fill only changed computed fields',
    { since: 0, isNewer: true },
    'given free made',
    'sum',
  ],
  ['when a row is opened, all its values are written to the form', undefined, 'given free made', 'typed sum old'],
])('%s', (_, basis, expectedChanges, expectedFillable) => {
  const names = ['given', 'free', 'made', 'row_no', 'version', 'typed', 'sum', 'old']
  // The fields start with the value 1, and "old" is the one that hasn't been changed.
  const now = Object.fromEntries(names.map((un) => [un, { changed: un !== 'old', formElements: { un, sv: 1, rv: 1 } }]))
  const inputLog = new InputLog([['made', 1, true], ['given', 2, false], ['typed', 3, false], ['sum', 4, true]]) // prettier-ignore
  const response = ['given', 'free', 'made', 'row_no', 'version', 'elsewhere'].map((un) => ({ un, sv: 2, rv: 2 }))
  const { changes, mayFill } = findWritableChanges(response, now, { fields: {}, inputLog }, basis)
  expect(changes.map(({ un }) => un).join(' ')).toBe(expectedChanges)
  // "free" is written from the response in each case, so no formula may fill it.
  expect(['free', 'typed', 'sum', 'old'].filter(mayFill).join(' ')).toBe(expectedFillable)
})
