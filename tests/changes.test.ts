import { expect, test } from 'vitest'
import { findChanges, findOverwrittenValues, findWritableChanges } from '../src/components/kolt-form/changes'
import { InputLog } from '../src/components/kolt-form/input-log'
import { noteQuoted } from '../src/components/kolt-form/quotes'
import type { FieldValue } from '../src/components/kolt-form/types'

const persons = (...names: string[]) => {
  const records = names.map((name) => ({ name, sourceId: `seat of ${name}` }))
  return { sv: names.length ? JSON.stringify(records) : '', rv: names.join() }
}
const same = (value: unknown) => ({ sv: value, rv: value })
const keys = (sv: string, rv = sv) => ({ sv, rv })

const text = { elementName: 'inputbox', elementConfig: {} }
const files = { elementName: 'annex_upload', elementConfig: { max_number: 3 } }
const grid = { elementName: 'picture_upload', elementConfig: { show_type: '九宫格模式' } }
const staff = { elementName: 'staff', elementConfig: { format: '多个' } }
const several = { elementName: 'checkbox', elementConfig: { select_number: '5' } }
const one = { elementName: 'pull_down', elementConfig: { select_number: '1' } }

type Value = Omit<FieldValue, 'un'>
/** Of a field: what was sent, what stands there now, what the answer says, and what is to be written. */
const cases: [what: string, field: typeof text, sent: Value | undefined, now: Value, answer: Value, written: Value | undefined][] = [
  ['news for an untouched field', text, same('a'), same('a'), same('b'), same('b')],
  ['what comes back as it was sent', text, same('a'), same('mine'), same('a'), undefined],
  ['news for a field that has changed since', text, same('a'), same('mine'), same('b'), undefined],
  ['what stands there already', text, same('a'), same('b'), same('b'), undefined],
  ['a field that nobody has asked about', text, undefined, same('a'), same('b'), same('b')],
  ['numbers written in another way', text, same('6.50'), same('6.50'), same(6.5), undefined],
  ['a number sent back over one typed since', text, same(6.5), same('7.35'), same('6.50'), undefined],
  ['nothing in other words', text, same(null), same(''), same(''), undefined],
  ['a zero for nothing', text, same(null), same(''), same(0), same(0)],
  ['nothing for a zero', text, same('0'), same('0'), same(null), same(null)],
  ['files from two', files, keys('f1'), keys('f1,f2'), keys('f1,f3'), keys('f1,f2,f3')],
  ['a file that the other one has removed', files, keys('f1,f2'), keys('f1,f2,f3'), keys('f2'), keys('f2,f3')],
  ['more files than the field takes', files, keys('f1'), keys('f1,f2,f3'), keys('f1,f4'), undefined],
  ['pictures in different places', grid, keys(',', ''), keys('p1,', ''), keys(',p2', ''), keys('p1,p2', '')],
  ['pictures in the same place', grid, keys('p0,', ''), keys('p1,', ''), keys('p2,', ''), undefined],
  ['persons from two', staff, persons('何静'), persons('何静', '王强'), persons('李敏'), persons('王强', '李敏')],
  ['choices from two', several, keys('1', '红'), keys('1,2', '红,蓝'), keys('1,3', '红,绿'), keys('1,2,3', '红,蓝,绿')],
  ['a single choice', one, keys('1', '红'), keys('2', '蓝'), keys('3', '绿'), undefined],
]

test.for(cases)('%s', ([, field, sent, now, answer, written]) => {
  const un = 'f'
  const found = findChanges(
    [{ un, ...answer }],
    { f: { formElements: { un, ...now } } },
    { fields: { f: field }, sent: sent && [{ un, ...sent }] },
  )
  expect(found).toEqual(written ? [{ un, ...written }] : [])
})

test('what both have written is lost where it differs, and a number also where both have counted the same', () => {
  const fields = { name: text, remark: text, count: { ...text, elementName: 'number' }, price: { ...text, elementName: 'number' } }
  const valuesOf = (name: string, remark: string, count: number, price: number) =>
    Object.entries({ name, remark, count, price }).map(([un, value]) => ({ un, ...same(value) }))
  const own = valuesOf('b', 'mine', 3, 5)
  noteQuoted(own[3]!)
  const now = Object.fromEntries(own.map((formElements) => [formElements.un, { formElements }]))
  const lost = findOverwrittenValues(valuesOf('b', 'theirs', 3, 5), now, { fields, sent: valuesOf('a', '', 0, 0) })
  expect(lost.map(({ un }) => un)).toEqual(['remark', 'count'])
})

test.each([
  ['an answer stands back from what was given since; formulas fill what was not', { since: 1 }, 'free made', 'sum old'],
  ['what others have stored goes in beside it; formulas fill what has changed', { since: 0, isNewer: true }, 'given free made', 'sum'],
  ['a row that is opened takes all of its values', undefined, 'given free made', 'typed sum old'],
])('%s', (_, basis, written, filled) => {
  const names = ['given', 'free', 'made', 'row_no', 'version', 'typed', 'sum', 'old']
  const now = Object.fromEntries(names.map((un) => [un, { changed: un !== 'old', formElements: { un, sv: 1, rv: 1 } }]))
  const inputLog = new InputLog([['made', 1, true], ['given', 2, false], ['typed', 3, false], ['sum', 4, true]]) // prettier-ignore
  const answer = ['given', 'free', 'made', 'row_no', 'version', 'elsewhere'].map((un) => ({ un, sv: 2, rv: 2 }))
  const { changes, mayFill } = findWritableChanges(answer, now, { fields: {}, inputLog }, basis)
  expect(changes.map(({ un }) => un).join(' ')).toBe(written)
  expect(['free', 'typed', 'sum', 'old'].filter(mayFill).join(' ')).toBe(filled)
})
