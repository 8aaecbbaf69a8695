import { identityCodeValid, test as checks } from '@/utils/checks'
import { isWrittenOut, writesOut } from './formUtils'
import type { FieldRule } from './form-types'
import type { ElementConfig } from './types'

/** The settings that the rules of a text field use. */
export type RuleSource = { elementConfig: ElementConfig; funcInfo: { notNull: boolean } }

const both: FieldRule['trigger'] = ['change', 'blur']
const required: FieldRule = { required: true, message: '请输入内容', trigger: both }
const ifRequired = ({ funcInfo }: RuleSource): FieldRule[] => (funcInfo.notNull ? [required] : [])

/** Checks a value when the user leaves the field; an empty one fails only if the field is required. */
const onLeaving = ({ funcInfo }: RuleSource, message: string, passes: (text: string) => boolean): FieldRule => ({
  message,
  trigger: ['blur'],
  isFormat: true,
  validator: (_, value) => (value ? passes(String(value)) : !funcInfo.notNull),
})

const classes: Record<string, RegExp> = { 数字: /[0-9]/, 中文: /[\u4e00-\u9fa5]/, 字母: /[a-z]/i }

export function textRules(item: RuleSource): FieldRule[] {
  const admitted: string = item.elementConfig.range_all_char || Object.keys(classes).join()
  const refused = Object.keys(classes).filter((name) => !admitted.split(',').includes(name))
  return [
    ...ifRequired(item),
    ...refused.map((name): FieldRule => ({
      message: `不能输入${name}`,
      trigger: both,
      isFormat: true,
      validator: (_, value) => !classes[name]!.test(String(value ?? '')) || (writesOut(item.elementConfig) && isWrittenOut(String(value))),
    })),
  ]
}

export function emailRules(item: RuleSource): FieldRule[] {
  const range: string = item.elementConfig.value_range || '全部'
  const rule =
    range === '全部'
      ? onLeaving(item, '请输入正确的邮箱', checks.email)
      : onLeaving(
          item,
          `请输入正确的以${range}等后缀结尾的邮箱`,
          (text) => checks.email(text) && range.split(',').includes(text.slice(text.lastIndexOf('@'))),
        )
  return [rule, ...ifRequired(item)]
}

export function phoneRules(item: RuleSource): FieldRule[] {
  const rules: Record<string, FieldRule> = {
    手机号码: onLeaving(item, '请输入正确的手机号码', checks.mobile2),
    座机号码: onLeaving(item, '请输入正确的座机号码', checks.landline),
  }
  const any = onLeaving(item, '请输入正确的号码', (text) => checks.mobile(text) || checks.landline(text))
  return [rules[item.elementConfig.value_range] ?? any, ...ifRequired(item)]
}

export function idCardRules(item: RuleSource): FieldRule[] {
  const rules: Record<string, FieldRule> = {
    '15位': onLeaving(item, '请输入正确的15位身份证号码', (text) => text.length === 15 && identityCodeValid(text)),
    '18位': onLeaving(item, '请输入正确的18位身份证号码', (text) => text.length === 18 && checks.idCard(text)),
  }
  const any = onLeaving(item, '请输入正确的身份证号码', identityCodeValid)
  return [rules[item.elementConfig.value_range] ?? any, ...ifRequired(item)]
}
