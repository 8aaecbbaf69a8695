import type { ElementConfig } from '@/components/kolt-form/types'

/** What the user can do on the map, by the field's place, the right to change it and the form's settings. */
export function modeOf(hasPlace: boolean, mayEdit: boolean, { defaultv, locked }: ElementConfig) {
  const [isLocated, isLocked] = [defaultv === '当前位置', locked === '是']
  const isAround = mayEdit && hasPlace && isLocated && isLocked
  const isFree = mayEdit && !isAround && (isLocated || !isLocked)
  return {
    /** The map can't be dragged. */
    onlyShow: !isFree,
    canEdit: isFree || isAround,
    /** Only places near the current one can be selected. */
    isAround,
    /** The place was located automatically and only needs a confirmation. */
    needsConfirmation: isFree && hasPlace && isLocated,
  }
}
