import type { RescueTask } from '@/http/groups/rescue'
import { doorTo } from '@/shell/opening'

export const taskHistory = doorTo<RescueTask>('/pages/rescue/history/index', 'acceptDataFromOpenerPage')
