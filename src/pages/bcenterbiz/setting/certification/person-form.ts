/*
 * Defines the form for a person's ID card, with its fields and rules, and converts recognised card
 * text into form values. Dates pass through `asDate`, so the form gets either "YYYY-MM-DD" or an
 * empty string, a format that the period rule and `nextDay` rely on. `parseFront` falls back on
 * the ID number for sex and birthday, while `parseBack` leaves out an end date written in words.
 */
import dayjs from 'dayjs'
import type { Rules, Trigger } from '@/corvex-ui/components/d-form/rules'
import type { EnumPair } from '@/http/groups/others'
import type { RecognisedText } from '@/http/groups/org'
import { identityCodeValid, personName } from '@/utils/checks'
import { bareCode, bareName } from '@/utils/texts'

export const emptyForm = () => ({
  name: '',
  nation: '',
  licenseType: '身份证',
  uniqueCode: '',
  sex: {} as Partial<EnumPair<number>>,
  birthday: '',
  licenseStartTime: '',
  licenseEndTime: '',
  licensePubOrg: '',
  resource: '',
  address: '',
  identityId: '',
  version: 'v2',
})
export type PersonForm = ReturnType<typeof emptyForm>

export interface PersonField {
  prop: Exclude<keyof PersonForm, 'resource' | 'address' | 'identityId' | 'version'>
  label: string
  /** "shown": filled in automatically. */
  type: 'text' | 'select' | 'shown'
}

export const fields: PersonField[] = [
  { prop: 'name', label: '姓名', type: 'text' },
  { prop: 'nation', label: '民族', type: 'select' },
  { prop: 'licenseType', label: '证件类型', type: 'shown' },
  { prop: 'uniqueCode', label: '证件号码', type: 'text' },
  { prop: 'sex', label: '性别', type: 'shown' },
  { prop: 'birthday', label: '出生日期', type: 'shown' },
  { prop: 'licenseStartTime', label: '证件有效开始日期', type: 'select' },
  { prop: 'licenseEndTime', label: '证件有效截止日期', type: 'select' },
  { prop: 'licensePubOrg', label: '签发机关', type: 'text' },
]

const allTriggers: Trigger[] = ['change', 'blur']
/**
 * Comparing strings works because "YYYY-MM-DD" sorts by time. Equal dates fail; a missing date
 * passes, as the `required` rules report it.
 */
const isPeriodValid = ({ licenseStartTime: start, licenseEndTime: end }: Partial<PersonForm>) => !start || !end || start < end
const createPeriodRule = (message: string) => ({
  message,
  trigger: allTriggers,
  // Ignores the field's own value and compares both dates in the form, so the same check serves
  // either field.
  validator: (_: unknown, __: unknown, form: object) => isPeriodValid(form),
})

export const rules: Rules = {
  name: [
    { required: true, message: '请输入姓名', trigger: allTriggers },
    { pattern: personName, message: '姓名只能是中文或英文', trigger: allTriggers },
  ],
  nation: { required: true, message: '请选择民族', trigger: 'change' },
  uniqueCode: [
    { required: true, message: '请输入证件号码', trigger: 'blur' },
    { message: '请输入正确的身份证号码', trigger: 'blur', validator: (_, code) => identityCodeValid(code) },
  ],
  licenseStartTime: [
    { required: true, message: '请选择证件有效开始日期', trigger: allTriggers },
    createPeriodRule('证件有效开始日期需小于截止日期'),
  ],
  licenseEndTime: [
    { required: true, message: '请选择证件有效截止日期', trigger: allTriggers },
    createPeriodRule('证件有效截止日期需大于开始日期'),
  ],
  licensePubOrg: { required: true, message: '请输入证签发机关', trigger: 'blur' },
}

/**
 * The key is the position in this list (男 0, 女 1, 其他 2), and `man` and `woman` are taken by index,
 * so the order matters.
 */
const sexes = ['男', '女', '其他'].map((name, key) => ({ key, name }))
const man = sexes[0]!
const woman = sexes[1]!

/** "20180612" and "2018.06.12" as "2018-06-12"; empty if a digit is missing or there is no such day. */
function asDate(text = ''): string {
  const digits = text.replace(/\D/g, '')
  // An impossible day rolls over: "20180231" becomes 3 March, which formats as "20180303", differs
  // from the digits and gives an empty string.
  const day = dayjs(digits)
  return day.format('YYYYMMDD') === digits ? day.format('YYYY-MM-DD') : ''
}

/** An ID card's number contains birthday and sex. */
export function parseIdNumber(code: string): Pick<PersonForm, 'birthday' | 'sex'> {
  if (code.length !== 15 && code.length !== 18) return { birthday: '', sex: {} }
  // With 18 characters, "19900307" at index 6 to 13 and "4" at index 16 give 1990-03-07 and 女, as
  // 4 is even. With 15, the year has two digits, so "900307" gets "19" in front, and the sex digit
  // is the last one.
  const [birth, digit] = code.length === 15 ? [`19${code.slice(6, 12)}`, code[14]] : [code.slice(6, 14), code[16]]
  return { birthday: asDate(birth), sex: Number(digit) % 2 ? man : woman }
}

/**
 * Recognised values win over those from the number. If the number has neither 15 nor 18
 * characters, the fallbacks are an empty object and an empty string.
 */
export const parseFront = ({ name = '', num = '', sex, birth }: RecognisedText): Partial<PersonForm> => ({
  name: bareName(name),
  uniqueCode: bareCode(num),
  // The user can't correct a misread sex or birthday, but the number contains both.
  sex: sexes.find((it) => it.name === sex) ?? parseIdNumber(bareCode(num)).sex,
  birthday: asDate(birth) || parseIdNumber(bareCode(num)).birthday,
})

/** The end date of a card that never expires is a text: the field stays empty. */
export const parseBack = ({ issue = '', startDate, endDate = '' }: RecognisedText): Partial<PersonForm> => ({
  licensePubOrg: issue,
  licenseStartTime: asDate(startDate),
  licenseEndTime: isInWords(endDate) ? '' : asDate(endDate),
})

export const isInWords = (date = ''): boolean => /[\u4e00-\u9fff]/.test(date)

/** The day after a date, or before it with -1. */
export function nextDay(date: string, step = 1): string {
  if (!date) return ''
  // Parsing, stepping and formatting all use UTC, so the device's time zone can't shift the day.
  // Months roll over: "2024-02-28" gives "2024-02-29". Text that isn't a date makes `toISOString`
  // throw.
  const day = new Date(`${date}T00:00:00Z`)
  day.setUTCDate(day.getUTCDate() + step)
  return day.toISOString().slice(0, 10)
}

/** 王小明 as 王*明. */
export function maskName(name: string): string {
  const [first = '', ...rest] = name
  // The last letter stays visible only if another one is hidden before it: 王明 has a single letter
  // after the first and becomes 王*.
  return first + rest.map((letter, i) => (i === rest.length - 1 && i ? letter : '*')).join('')
}
