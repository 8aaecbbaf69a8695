import type { ElementConfig } from '@/components/kolt-form/types'

/** What the user can do on the map, by the field's place, his right to change it and what the form's designer allows. */
export function modeOf(hasPlace: boolean, mayEdit: boolean, { defaultv, locked }: ElementConfig) {
  const [isLocated, isLocked] = [defaultv === '当前位置', locked === '是']
  const isAround = mayEdit && hasPlace && isLocated && isLocked
  const isFree = mayEdit && !isAround && (isLocated || !isLocked)
  return {
    /** The map stays on the place. */
    onlyShow: !isFree,
    canEdit: isFree || isAround,
    /** Only what lies around the place can be chosen. */
    isAround,
    /** The place was found and only needs a yes. */
    needsConfirmation: isFree && hasPlace && isLocated,
  }
}
