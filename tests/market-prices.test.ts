/*
 * Fixes how market prices are calculated and shown. A total is built from a price rule and pairs
 * of variant and count, and is undefined as soon as one part has no price. Each total is also
 * compared with the sum of the unit prices, so the two functions can't drift apart. Numbers and
 * numeric strings are mixed on purpose, since both are accepted.
 */
import { expect, test } from 'vitest'
import { totalPrice, formatMoney, formatPiecePrice, unitPrice, type PriceRule, type PricedVariant } from '../src/components/market/prices'

const stage = (startQuantity: number | string, endQuantity: number | string, price: number | string) => ({
  startQuantity,
  endQuantity,
  unitPrice: price,
})
/**
 * A count of 10 belongs to the first two stages, and '-1' as the end means no upper limit.
 */
const overlappingStages = { ladderPricingVoList: [stage(1, 10, 9), stage(10, 20, 8), stage('21', '-1', '7.5')] }
const stagesFromFive = { ladderPricingVoList: [stage(5, 10, 3)] }
/**
 * The higher stage comes first, and counts between 10 and 11 belong to neither.
 */
const separateStages = { ladderPricingVoList: [stage('11', '50', '8.5'), stage(1, 10, 9)] }

// Rounding comes last: 0.004 + 0.004 = 0.008 gives 0.01, not 0.00. Each variant finds its stage by
// its own count: 9 × 9 + 21 × 7.5 = 238.50.
test.each<[string, PriceRule | undefined, [PricedVariant, number][], string | undefined]>([
  [
    'cents are added exactly',
    'FIXED',
    [
      [{ fixedPrice: 0.1 }, 1],
      [{ fixedPrice: '0.2' }, 1],
    ],
    '0.30',
  ],
  ['a price is multiplied by the count', 'FIXED', [[{ fixedPrice: 19.99 }, 3]], '59.97'],
  [
    'the total is rounded, not each price',
    'FIXED',
    [
      [{ fixedPrice: '0.004' }, 1],
      [{ fixedPrice: '0.004' }, 1],
    ],
    '0.01',
  ],
  ['no selection costs 0.00', 'FIXED', [], '0.00'],
  ['a count that belongs to two price stages uses only the second stage', 'LADDER', [[overlappingStages, 10]], '80.00'],
  ['the end of a price stage is included', 'LADDER', [[overlappingStages, 20]], '160.00'],
  ['a price stage without an upper limit applies to any higher count', 'LADDER', [[overlappingStages, 1000]], '7500.00'],
  [
    'each variant uses its own price stage',
    'LADDER',
    [
      [overlappingStages, 9],
      [overlappingStages, 21],
    ],
    '238.50',
  ],
  [
    'a count below the first price stage has no price',
    'LADDER',
    [
      [overlappingStages, 1],
      [stagesFromFive, 4],
    ],
    undefined,
  ],
  ['a count between two price stages uses the lower stage', 'LADDER', [[separateStages, 10.5]], '94.50'],
  [
    'a count above all price stages uses the highest stage, in whatever order the stages are listed',
    'LADDER',
    [[separateStages, 60]],
    '510.00',
  ],
  ['a price range gives no total', 'RANGE', [[{ startPrice: 5, endPrice: 9 }, 2]], undefined],
  ['a fixed price is used even without a price rule', undefined, [[{ fixedPrice: 12.5 }, 3]], '37.50'],
  ['a missing price gives no total instead of 0', 'FIXED', [[{ fixedPrice: null }, 2]], undefined],
])('%s', (_, rule, choice, amount) => {
  expect(totalPrice(rule, choice)).toBe(amount)
  const variantAmounts = choice.map(([variant, count]) => Number(unitPrice(rule, variant, count)) * count)
  // The sum is unrounded, so it may differ by less than half a cent, as 0.008 does from 0.01. Rows
  // without a total are skipped.
  if (amount) expect(Math.abs(variantAmounts.reduce((sum, next) => sum + next, 0) - Number(amount))).toBeLessThan(0.005)
})

// Zero is an amount, while a missing value shows '-'. Text with a thousands separator passes
// through unchanged.
test.each([
  [6980, '6980.00'],
  ['12.345', '12.35'],
  [0, '0.00'],
  ['12,000.00', '12,000.00'],
  [undefined, '-'],
  ['', '-'],
])('formatMoney shows %s as %s', (value, text) => expect(formatMoney(value)).toBe(text))

// Piece prices keep two to six decimals: 0.0362 stays whole, and 12.34567891 is rounded to
// 12.345679.
test.each([
  [0.0362, '0.0362'],
  ['0.500000', '0.50'],
  ['12.34567891', '12.345679'],
  [100, '100.00'],
  ['', '-'],
])('formatPiecePrice shows %j as %s', (price, text) => expect(formatPiecePrice(price)).toBe(text))
