import { ref } from 'vue'

/** One clock for all rows. It stands while nobody sees them. */
export const now = ref(Date.now())
export const tick = (): void => void (now.value = Date.now())
