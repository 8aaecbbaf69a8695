import { reactive } from 'vue'

/** The tabs with something new in them, and when that was heard; they last as long as the app runs. */
export const tabsWithNews = reactive(new Map<string, number>())
