import type { EndpointGroup } from '../endpoints'

export const schedule = {
  gets: [
    ['getScheduleByMonth', '/scheduleTaskInstance/scheduleTaskInstancesMonth/'],
    ['getScheduleByDayFromHome', '/schedulePortalet/getDateList/'],
    ['getScheduleByDay', '/scheduleTaskInstance/scheduleTaskInstancesDay/'],
    ['getScheduleById', '/scheduleTaskInstance/scheduleTaskInstanceById/'],
  ],
  posts: [
    ['new', '/scheduleTaskInstance/saveUpdateScheduleTask/'],
    ['delete', '/scheduleTaskInstance/delScheduleTask/'],
  ],
} as const satisfies EndpointGroup
