/*
 * Checks three helpers of the form as pure functions: amounts written in Chinese numerals, the
 * interpretation of a refused save, and the next automatic number. Each is fed with a small table
 * of inputs, and the exact text for the user is compared.
 */
import { expect, test } from 'vitest'
import { ConvertMoneyToChinese, parseSubmitResult, retAutoNumber } from '../src/components/kolt-form/formUtils'
import type { SubformRow } from '../src/components/kolt-form/types'

test('ConvertMoneyToChinese writes amounts in formal Chinese numerals, and returns invalid amounts unchanged', () => {
  // Several zeros in a row are read as one 零, as in 1000001. Spaces, commas and the currency sign
  // are dropped, but a leading zero, a minus sign or four decimals make the amount invalid.
  const cases = {
    '100': '壹佰元',
    '105': '壹佰零伍元',
    '1000100': '壹佰万零壹佰元',
    '1000001': '壹佰万零壹元',
    '100000100': '壹亿零壹佰元',
    '1.05': '壹元伍分',
    '0.5': '伍角',
    ' 12 ': '壹拾贰元',
    '12,500.00': '壹万贰仟伍佰元',
    '￥1200': '壹仟贰佰元',
    '012': '012',
    '-5': '-5',
    '1.2345': '1.2345',
    '0.00': '零元',
  }
  expect(Object.fromEntries(Object.keys(cases).map((amount) => [amount, ConvertMoneyToChinese(amount)]))).toEqual(cases)
})

test('a refused save shows either one confirmation or one message', () => {
  // The entries of `TIPS` are JSON texts within a JSON text, so they have to be parsed a second
  // time.
  const tips = JSON.stringify({ TIPS: ['{"errorMessage":"超出预算"}', '{"errorMessage":"缺少附件"}'], exceptionModel: '采购' })
  const cases: [object, string, string][] = [
    [{ code: 500, msg: '网络异常' }, 'error', '网络异常'],
    [{ code: 500, msg: tips }, 'confirm', '采购:超出预算\r\n采购:缺少附件'],
    [{ code: 500, msg: '{"object":"数据不存在"}' }, 'error', '数据不存在'],
    [{ code: 500, msg: '{"checkAction":"STOP","errorMessage":"库存不足"}' }, 'error', '库存不足'],
    [{ code: 45001, msg: '{"message":"脚本出错","fileId":"f7"}' }, 'error', '脚本出错。附件编码：f7'],
    [{ code: 500, msg: '12' }, 'error', '12'],
  ]
  for (const [envelope, kind, text] of cases) {
    const calls: string[][] = []
    // Both callbacks write to one list, so a second call of either kind would fail the comparison
    // too.
    parseSubmitResult(envelope, { onConfirm: (it) => calls.push(['confirm', it]), onError: (it) => calls.push(['error', it]) })
    expect(calls).toEqual([[kind, text]])
  }
})

test('retAutoNumber returns the automatic number for the next row', () => {
  const rows = (...numbers: string[]) => numbers.map((rv) => ({ no: { formElements: { rv } } }) as unknown as SubformRow)
  const plain = { begin: [{ type: '英文', value: 'NO', separator: '-' }], incrementRule: { type: '', length: 4, increment: 1 } }
  const daily = {
    begin: [{ type: '时间', value: '日期' }],
    incrementRule: { type: '按时间递增', length: 3, increment: 1 },
  }
  // Months count from 0, so this is 6 May, matching 20260506 below.
  const today = new Date(2026, 4, 6)
  // The highest number in the rows counts, not the given one: 0007 becomes 0008, and the empty row
  // is ignored.
  expect(retAutoNumber(plain, 'no', 'NO-0003', rows('NO-0007', ''))).toEqual({ success: true, info: 'NO-0008' })
  expect(retAutoNumber(plain, 'no', 'NO-0003', [])).toEqual({ success: true, info: 'NO-0003' })
  // 9999 + 1 needs five digits, but the rule allows four.
  expect(retAutoNumber(plain, 'no', undefined, rows('NO-9999')).success).toBe(false)
  expect(retAutoNumber({ ...plain, begin: null, end: null }, 'no', undefined, rows('0007')).info).toBe('0008')
  // Yesterday's 009 doesn't count for a daily number, so the given first number is used.
  expect(retAutoNumber(daily, 'no', '20260506001', rows('20260505009'), today).info).toBe('20260506001')
  expect(retAutoNumber(daily, 'no', '20260506001', rows('20260505009', '20260506004'), today).info).toBe('20260506005')
})
