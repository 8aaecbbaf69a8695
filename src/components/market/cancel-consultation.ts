/*
 * Asks for confirmation, sends the cancellation through `submitOnce` and reports success in a
 * toast. The request carries only the niche id; the requirement id serves to read the state back.
 */
import type { ComponentCustomProperties } from 'vue'
import { quiet, background } from '@/http/endpoints'
import { dialog, showToast } from '@/shell/notices'
import { submitOnce } from '@/submit/submit-once'

/** Cancels a provider's consultation about a requirement. Returns `undefined` if the user doesn't confirm it. */
export async function cancelConsultation(
  { $d, $page }: Pick<ComponentCustomProperties, '$d' | '$page'>,
  demandId: string,
  nicheId: string,
  providerName = '',
): Promise<boolean | undefined> {
  if (!(await dialog({ title: '取消咨询', content: `您确定要取消咨询吗？\n${providerName}` }))) return undefined
  const { cancelNiche, demandDetail } = $d.api.market
  const isCancelled = await submitOnce($page, () => cancelNiche({}, [nicheId], quiet), {
    about: `niche ${nicheId}`,
    idempotent: true,
    async readBack() {
      const { nicheProviders } = await demandDetail({}, [demandId], background)
      // A niche absent from the list gives `undefined` here, which counts as not cancelled.
      return nicheProviders.find(({ id }) => id === nicheId)?.nicheStatus.key === 'CANCELLED'
    },
  })
  // A falsy result shows no toast here and goes to the caller unchanged.
  if (isCancelled) showToast({ title: '操作成功', type: 'success' })
  return isCancelled
}
