import { ref } from 'vue'
import { chinaNow } from '@/shell/clock'

/** The time for all rows. It is updated only while the list is visible. */
export const now = ref(chinaNow())
export const tick = (): void => void (now.value = chinaNow())
