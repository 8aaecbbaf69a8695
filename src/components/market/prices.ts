import { isDecimal, multiply, pieceDecimals, sumBigNumber, sumColumn } from '@/utils/decimal'

/*
 * What a product costs. The row of a variant, the sum of the picker, the order and the sandbox all ask here,
 * so that the price which somebody has seen is the one that he pays.
 */

type Amount = number | string

/** The price of a piece from `startQuantity` on; an `endQuantity` of -1, or none, is no end. */
export interface PriceStage {
  startQuantity: Amount
  endQuantity?: Amount | null
  unitPrice: Amount
}

export interface PricedVariant {
  fixedPrice?: Amount | null
  startPrice?: Amount | null
  endPrice?: Amount | null
  ladderPricingVoList?: readonly PriceStage[] | null
}

/** "RANGE": settled between both sides. "LADDER": by quantity. "FIXED", or none: one price. */
export type PriceRule = 'FIXED' | 'RANGE' | 'LADDER'

/** What is no plain number, as "12,000.00", stays as it came; "-" for none. */
const written = (value: Amount | null | undefined, decimals: number): string =>
  isDecimal(value) ? sumBigNumber(value, 0, decimals) : String(value ?? '') || '-'

/** As it is written after the sign: with two decimals. */
export const money = (value: Amount | null | undefined): string => written(value, 2)

/** What one piece costs: small parts cost less than a cent. */
export const pieceMoney = (value: Amount | null | undefined): string => written(value, pieceDecimals).replace(/(\.\d{2}\d*?)0+$/, '$1')

export const isOpenEnded = ({ endQuantity }: PriceStage): boolean => Number(endQuantity || -1) === -1

/** The last stage that a quantity has reached: between two of them, and above all, something can be bought as well. */
export const stageFor = (stages: readonly PriceStage[] | null | undefined, count: number): PriceStage | undefined =>
  stages
    ?.filter(({ startQuantity }) => count >= Number(startQuantity))
    .sort((a, b) => Number(a.startQuantity) - Number(b.startQuantity))
    .at(-1)

/** Sold by weight or length: there, half a piece can be had as well. */
export const isDivisible = (variants: readonly (PricedVariant & { quantity?: Amount | null })[]): boolean =>
  variants
    .flatMap(({ quantity, ladderPricingVoList }) => [
      quantity,
      ...(ladderPricingVoList ?? []).flatMap((it) => [it.startQuantity, it.endQuantity]),
    ])
    .some((amount) => Number(amount ?? 0) % 1)

/** The first stage begins later: so few can't be bought. */
export const isTooFew = ({ ladderPricingVoList: stages }: PricedVariant, count: number): boolean =>
  Boolean(stages?.length && stages.every(({ startQuantity }) => count < Number(startQuantity)))

/** What one piece costs when `count` of them are bought; nothing when that is no price yet. */
export function unitPrice(rule: PriceRule | undefined, variant: PricedVariant, count: number): Amount | undefined {
  if (rule === 'LADDER') return stageFor(variant.ladderPricingVoList, count)?.unitPrice
  return rule === 'RANGE' ? undefined : (variant.fixedPrice ?? undefined)
}

/** What a choice costs, with two decimals; nothing when one of its pieces has no price yet. */
export function amountOf(
  rule: PriceRule | undefined,
  choice: Iterable<readonly [variant: PricedVariant, count: number]>,
): string | undefined {
  const amounts: string[] = []
  for (const [variant, count] of choice) {
    const price = unitPrice(rule, variant, count)
    if (!isDecimal(price)) return undefined
    amounts.push(multiply(price, count))
  }
  return money(sumColumn(amounts))
}
