import { ref } from 'vue'
import { chinaNow } from '@/shell/clock'

/** One clock for all rows. It stands while nobody sees them. */
export const now = ref(chinaNow())
export const tick = (): void => void (now.value = chinaNow())
