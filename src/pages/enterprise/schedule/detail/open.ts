import { openWith } from '@/shell/page-api'

const address = '/pages/enterprise/schedule/detail/index'

/** A new task, which begins on a day of the calendar. */
export const addTask = (day: string) => openWith(address, { query: { day } })

/** The task to which an occurrence on a day of the calendar belongs. */
export const showTask = (id: string, day: string) => openWith(address, { query: { id, day } })
