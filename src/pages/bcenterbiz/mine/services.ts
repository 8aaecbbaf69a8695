import type { ApiCallOptions } from '@/http/endpoints'
import type { ServiceRecord } from '@/http/groups/service'

const offline = -2

/** The platform's services that the user has subscribed to and can still use. */
export async function findServices($d: HelperObject, options?: ApiCallOptions): Promise<ServiceRecord[]> {
  const services = await $d.api.mine.getServices({}, [], options)
  return services.filter(({ state }) => Number(state) !== offline)
}
