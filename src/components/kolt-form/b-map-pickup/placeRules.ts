/*
 * Builds the validation rules of a location field from its settings. Each rule parses the stored
 * value again when it runs, and a place that was found satisfies them all; otherwise the address
 * text decides.
 */
import { hasPlace, notLocated, outOfRange, parsePlace } from '@/components/kolt-form/places'
import type { AnyElement, FieldRule } from '../form-types'

/** The rules check the stored value: if no place was found, the displayed text is empty. */
export function placeRules(item: AnyElement): FieldRule[] {
  const rule = (message: string, isValid: (address: string, isFound: boolean) => boolean, more?: Partial<FieldRule>): FieldRule => ({
    message,
    trigger: ['change'],
    validator: () => {
      const place = parsePlace(item.formElements.sv)
      return isValid(place?.address ?? '', hasPlace(place))
    },
    ...more,
  })
  // Without a found place, a plain address still passes; an empty one or either state marker
  // fails.
  const requiredRule = rule('请选择地址信息', (address, isFound) => isFound || !['', notLocated, outOfRange].includes(address))
  // With `notLocated` stored and no place found, the first hint fails and the `outOfRange` one
  // passes; a required field fails its own rule too.
  const createStateRule = (state: string, message: string) =>
    rule(message, (address, isFound) => isFound || address !== state, { isHint: true })
  const isLocated = item.elementConfig.defaultv === '当前位置'
  return [
    ...(isLocated
      ? [
          createStateRule(notLocated, '定位失败，请点击定位按钮重试或手动选择地址'),
          createStateRule(outOfRange, '当前位置不在指定范围内，请点击定位按钮重试或手动选择地址'),
        ]
      : []),
    ...(item.funcInfo.notNull ? [requiredRule] : []),
  ]
}
