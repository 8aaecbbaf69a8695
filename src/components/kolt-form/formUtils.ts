/*
 * Holds the stateless helpers of a form: tests of field names and element types, tolerant reading
 * of JSON settings, comparison of values, the reading of a refused save, auto-numbers and Chinese
 * amounts. Nothing here keeps state between calls; the lookup tables are constant. `parseJson` is
 * the base of the settings reader and of the refusal reader, so malformed text leads to a fallback
 * instead of an exception. Auto-numbering reads its rule through `readSettings`, finds where the
 * sequence stands in existing numbers and builds the next one with the same layout.
 */
import { parseNumberText } from '@/corvex-ui/components/d-input/number'
import { chinaNow } from '@/shell/clock'
import type { ElementConfig, FieldValue, FormMode, SubformRow } from './types'

const systemFields = new Set(['gmt_create', 'sys_id', 'form_id', 'id', 'gmt_modified', 'form_fk', 'data_state', 'version', 'main_form_id'])
const pluginTypes = new Set(['pda_plugin', 'print_plugin', 'barcode_plugin', 'payment_plugin'])

/** Columns that the server adds to every record. */
export const isSystemField = (name: string): boolean => systemFields.has(name)
export const isDataField = (name: string): boolean => !systemFields.has(name)

/** Element types without a value to save. */
export const pluginFields = (elementName: string): boolean => pluginTypes.has(elementName)
export const notPluginFields = (elementName: string): boolean => !pluginTypes.has(elementName)

/** Parses the JSON text of a setting; invalid JSON counts as not set. */
export function parseJson<T>(text: unknown, fallback: T): T {
  // Settings that are already parsed pass through as the same object, not a copy; only null and
  // undefined give the fallback.
  if (typeof text !== 'string') return (text as T) ?? fallback
  try {
    // The text "null" also gives the fallback, while 0, false and an empty text are kept as
    // values.
    return (JSON.parse(text) as T) ?? fallback
  } catch {
    return fallback
  }
}

/** Parses the settings of the form designer. `null` counts as not set, so that defaults apply. */
export const readSettings = <Settings extends object>(text: unknown): Settings =>
  Object.fromEntries(Object.entries(parseJson(text, {})).filter(([, value]) => value !== null)) as Settings

/** Whether two values look equal to the user: texts and numbers are compared as text, records by their content. */
export function sameValue(a: unknown, b: unknown): boolean {
  // Null, undefined and an empty text all become an empty text, so they count as equal, as do 1
  // and "1". Objects are compared by their JSON, so the order of their keys matters.
  const asText = (value: unknown) => (value !== null && typeof value === 'object' ? JSON.stringify(value) : String(value ?? ''))
  return a === b || asText(a) === asText(b)
}

export const sameFieldValue = (a: Partial<FieldValue>, b: Partial<FieldValue>): boolean => sameValue(a.sv, b.sv) && sameValue(a.rv, b.rv)

interface SubmitErrorRecord {
  object?: unknown
  TIPS?: string[]
  checkAction?: string
  errorMessage?: string
  exceptionModel?: string
  message?: string
  fileId?: string
}

/** Reads why a save or delete was refused: warnings that the user may confirm, or one message that ends the action. */
export function parseSubmitResult(
  envelope: { code?: number | string; msg?: string },
  { onConfirm, onError }: { onConfirm: (text: string) => void; onError: (text: string) => void },
): void {
  const msg = envelope.msg ?? ''
  const failure = parseJson<SubmitErrorRecord | undefined>(msg, undefined)
  // Plain text, or JSON that is only a number or a text, is itself the message.
  if (failure === null || typeof failure !== 'object') return onError(msg)
  const { object, TIPS, exceptionModel } = failure
  // `object` is shown only if it isn't JSON; otherwise the checks below decide.
  if (typeof object === 'string' && parseJson(object, undefined) === undefined) return onError(object)

  const prefixed = (text = '') => (exceptionModel ? `${exceptionModel}:${text}` : text)
  if (Array.isArray(TIPS) && TIPS.length) {
    // A tip is either JSON with an `errorMessage` or plain text, which then serves as the message
    // itself.
    const warnings = TIPS.map((tip) => parseJson<{ errorMessage?: string }>(tip, { errorMessage: String(tip) }))
    return onConfirm(warnings.map((warning) => prefixed(warning.errorMessage)).join('\r\n'))
  }
  if (failure.checkAction) return onError(prefixed(failure.errorMessage))
  // The code may arrive as a number or as text, so it is compared as text.
  const text = prefixed(String(envelope.code) === '45001' ? failure.message : msg)
  onError(failure.fileId ? `${text}。附件编码：${failure.fileId}` : text)
}

