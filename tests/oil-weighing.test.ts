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
test.each([
  ['the first pair of the address', label, 'A1'],
  ['encoded as a whole', encodeURIComponent(label), 'A1'],
  ['after a stray mark', 'x?#qrcodeId=A1', 'A1'],
  ['only the first pair', 'x?from=label&qrcodeId=A1', undefined],
  ['its very name', 'x?QRCODEID=A1', undefined],
  ['no way out of the address', 'x?qrcodeId=..%2F..%2Forder%2F1', undefined],
  ['no text that makes no sense', '%E4%', undefined],
  ['no other code', '6901234567892', undefined],
])('a scanned code: %s', (_, text, id) => expect(codeIdOf(text)).toBe(id))

const openedAt = '2026-03-02 09:00:00'
test.each([
  ['the sign of the scale says nothing', 52.4, -40.1, '2026-03-02 09:05:00', '12.30'],
  ['a half is rounded up', 20.125, 8, '2026-03-02 09:05:00', '12.13'],
  ['a time may be a number', 52.4, 40.1, new Date('2026-03-02T09:05:00').getTime(), '12.30'],
  ['a reading from the moment of the opening is too old', 52.4, 40.1, openedAt, undefined],
  ['nothing was taken', 52.4, 52.4, '2026-03-02 09:05:00', undefined],
])('what was collected: %s', (_, weight, left, dataTime, taken) =>
  expect(toCollectedWeight({ weight, gmtCreate: openedAt }, { weight: left, dataTime })?.weight).toBe(taken),
)

test('a drum is opened at the same time in every zone, whether its time comes as a number or as a text', () => {
  vi.stubEnv('TZ', 'Asia/Tokyo')
  expect(formatTime(Date.parse('2026-03-02T09:00:00+08:00'))).toBe(openedAt)
  expect(formatTime(openedAt)).toBe(openedAt)
  vi.unstubAllEnvs()
})

const form = (more: Partial<OrderForm>): OrderForm => ({ ...newOrder(), ...more })
test.each([
  ['3500', '12.35', 43.22],
  ['2800', '56.78', 158.98],
  ['0.29', '1000', 0.29],
  ['1', '0.01', 0],
  ['3600', '12', 43.2],
  ['', '12', 0],
  ['-3600', '12', 0],
])('%s yuan a tonne for %s kg are %s', (unitPrice, weight, total) => expect(totalOf(form({ unitPrice, weight }))).toBe(total))

test('an order whose numbers come back as texts is known as the one that was sent', () => {
  const stored = { weight: '12.30', totalPrice: '43.05', openCoverWeight: '52.40' } as unknown as WasteOilOrder
  expect(isCreatedFrom(stored, form({ unitPrice: '3500', weight: '12.30', openCoverWeight: 52.4 }))).toBe(true)
})

const [tooFar, zero, range] = ['数值不可超过[获取重量]10%的误差值', '重量不能为零', '单价范围为0.00~999999999.00']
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
])('%s beside %s kg of the scale: "%s"', (field, weight, typed, failure) => {
  const rules = rulesOf(form({ weight, manualCheck: true }), !weight)[field]!
  expect(findFailure([rules].flat(), roundInput(typed))).toBe(failure)
})
