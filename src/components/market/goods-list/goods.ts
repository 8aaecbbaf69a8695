/*
 * Turns a goods record into display text: a one-line summary of its specifications, and the
 * labelled cells of its details. Prices go through the shared formatters, so a missing fixed price
 * shows as "-".
 */
import type { CooperationGoods } from '@/http/groups/market'
import { formatMoney, formatPiecePrice } from '../prices'
import type { CellField } from '../cell-info/cell'

/**
 * A specification without a name or value shows just the other part, without the colon; an em
 * space separates the entries.
 */
export const specificationsOf = ({ skuSpecifications }: Pick<CooperationGoods, 'skuSpecifications'>): string =>
  (skuSpecifications ?? []).map(({ name, value }) => [name, value].filter(Boolean).join(' : ')).join('\u2003')

/** A range takes precedence over a fixed price. */
const unitPrice = ({ price, startPrice, endPrice }: CooperationGoods) =>
  endPrice ? `${formatPiecePrice(startPrice ?? 0)}-${formatPiecePrice(endPrice)}` : formatPiecePrice(price)

/**
 * Each specification adds its own cell, so the number of cells varies. A `num` of 5 with the unit
 * 件 gives "5/件".
 */
export const detailsOf = (goods: CooperationGoods): CellField[] => [
  { label: '商品名称', text: goods.name },
  { label: '商品图片', text: goods.pic, type: 'image' },
  ...(goods.skuSpecifications ?? []).map(({ name, value }) => ({ label: name, text: value })),
  { label: '商品类目', text: goods.subcategory },
  { label: '单价(元)', text: unitPrice(goods) },
  { label: '数量', text: [goods.num, goods.unit?.name].filter(Boolean).join('/') },
  { label: '售价(元)', text: formatPiecePrice(goods.sellingPrice) },
  { label: '小计(元)', text: formatMoney(goods.amount) },
]