const actions: Record<string, string> = {
  'BizFunction-form-BizFormDataListFunctionHandlerImpl': 'List',
  'BizFunction-form-BizFormDataShowFunctionHandlerImpl': 'Show',
  'BizFunction-form-BizFormDataUpdateFunctionHandlerImpl': 'Update',
  'BizFunction-form-BizFormDataCopyFunctionHandlerImpl': 'Update',
  'BizFunction-form-BizFormDataCreateFunctionHandlerImpl': 'New',
  'BizFunction-form-BizFormDataDeleteFunctionHandlerImpl': 'Delete',
  'BizFunction-form-BizFormDataImportFunctionHandlerImpl': 'Import',
  'BizFunction-form-BizFormDataExportFunctionHandlerImpl': 'Export',
  'BizFunction-form-BizFormDataUpOrDelForBpmFunctionHandlerImpl': 'Emit',
}

/** The page action for a server function. */
export const getFuncActionTypeHandlerName = (handlerName: string): string =>
  actions[handlerName] ?? (handlerName.includes('Batch') ? 'Batch' : 'Show')

/**
 * Every action other than New and Update, such as List or Batch, opens the form as Show.
 */
export const asFormMode = (action: string): FormMode => (action === 'New' || action === 'Update' ? action : 'Show')

interface NumberPart {
  type: string
  value?: string
  separator?: string
}
export interface NumberingRule {
  begin?: NumberPart[]
  end?: NumberPart[]
  /**
   * `length` and `increment` may be texts. They are converted before use, since 7 + "1" would give
   * "71".
   */
  incrementRule: { type: string; length: number | string; increment: number | string }
}

/** The next number of an auto-number field in a new row, continued from the rows and from the server's next number. */
export function retAutoNumber(
  rule: object,
  un: string,
  defaultNumber: string | null | undefined,
  rows: SubformRow[],
  today = new Date(chinaNow()),
): { success: boolean; info: string } {
  // `begin` and `end` may be null or absent, but `incrementRule` has no default and must be set.
  const { begin = [], end = [], incrementRule } = readSettings<NumberingRule>(rule)
  const pad = (n: number) => String(n).padStart(2, '0')
  const [year, month, day] = [String(today.getFullYear()), pad(today.getMonth() + 1), pad(today.getDate())]
  const dates: Record<string, string> = { 年度: year, 月份: year + month, 日期: year + month + day }
  const textOf = ({ type, value = '' }: NumberPart) => (type === '时间' ? (dates[value] ?? '') : value)
  const length = Number(incrementRule.length)

  // Walks through the layout to find the place of the sequence and of the date. With "A",
  // separator "-" and length 4, the sequence stands at 2 to 6, so "A-0007" yields 7.
  let date: { from: number; text: string } | undefined
  let position = 0
  for (const part of begin) {
    // A part without a value adds neither text nor separator. `head` and `tail` below leave out
    // the same parts; otherwise the positions wouldn't match the numbers built.
    if (!part.value) continue
    if (part.type === '时间') date = { from: position, text: textOf(part) }
    position += textOf(part).length + (part.separator ?? '').length
  }
  const [from, to] = [position, position + length]
  position = to
  for (const part of end) {
    if (!part.value) continue
    // In `end`, the separator stands before its part; in `begin`, after it.
    position += (part.separator ?? '').length
    if (part.type === '时间') date = { from: position, text: textOf(part) }
    position += textOf(part).length
  }

  // A number that is too short or has other characters at this place counts as 0.
  const sequence = (number: string) => Number(number.slice(from, to)) || 0
  const minNumber = defaultNumber ? sequence(defaultNumber) : 0
  // If the sequence restarts with the date, rows whose number bears another date don't count.
  const restarts = incrementRule.type === '按时间递增'
  const counted = rows
    .map((row) => String(row[un]?.formElements.rv ?? ''))
    .filter((number) => number && !(restarts && date && number.slice(date.from, date.from + date.text.length) !== date.text))
    .map(sequence)
  if (!counted.length && !defaultNumber) return { success: true, info: '' }

  // The server's number is already the next one, so only the rows' highest is incremented. With 12
  // from the server, an increment of 1 and rows up to 13, the result is 14; with rows up to 3, it
  // is 12.
  const next = Math.max(minNumber, counted.length ? Math.max(...counted) + Number(incrementRule.increment) : minNumber)
  // A sequence with too many digits fails, such as 1000 with length 3, because a longer one would
  // shift the places that `sequence` reads.
  if (String(next).length > length) return { success: false, info: '' }
  const head = begin.filter(({ value }) => value).map((part) => textOf(part) + (part.separator ?? ''))
  const tail = end.filter(({ value }) => value).map((part) => (part.separator ?? '') + textOf(part))
  return { success: true, info: [...head, String(next).padStart(length, '0'), ...tail].join('') }
}

