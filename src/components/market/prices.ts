import { isDecimal, multiply, pieceDecimals, sumBigNumber, sumColumn } from '@/utils/decimal'

/*
 * The prices of products. The variants, the total in the picker, the order and the sandbox all use these functions, so that the user pays
 * the price that was displayed.
 */

type Amount = number | string

/** The price per piece from `startQuantity` on; an `endQuantity` of -1 or none means no limit. */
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

/** "RANGE": negotiated. "LADDER": by quantity. "FIXED", or none: one price. */
export type PriceRule = 'FIXED' | 'RANGE' | 'LADDER'

/** Values that aren't plain numbers, such as "12,000.00", stay unchanged; "-" for none. */
const formatAmount = (value: Amount | null | undefined, decimals: number): string =>
  isDecimal(value) ? sumBigNumber(value, 0, decimals) : String(value ?? '') || '-'

/** An amount with two decimals, without the currency sign. */
export const formatMoney = (value: Amount | null | undefined): string => formatAmount(value, 2)

/** The price per piece, with up to six decimals: small parts cost less than a cent. */
export const formatPiecePrice = (value: Amount | null | undefined): string =>
  formatAmount(value, pieceDecimals).replace(/(\.\d{2}\d*?)0+$/, '$1')

export const isOpenEnded = ({ endQuantity }: PriceStage): boolean => Number(endQuantity || -1) === -1

/** The last stage whose start the quantity has reached. It also applies to quantities between two stages or above the last one. */
export const stageFor = (stages: readonly PriceStage[] | null | undefined, count: number): PriceStage | undefined =>
  stages
    ?.filter(({ startQuantity }) => count >= Number(startQuantity))
    .sort((a, b) => Number(a.startQuantity) - Number(b.startQuantity))
    .at(-1)

/** Sold by weight or length, so that half a piece can be bought too. */
export const isDivisible = (variants: readonly (PricedVariant & { quantity?: Amount | null })[]): boolean =>
  variants
    .flatMap(({ quantity, ladderPricingVoList }) => [
      quantity,
      ...(ladderPricingVoList ?? []).flatMap((it) => [it.startQuantity, it.endQuantity]),
    ])
    .some((amount) => Number(amount ?? 0) % 1)

/** The quantity is below the first stage and can't be bought. */
export const isTooFew = ({ ladderPricingVoList: stages }: PricedVariant, count: number): boolean =>
  Boolean(stages?.length && stages.every(({ startQuantity }) => count < Number(startQuantity)))

/** The price per piece if `count` are bought; `undefined` if there is none yet. */
export function unitPrice(rule: PriceRule | undefined, variant: PricedVariant, count: number): Amount | undefined {
  if (rule === 'LADDER') return stageFor(variant.ladderPricingVoList, count)?.unitPrice
  return rule === 'RANGE' ? undefined : (variant.fixedPrice ?? undefined)
}

/** The total price of a selection, with two decimals; `undefined` if a variant has no price yet. */
export function totalPrice(
  rule: PriceRule | undefined,
  choice: Iterable<readonly [variant: PricedVariant, count: number]>,
): string | undefined {
  const amounts: string[] = []
  for (const [variant, count] of choice) {
    const price = unitPrice(rule, variant, count)
    if (!isDecimal(price)) return undefined
    amounts.push(multiply(price, count))
  }
  return formatMoney(sumColumn(amounts))
}
