/*
 * Turns a rescue task into labelled rows and photos for display, and formats a driving time.
 * `sectionsOf` first unpacks the nested task data, with empty defaults for undefined parts, and
 * then builds the sections from these values. The role decides which vehicle rows and which task
 * rows are returned.
 */
import type { CardRow } from '@/components/rescue/card-list/rescue-card-list.vue'
import { repairer, rescuer } from '@/components/rescue/roles'
import type { RescueTask, TaskStatus } from '@/http/groups/rescue'

/** The rows of a task's sections, for a role. */
export function sectionsOf(task: RescueTask, roleId?: string) {
  const { planInfo = [], planStatus } = task
  const event: Partial<RescueTask['dispatchInfoVo']> = task.dispatchInfoVo ?? {}
  const { eventPlace, section, direction, place, startStake, endStake } = event.placeInfo ?? {}
  const cars = event.carInfo ?? []
  const plates = { name: '车牌号', cont: cars.map(({ carNo }) => carNo) }
  // If a status occurs more than once in `planInfo`, its last entry counts.
  const timeOf = (status: TaskStatus) => planInfo.findLast(({ subEventStatus }) => subEventStatus === status)?.time
  // In these two states the row for companions stays empty, even if `allContexts` has names.
  const isAlone = planStatus?.key === 'PENDING' || planStatus?.key === 'CANCEL'
  const isWorker = roleId === rescuer || roleId === repairer
  const rescue: CardRow[] = [
    { name: '联系人', cont: event.personName },
    { name: '联系电话', cont: event.phone, type: 'phone' },
  ]
  // A repairer gets no rows for vehicle type and dangerous goods.
  const car: CardRow[] =
    roleId === repairer
      ? [plates, { name: '关联救援事件', cont: ['-'] }]
      : [
          { name: '事件车辆类型', cont: cars.map(({ carTypeEnum }) => carTypeEnum?.name ?? '') },
          plates,
          { name: '是否危化品车', cont: cars.map(({ dangerousCar }) => (dangerousCar ? '是' : '否')) },
        ]
  const position: CardRow[] = [
    { name: '高速路段', cont: section },
    { name: '方向', cont: direction },
    { name: '事件位置', cont: eventPlace?.address },
    { name: '起止桩号', cont: `${startStake || '-'} - ${endStake || '-'}` },
    { name: '参考地点', cont: place },
  ]
  const workRows: CardRow[] = [
    { name: '任务状态', cont: planStatus?.name },
    { name: '接单时间', cont: timeOf('RECEIVED') },
    { name: '到达时间', cont: timeOf('ARRAVIED') },
    { name: '完成时间', cont: timeOf('FINISH') },
    { name: '同行人员', cont: isAlone ? '' : task.allContexts?.map(({ name }) => name).join('、') },
    { name: '订单状态', cont: task.rescueOrderVO?.paymentStatus?.name },
  ]
  const resourceRows: CardRow[] = [{ name: '出任务资源', cont: task.rescueResourceVo?.resourceName }]
  // Each `pic` can hold several photos separated by commas; empty pieces are dropped, so "a,,b"
  // gives two.
  return {
    rescue,
    car,
    position,
    task: [{ name: '任务单号', cont: event.eventNumber }, ...(isWorker ? workRows : resourceRows)] as CardRow[],
    photos: planInfo.flatMap(({ pic }) => pic?.split(',').filter(Boolean) ?? []),
  }
}

/** Seconds as "01:02:05". */
export function drivingTime(duration: number): string {
  // Fractions of a second are cut off: 3725.9 gives 1, 2 and 5, thus "01:02:05".
  const parts = [Math.floor(duration / 3600) % 24, Math.floor(duration / 60) % 60, Math.floor(duration) % 60]
  return parts.map((part) => String(part).padStart(2, '0')).join(':')
}
