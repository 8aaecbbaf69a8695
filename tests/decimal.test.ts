/*
 * Checks decimal sums that ordinary floating-point numbers would get wrong, the display with
 * thousands separators, and the reading of long numbers in groups of digits.
 */
import { expect, test } from 'vitest'
import { addKbMark, numAdd, sumBigNumber, sumColumn } from '../src/utils/decimal'

/**
 * Adding 1 to fifteen nines has to carry beyond the group: 1 followed by fifteen zeros.
 */
const nines = '9'.repeat(15)

// Values are rounded before they are added, so 0.004 three times gives 0.00 and 0.006 twice gives
// 0.02. Without a number of decimals, the result keeps those it needs.
test.each<[unknown[], number | undefined, string]>([
  [['1.25', 2.5, '二', '', undefined, '1,234'], 2, '3.75'],
  [[0.1, 0.2], 2, '0.30'],
  [['-3', '0.25'], 2, '-2.75'],
  [['5', '-0.25'], 2, '4.75'],
  [['-0.5', '-0.75'], 2, '-1.25'],
  [['0.25', '-0.75'], 2, '-0.50'],
  [['10', '-10'], 2, '0.00'],
  [[nines, 1], 2, `1${'0'.repeat(15)}.00`],
  [[`1${'0'.repeat(15)}`, `-${nines}`], 2, '1.00'],
  [['0.004', '0.004', '0.004'], 2, '0.00'],
  [['0.006', '0.006'], 2, '0.02'],
  [[1.005], 2, '1.01'],
  [['-1.005'], 2, '-1.01'],
  [[1e21, 1e-7], 7, `1${'0'.repeat(21)}.0000001`],
  [[12, 30], undefined, '42'],
  [[0.6, 0.6, '0.65'], undefined, '1.85'],
  [[], 2, '0.00'],
])('the total of the column %j with %s decimals is %s', (values, decimals, total) => expect(sumColumn(values, decimals)).toBe(total))

test('sumBigNumber adds the fractions before it truncates the sum to a whole number', () => {
  expect(sumBigNumber('0.6', '0.7')).toBe('1')
  expect(sumBigNumber(1234.56, '0')).toBe('1234')
  // Truncation goes towards zero, so -1.5 becomes -1 and not -2.
  expect(sumBigNumber('-1.5', '0')).toBe('-1')
})

test.each([
  ['1234567.891', 2, '1,234,567.89'],
  [1234.56, 0, '1,234'],
  ['-1234', 2, '-1,234.00'],
  [999.999, 2, '1,000.00'],
  ['1234.12345', 4, '1,234.1235'],
])('%s with %s decimals is shown as %s', (value, decimals, text) => expect(addKbMark(value, decimals)).toBe(text))

test('getMidNum reads a long number in groups of fifteen digits from its end', () => {
  const text = `12${'0'.repeat(14)}7`
  // The 17 digits end in fourteen zeros and a 7, so the last group is 7 and the rest is 12. An end
  // at or below 0 gives 0.
  expect([text.length, 2, 0, -13].map((end) => numAdd.getMidNum(text, end))).toEqual([7, 12, 0, 0])
})
