/*
 * Builds the validation rules of text, email, phone and identity card fields from their designer
 * settings. Format checks run on blur through one shared helper, while forbidden characters are
 * also reported on change. Each exported function adds the required rule if the field must not be
 * empty.
 */
import { identityCodeValid, test as checks } from '@/utils/checks'
import { isChineseAmount, convertsToChinese } from './formUtils'
import type { FieldRule } from './form-types'
import type { ElementConfig } from './types'

/** The settings that the rules of a text field use. */
export type RuleSource = { elementConfig: ElementConfig; funcInfo: { notNull: boolean; dataMask?: boolean } }

const changeAndBlur: FieldRule['trigger'] = ['change', 'blur']
const required: FieldRule = { required: true, message: '请输入内容', trigger: changeAndBlur }
/**
 * The flag is read when the array is built, so the rules must be built again if it changes.
 */
const getRequiredRules = ({ funcInfo }: RuleSource): FieldRule[] => (funcInfo.notNull ? [required] : [])

/** Checks a value when the user leaves the field; an empty one fails only if the field is required. */
const createBlurRule = ({ funcInfo }: RuleSource, message: string, isValid: (text: string) => boolean): FieldRule => ({
  message,
  trigger: ['blur'],
  isFormat: true,
  // Any falsy value counts as empty, even the number 0; other values reach the check as text.
  validator: (_, value) => (value ? isValid(String(value)) : !funcInfo.notNull),
})

/** Otherwise, correcting a part of a masked value would store the asterisks. */
const getMaskRules = (item: RuleSource): FieldRule[] =>
  item.funcInfo.dataMask ? [createBlurRule(item, '请重新输入完整内容', (text) => !text.includes('*'))] : []

/**
 * The names must match those in `range_all_char` and also appear in the message. Without the `g`
 * flag, `test` keeps no position between calls.
 */
const characterClasses: Record<string, RegExp> = { 数字: /[0-9]/, 中文: /[\u4e00-\u9fa5]/, 字母: /[a-z]/i }

export function textRules(item: RuleSource): FieldRule[] {
  // Without a setting all classes are allowed, so no rule is created. With "数字,字母", only 中文 is
  // forbidden.
  const allowed: string = item.elementConfig.range_all_char || Object.keys(characterClasses).join()
  const forbidden = Object.keys(characterClasses).filter((name) => !allowed.split(',').includes(name))
  return [
    ...getRequiredRules(item),
    ...getMaskRules(item),
    ...forbidden.map((name): FieldRule => ({
      message: `不能输入${name}`,
      trigger: changeAndBlur,
      isFormat: true,
      // Empty input contains no forbidden character and passes. A field that converts to Chinese
      // amounts accepts such an amount even where 中文 is forbidden.
      validator: (_, value) =>
        !characterClasses[name]!.test(String(value ?? '')) || (convertsToChinese(item.elementConfig) && isChineseAmount(String(value))),
    })),
  ]
}

export function emailRules(item: RuleSource): FieldRule[] {
  // The suffix is compared from the last "@" on, so the comma-separated entries must include that
  // sign.
  const range: string = item.elementConfig.value_range || '全部'
  const rule =
    range === '全部'
      ? createBlurRule(item, '请输入正确的邮箱', checks.email)
      : createBlurRule(
          item,
          `请输入正确的以${range}等后缀结尾的邮箱`,
          (text) => checks.email(text) && range.split(',').includes(text.slice(text.lastIndexOf('@'))),
        )
  return [rule, ...getRequiredRules(item), ...getMaskRules(item)]
}

export function phoneRules(item: RuleSource): FieldRule[] {
  const rules: Record<string, FieldRule> = {
    手机号码: createBlurRule(item, '请输入正确的手机号码', checks.mobile2),
    座机号码: createBlurRule(item, '请输入正确的座机号码', checks.landline),
  }
  const any = createBlurRule(item, '请输入正确的号码', (text) => checks.mobile(text) || checks.landline(text))
  // A missing or unknown range falls back to accepting either kind of number.
  return [rules[item.elementConfig.value_range] ?? any, ...getRequiredRules(item)]
}

export function idCardRules(item: RuleSource): FieldRule[] {
  const rules: Record<string, FieldRule> = {
    '15位': createBlurRule(item, '请输入正确的15位身份证号码', (text) => text.length === 15 && identityCodeValid(text)),
    '18位': createBlurRule(item, '请输入正确的18位身份证号码', (text) => text.length === 18 && checks.idCard(text)),
  }
  const any = createBlurRule(item, '请输入正确的身份证号码', identityCodeValid)
  return [rules[item.elementConfig.value_range] ?? any, ...getRequiredRules(item)]
}
