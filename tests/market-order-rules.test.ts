/*
 * Checks plain functions of the market pages, with no app or server running. The tests pass small
 * literal objects in and reduce the result to the strings that matter, so layout and other fields
 * can change freely. Order events share a factory whose defaults are an event without a stage or
 * details.
 */
import { expect, test } from 'vitest'
import type { CooperationGoods } from '@/http/groups/market'
import type { StageEvent } from '@/http/groups/order'
import { isEmpty, type CellValue } from '@/components/market/cell-info/cell'
import { detailsOf } from '@/components/market/goods-list/goods'
import { fieldsOf, toShownEvents } from '@/pages/market/order/order-detail/events'

const event = (key: string, stageId = '', detailInfo?: StageEvent['detailInfo']): StageEvent => ({
  stageId,
  eventType: { key, name: key },
  eventTitle: key,
  createDate: '',
  detailInfo,
})

test('events from before the order are hidden, but counted in the element ids', () => {
  const events = [event('COLLABORATE_START'), event('PAY', 's1'), event('COLLABORATE_CONFIRM'), event('REJECT', 's1')]
  // Ids use the position in the unfiltered list: the hidden COLLABORATE events still take up 0 and
  // 2, which leaves 1 and 3.
  expect(toShownEvents(events).map(({ id }) => id)).toEqual(['event-s1-1', 'event-s1-3'])
})

test('only events of the type SUBMIT show group titles above their details', () => {
  const details = { 说明: [{ name: '备注', info: '好' }], 文件: [{ name: '照片', info: ['a'], type: 'PIC' }] }
  // Filtering drops a missing type, so a plain field gives '备注' without a trailing space.
  const describeFields = (key: string) =>
    fieldsOf(event(key, '', details)).map(({ label, type }) => [label, type].filter(Boolean).join(' '))
  expect(describeFields('SUBMIT')).toEqual(['说明', '备注', '文件', '照片 image'])
  expect(describeFields('REJECT')).toEqual(['备注', '照片 image'])
})

test.each([
  ['a fixed price', { price: 12 }, '12.00'],
  ['a range instead of a fixed price', { price: 12, startPrice: 10, endPrice: 20 }, '10.00-20.00'],
  ['no price', {}, '-'],
])('goods show %s', (_, prices, expected) => {
  const fields = detailsOf({ name: '轴承', num: 3, unit: { name: '件' }, ...prices } as CooperationGoods)
  // A missing label yields the string 'undefined', which fails the comparison visibly instead of
  // throwing.
  const readField = (label: string) => String(fields.find((field) => field.label === label)?.text)
  expect([readField('单价(元)'), readField('数量')]).toEqual([expected, '3/件'])
})

test('a cell counts as empty without a value or with false, but not with 0', () => {
  // The last value is a single space: text is not trimmed before the check.
  expect(([undefined, '', [], false, 0, ' '] as const).map((value) => isEmpty(value as CellValue))).toEqual([
    true,
    true,
    true,
    true,
    false,
    false,
  ])
})
