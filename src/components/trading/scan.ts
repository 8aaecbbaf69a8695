import type { ComponentCustomProperties } from 'vue'
import { acceptOrder, dispatchTo } from '@/pages/trading/dispatch-process/open'
import { vibrate } from '@/shell/device'
import { scanCode } from '@/shell/scan'

const isId = (value: unknown): value is string | number => ['string', 'number'].includes(typeof value) && value !== ''

/** Content of a QR code of the trading model; empty for other codes. */
export function parseOrderCode(text: string | undefined): { tag?: unknown; id?: unknown; orderId?: unknown } {
  try {
    return Object(JSON.parse(text ?? ''))
  } catch {
    return {}
  }
}

/** A factory scans a customer's order to accept it, a customer a factory to send it an order. */
export async function doScanCode({
  vtIsServer,
  vtEnterpriseInfo,
}: Pick<ComponentCustomProperties, 'vtIsServer' | 'vtEnterpriseInfo'>): Promise<void> {
  const { tag, id, orderId } = parseOrderCode(await scanCode())
  if (vtIsServer && tag === 'outsourceOrder' && isId(orderId)) {
    const own = await vtEnterpriseInfo()
    vibrate()
    await acceptOrder(own.id, String(orderId))
  } else if (!vtIsServer && tag === 'outsourceEnterprise' && isId(id)) {
    vibrate()
    await dispatchTo(String(id))
  }
}
