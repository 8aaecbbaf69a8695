import type { AnyElement } from '../form-types'
import { parseJson } from '../formUtils'

/** Milliseconds before the codes are rendered, so that they don't delay a slow phone, or a map field that is being located. */
export function drawingDelay(isSlow: unknown, items: AnyElement[]): number {
  const isLocating = items.some(({ elementName, elementConfig, funcInfo, formElements }) => {
    if (elementName !== 'map_pickup' || elementConfig.defaultv !== '当前位置' || !funcInfo.canEdit) return false
    const place = parseJson<{ lat?: unknown; lng?: unknown } | null>(formElements.sv, null)
    return !Number(place?.lat) && !Number(place?.lng)
  })
  return isSlow ? 1000 : isLocating ? 100 : 50
}
