import type { ComponentCustomProperties } from 'vue'
import { asJson, quiet, unheard } from '@/http/endpoints'
import { toCreateOrder, type OrderQuery } from '@/pages/waste-oil/others/create-order/open'
import { bus } from '@/shell/events'
import { toast } from '@/shell/notices'
import { sendOnce } from '@/sending/send-once'

/** Opens the cover of a drum and goes on to weighing, but only once the lid is known to be open. */
export function openDevice({ $d, $page }: Pick<ComponentCustomProperties, '$d' | '$page'>, device: OrderQuery): Promise<boolean> {
  const { wasteOil } = $d.api
  const { deviceId } = device
  return sendOnce($page, () => wasteOil.openDevice({}, [deviceId], quiet, asJson), {
    about: 'openDevice',
    given: { deviceId },
    where: '回收大厅-已开盖订单',
    arrived: async () => (await wasteOil.getOpenTempData({}, [], unheard))?.deviceId === deviceId,
    async stored() {
      bus.emit('tempOrder')
      if ($page.isTop) await toCreateOrder(device)
      else toast(`${device.enterpriseName || '油桶'}已开盖，请从“回收大厅-已开盖订单”继续`)
    },
  })
}
