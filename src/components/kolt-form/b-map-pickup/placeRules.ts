import { hasPlace, notLocated, outOfRange, parsePlace } from '@/components/kolt-form/places'
import type { AnyElement, FieldRule } from '../form-types'

/** The rules check the stored value: if no place was found, the displayed text is empty. */
export function placeRules(item: AnyElement): FieldRule[] {
  const rule = (message: string, fits: (address: string, found: boolean) => boolean, more?: Partial<FieldRule>): FieldRule => ({
    message,
    trigger: ['change'],
    validator: () => {
      const place = parsePlace(item.formElements.sv)
      return fits(place?.address ?? '', hasPlace(place))
    },
    ...more,
  })
  const isRequired = rule('请选择地址信息', (address, found) => found || !['', notLocated, outOfRange].includes(address))
  const unlocated = (state: string, message: string) => rule(message, (address, found) => found || address !== state, { isHint: true })
  const isLocated = item.elementConfig.defaultv === '当前位置'
  return [
    ...(isLocated
      ? [
          unlocated(notLocated, '定位失败，请点击定位按钮重试或手动选择地址'),
          unlocated(outOfRange, '当前位置不在指定范围内，请点击定位按钮重试或手动选择地址'),
        ]
      : []),
    ...(item.funcInfo.notNull ? [isRequired] : []),
  ]
}
