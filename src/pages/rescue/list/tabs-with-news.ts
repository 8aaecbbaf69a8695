import { reactive } from 'vue'

/** The tabs with unseen changes, and the time of the message. Kept until the app closes. */
export const tabsWithNews = reactive(new Map<string, number>())
