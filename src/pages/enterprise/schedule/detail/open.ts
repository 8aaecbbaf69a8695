import { openWith } from '@/shell/page-api'

const address = '/pages/enterprise/schedule/detail/index'

/** Opens a new task for a day of the calendar. */
export const addTask = (day: string) => openWith(address, { query: { day } })

/** Opens the task that has this occurrence on a day of the calendar. */
export const showTask = (id: string, day: string) => openWith(address, { query: { id, day } })
