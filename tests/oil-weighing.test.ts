/*
 * Checks the functions behind a weighed oil order without a browser: finding the id in a scanned
 * code, deriving the collected weight from two readings, computing the total, recognising a stored
 * order and validating input. Weights and prices are mostly texts, as typed into the form, while
 * totals are numbers, so many cases are about rounding and conversion.
 */
import { expect, test, vi } from 'vitest'
import { codeIdOf } from '@/components/waste-oil/equipment-info/code'
import { findFailure } from '@/corvex-ui/components/d-form/rules'
import type { WasteOilOrder } from '@/http/groups/wasteOil'
import {
  toCollectedWeight,
  isCreatedFrom,
  newOrder,
  roundInput,
  rulesOf,
  totalOf,
  formatTime,
  type OrderForm,
} from '@/pages/waste-oil/others/create-order/weighing'

const label = 'https://oil.test/?qrcodeId=A1&from=label'
// The id counts only as the first parameter and under its exact name. A decoded id with "../" is
// refused, and malformed encoding such as "%E4%" must give undefined instead of throwing.
test.each([
  ['reads the id from the first parameter', label, 'A1'],
  ['decodes an address that is encoded as a whole', encodeURIComponent(label), 'A1'],
  ['ignores a "#" before the parameter', 'x?#qrcodeId=A1', 'A1'],
  ['finds no id after another parameter', 'x?from=label&qrcodeId=A1', undefined],
  ['requires the exact parameter name', 'x?QRCODEID=A1', undefined],
  ['rejects an id that contains a path', 'x?qrcodeId=..%2F..%2Forder%2F1', undefined],
  ['rejects a text that cannot be decoded', '%E4%', undefined],
  ['rejects a barcode', '6901234567892', undefined],
])('codeIdOf %s', (_, text, id) => expect(codeIdOf(text)).toBe(id))

const openedAt = '2026-03-02 09:00:00'
// The collected weight is the difference of the readings without their signs: 52.4 - 40.1 gives
// "12.30", and 20.125 - 8 = 12.125 becomes "12.13". A reading taken at the very second of the
// opening is too old.
test.each([
  ['ignores the sign of the reading', 52.4, -40.1, '2026-03-02 09:05:00', '12.30'],
  ['rounds a half up', 20.125, 8, '2026-03-02 09:05:00', '12.13'],
  ['accepts a time in milliseconds', 52.4, 40.1, new Date('2026-03-02T09:05:00').getTime(), '12.30'],
  ['returns nothing for a reading that is not newer than the opening of the lid', 52.4, 40.1, openedAt, undefined],
  ['returns nothing if the weight has not changed', 52.4, 52.4, '2026-03-02 09:05:00', undefined],
])('toCollectedWeight %s', (_, weight, remainingWeight, dataTime, collectedWeight) =>
  expect(toCollectedWeight({ weight, gmtCreate: openedAt }, { weight: remainingWeight, dataTime })?.weight).toBe(collectedWeight),
)

test('formatTime returns the same time in every time zone, for numbers and for texts', () => {
  // In Tokyo the clock shows 10:00 at this moment, so a result in local time would fail the test.
  vi.stubEnv('TZ', 'Asia/Tokyo')
  expect(formatTime(Date.parse('2026-03-02T09:00:00+08:00'))).toBe(openedAt)
  expect(formatTime(openedAt)).toBe(openedAt)
  vi.unstubAllEnvs()
})

const form = (more: Partial<OrderForm>): OrderForm => ({ ...newOrder(), ...more })
// The price is per tonne and the weight in kg: 3500 × 12.35 / 1000 = 43.225 gives 43.22, not
// 43.23. The case 0.29 guards against binary fractions, since 0.29 * 100 is slightly below 29 in
// JavaScript. Empty or negative input counts as 0.
test.each([
  ['3500', '12.35', 43.22],
  ['2800', '56.78', 158.98],
  ['0.29', '1000', 0.29],
  ['1', '0.01', 0],
  ['3600', '12', 43.2],
  ['', '12', 0],
  ['-3600', '12', 0],
])('a price of "%s" yuan per tonne and a weight of "%s" kg give a total of %s yuan', (unitPrice, weight, total) =>
  expect(totalOf(form({ unitPrice, weight }))).toBe(total),
)

test('isCreatedFrom recognises an order whose numbers are returned as texts', () => {
  // "52.40" must equal the number 52.4, and 3500 × 12.30 / 1000 gives the stored total of 43.05.
  const stored = { weight: '12.30', totalPrice: '43.05', openCoverWeight: '52.40' } as unknown as WasteOilOrder
  expect(isCreatedFrom(stored, form({ unitPrice: '3500', weight: '12.30', openCoverWeight: 52.4 }))).toBe(true)
})

const [tooFar, zero, range] = ['数值不可超过[获取重量]10%的误差值', '重量不能为零', '单价范围为0.00~999999999.00']
// 10% of 12.30 is 1.23, so 11.07 and 13.53 are just allowed. With 1.10 the limit is 0.99, where a
// plain 1.1 * 0.9 would come out slightly higher and reject it. Without a measured weight there is
// no such limit.
test.each<[keyof OrderForm, string, string, string]>([
  ['recordWeight', '12.30', '11.07', ''],
  ['recordWeight', '12.30', '13.53', ''],
  ['recordWeight', '12.30', '11.06', tooFar],
  ['recordWeight', '12.30', '13.54', tooFar],
  ['recordWeight', '1.10', '0.99', ''],
  ['recordWeight', '12.30', '0.004', zero],
  ['recordWeight', '', '-5', zero],
  ['recordWeight', '', '5', ''],
  ['recordWeight', '', '-', zero],
  ['unitPrice', '12.30', '', '请输入回收单价'],
  ['unitPrice', '12.30', '0', range],
  ['unitPrice', '12.30', '999999999', range],
  ['unitPrice', '12.30', '0.01', ''],
])('the rules for %s, with a measured weight of "%s" kg, return for the input "%s" the message "%s"', (field, weight, typed, failure) => {
  // The second argument is true when nothing was measured. `flat()` accepts both a single rule and
  // a list, and the input is rounded before it is checked, which turns 0.004 into zero.
  const rules = rulesOf(form({ weight, manualCheck: true }), !weight)[field]!
  expect(findFailure([rules].flat(), roundInput(typed))).toBe(failure)
})