const digits = '零壹贰叁肆伍陆柒捌玖'
/**
 * Units by place, from the ones upwards. The 16 entries are the reason why the pattern below
 * admits at most 16 digits before the point.
 */
const placeUnits = ['元', '拾', '佰', '仟', '万', '拾', '佰', '仟', '亿', '拾', '佰', '仟', '万', '拾', '佰', '仟']

/** Whether a text field converts numbers to Chinese amounts when the user leaves it. */
export const convertsToChinese = ({ range_num_uppercase }: ElementConfig): boolean => range_num_uppercase === '阿拉伯数字转大写金额'

/** Whether a text contains only characters of Chinese amounts. */
export const isChineseAmount = (text: string): boolean => /^[零壹贰叁肆伍陆柒捌玖拾佰仟万亿元角分厘]+$/.test(text)

/** "105" or "￥105.00" → "壹佰零伍元"; other texts are only returned without spaces. */
export function ConvertMoneyToChinese(amount: string | number | null | undefined): string {
  const text = String(amount ?? '').replace(/\s/g, '')
  const number = parseNumberText(text) ?? ''
  if (!/^(0|[1-9]\d{0,15})(\.\d{1,3})?$/.test(number)) return text
  if (Number(number) === 0) return '零元'
  const [whole = '', decimals = ''] = number.split('.')
  const parts = [...whole].map((digit, i) => {
    const digitPosition = whole.length - i
    if (digit !== '0') return digits[Number(digit)]! + placeUnits[digitPosition - 1]!
    // A zero still has to write the unit that closes its group of four. 万 at place 5 is left out
    // if its whole group is zero: 100000000 is "壹亿元", but 100000 is "壹拾万元". At places 9 and 13, a
    // zero always has higher digits before it, so the unit stays.
    const unit = { 13: '万', 9: '亿', 5: Number(whole.slice(-8, -4)) ? '万' : '', 1: '元' }[digitPosition] ?? ''
    // Only the last of several zeros writes 零, and only before another digit: 10050 becomes
    // "壹万零伍拾元".
    return unit + (digitPosition > 1 && whole[i + 1] !== '0' ? '零' : '')
  })
  const yuan = parts.join('')
  const cents = [...decimals].map((digit, i) => (digit === '0' ? '' : digits[Number(digit)]! + '角分厘'[i]!))
  // A whole part of 0 leaves just "元", which is dropped: 0.5 becomes "伍角".
  return (yuan === '元' ? '' : yuan) + cents.join('')
}
