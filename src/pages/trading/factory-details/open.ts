import { openWith } from '@/shell/opening'

export async function showFactory(enterpriseId: string): Promise<void> {
  const line = await openWith('/pages/trading/factory-details/index', {})
  line.emit('acceptDataFromOpenerPage', { enterpriseId })
}
