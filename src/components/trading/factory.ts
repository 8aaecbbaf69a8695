import type { ComponentCustomProperties } from 'vue'
import { ApiError, serverMessageOf } from '@/http/envelope'
import { quiet, background, type ApiCallOptions } from '@/http/endpoints'
import type { ServiceEnterprise, ServiceEnterpriseDetail } from '@/http/groups/trading'
import type { TradingEnterprise } from '@/store'
import { logIn } from '@/pages/bcenterbiz/login/index/open'
import { askToJoin } from '@/pages/bcenterbiz/mine/my-org/open'
import { locateBySatellite } from '@/shell/location'
import { showToast } from '@/shell/notices'
import { customerSide } from '@/utils/models'
import { submitOnce } from '@/submit/submit-once'
import type { GeoPoint } from '@/utils/map-service'

/** A factory from a list, or only its id. */
export type KnownFactory = Pick<ServiceEnterprise, 'enterpriseId'> & Partial<ServiceEnterprise>

/** Passed between the pages of a factory. */
export interface FactoryMsg {
  server: KnownFactory
  detailObj?: ServiceEnterpriseDetail
}

type Host = Pick<ComponentCustomProperties, '$d' | '$page' | 'vJWT' | 'vCurrentUnit' | 'vtEnterpriseInfo'>

export function formatKilometres(distance: unknown): string {
  const far = parseFloat(String(distance))
  return `${Number.isFinite(far) ? far.toFixed(2) : ''}km`
}

export const termsOf = ({ deliveryType, payType }: Partial<ServiceEnterprise>): string[] => [
  '可开票',
  ...[...(deliveryType ?? []), ...(payType ?? [])].map(({ name }) => name),
]

const alert = (title: string) => showToast({ title, type: 'error' })

function noPosition(): ApiError {
  alert('获取定位失败')
  return new ApiError({ msg: '未获取到您的定位信息，请允许定位后重试' }, true)
}

async function locate(): Promise<GeoPoint> {
  const { latitude: lat, longitude: lng } = await locateBySatellite()
  return { lat, lng }
}

export const findMe = (): Promise<GeoPoint> => locate().catch(() => Promise.reject(noPosition()))

/** Visitors with a shared link may have no login or no enterprise. */
const isVisitor = ({ vJWT, vCurrentUnit }: Host): boolean => !vJWT || !vCurrentUnit.id

/** Only enterprises can send orders or have favourite factories: others are asked to log in or to join one. */
export function requireEnterprise(host: Host): boolean {
  if (!isVisitor(host)) return true
  if (host.vJWT) askToJoin()
  else void logIn()
  return false
}

/**
 * The user's enterprise in the trading model, always as a customer, because it looks for factories. One outside the model can still view
 * them.
 */
async function findOwnEnterprise(host: Host): Promise<TradingEnterprise | undefined> {
  // With an expired login, the user continues as if without one.
  const own = await host.vtEnterpriseInfo(customerSide).catch((failure) => {
    if (!serverMessageOf(failure)) throw failure
    return undefined
  })
  if (!own?.id) alert('不存在企业id')
  return own
}

/** The server requires a position to compute the distance. Without one, a fixed position is sent and the known distance is kept. */
export async function findFactory(host: Host, { enterpriseId, distance }: KnownFactory): Promise<ServiceEnterpriseDetail> {
  if (!enterpriseId) {
    alert('不存在工厂id')
    throw new ApiError({ msg: '不存在工厂id' }, true)
  }
  const me = locate().catch(() => undefined)
  const own = isVisitor(host) ? undefined : await findOwnEnterprise(host)
  const position = await me
  const from = position ?? { lat: 39.9, lng: 116.4 }
  const options = { ...quiet, notLogin: isVisitor(host) }
  const factory = await host.$d.api.trading.getServiceEnterpriseDetailById(
    {},
    [own?.id || 0, enterpriseId, `${from.lng},${from.lat}`],
    options,
  )
  return { ...factory, enterpriseId, ...(!position && { distance }) }
}

/** The favourite factories of an enterprise; the platform has two names for each field. */
export async function loadFavouriteFactories(
  { $d }: Pick<Host, '$d'>,
  ownId: string,
  options?: ApiCallOptions,
): Promise<{ id: string; name: string }[]> {
  const all = await $d.api.trading.getCanQuoteFactoryList({}, [ownId], options)
  return all.map(({ id, name, enterpriseId, enterpriseName }) => ({ id: id ?? enterpriseId, name: name ?? enterpriseName }))
}

/** Adds a factory to the favourites, or removes it. `true` once the server has done so. */
export async function toggleFavourite(host: Host, factory: ServiceEnterpriseDetail): Promise<boolean> {
  if (!requireEnterprise(host)) return false
  const { addCollect, cancelCollect } = host.$d.api.trading
  const { enterpriseId, isCollect } = factory
  const isDone = await submitOnce(
    host.$page,
    async () => {
      const { id } = await host.vtEnterpriseInfo(customerSide)
      await (isCollect ? cancelCollect : addCollect)({}, [id, enterpriseId, 1], quiet)
    },
    {
      about: 'collect',
      input: { enterpriseId, isCollect: !isCollect },
      idempotent: true,
      async readBack({ enterpriseId }) {
        const { id } = await host.vtEnterpriseInfo(customerSide)
        const library = await loadFavouriteFactories(host, id, background)
        return { enterpriseId, isCollect: library.some(({ id: known }) => known === enterpriseId) }
      },
    },
  )
  if (!isDone) return false
  factory.isCollect = !isCollect
  showToast({ title: isCollect ? '取消收藏成功' : '收藏成功', type: 'success', duration: 1000 })
  return true
}
