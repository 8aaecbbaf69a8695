/*
 * Submits the command to open a drum and supplies the check that reads back which device the
 * server holds as open. Once that is stored, it announces `tempOrder` and leads on to the order.
 */
import type { ComponentCustomProperties } from 'vue'
import { asJson, quiet, background } from '@/http/endpoints'
import { openCreateOrder, type OrderQuery } from '@/pages/waste-oil/others/create-order/open'
import { bus } from '@/shell/events'
import { toast } from '@/shell/notices'
import { submitOnce } from '@/submit/submit-once'

/** Opens the cover of a drum. The order page follows only once the cover is known to be open. */
export function openDevice({ $d, $page }: Pick<ComponentCustomProperties, '$d' | '$page'>, device: OrderQuery): Promise<boolean> {
  const { wasteOil } = $d.api
  const { deviceId } = device
  return submitOnce($page, () => wasteOil.openDevice({}, [deviceId], quiet, asJson), {
    about: 'openDevice',
    input: { deviceId },
    where: '回收大厅-已开盖订单',
    readBack: async () => (await wasteOil.getOpenTempData({}, [], background))?.deviceId === deviceId,
    async stored() {
      bus.emit('tempOrder')
      // If the user has moved to another page meanwhile, a message says where to continue instead.
      if ($page.isTop) await openCreateOrder(device)
      else toast(`${device.enterpriseName || '油桶'}已开盖，请从“回收大厅-已开盖订单”继续`)
    },
  })
}
