import { quiet } from '@/http/endpoints'
import { toast } from '@/shell/notices'
import type { Page } from '@/shell/page'
import { pages } from '@/shell/pages'
import { system } from '@/shell/system'
import { checkVersion } from './update'

export { getBrowserType } from '@/shell/system'
export { checkBusinessLicense, identityCodeValid } from './checks'
export { addKbMark, numAdd } from './decimal'
export { getFileSize, getImageByName, getSuffixName } from './files'
export { getImgByCache } from './images'

/** By kind and length: which characters stay visible, and what replaces those between them. */
const masks: [kind: number, length: number, pattern: RegExp, stars: string][] = [
  [1, 11, /(\d{3})\d{6}(\d{2})/, '******'],
  [2, 15, /(\d{6})\d{7}(\d{2})/, '*******'],
  [2, 18, /(\d{6})\d{10}(\d[\dXx])/, '**********'],
  [3, 16, /(\d{4})\d{8}(\d{4})/, '********'],
]

/** Hides the middle of a phone number (1), an identity number (2) or a bank card's number (3); without `kind`, the length decides. */
export function encryNumber(text: string | null | undefined, kind?: 1 | 2 | 3): string | undefined {
  if (!text) return undefined
  const fitting = masks.filter((mask) => !kind || mask[0] === kind)
  const mask = fitting.find((it) => it[1] === text.length) ?? (kind && fitting.at(-1))
  return mask ? text.replace(mask[2], `$1${mask[3]}$2`) : text
}

export const getApplicationCenterRoute = (): string => '/pages/enterprise/application-center-native/index'

/** Opens the page of a trade model's tab in place of the current page. */
export function switchTabbar(tabs: readonly { pagePath: string }[], index: number): Promise<unknown> {
  return pages.redirect(tabs[index]?.pagePath ?? '', {}, { fades: true })
}

/** Offers the update that was found at launch, when a page appears for the first time. */
export function checkUpdate(page: { needsUpdateCheck: boolean }): void {
  if (!page.needsUpdateCheck) return
  page.needsUpdateCheck = false
  void checkVersion(false, { doCheck: false, doAction: true })
}

interface HallOpener {
  $d: HelperObject
  vServiceCatalogue: { name: string; id: string }[]
}

/** Opens the service hall with the catalogue's second level as its tabs. */
export async function goServiceCenter({ $d, vServiceCatalogue }: HallOpener, type?: 'redirect'): Promise<unknown> {
  const open = (catalogue?: string) => $d.route({ url: '/pages/bcenterbiz/service/hall/index', type, params: { catalogue } })
  if (vServiceCatalogue.length) return open(JSON.stringify(vServiceCatalogue))
  const response = await $d.api.service.getCatalogue({ level: 2 }, [], quiet).catch(() => undefined)
  if (!response) return open()
  const catalogue = (response[0]?.children ?? []).map(({ text, id }) => ({ name: text, id }))
  if (!catalogue.length) return toast('暂无服务')
  $d.setStore('vServiceCatalogue', catalogue)
  return open(JSON.stringify(catalogue))
}

/** Uses the enterprise and access code from the page's parameters for all its requests. */
export function initByParams(parameters: Record<string, string | undefined>, { access }: Pick<Page, 'access'>): void {
  const systemid = parameters.systemId || parameters.systemid
  if (systemid) access.systemid = systemid
  if (parameters.authCode) access.authCode = parameters.authCode
}

/** Runs heavy work a little later on a slow phone. */
export function delayExeFunc(run: unknown, page: { readonly vNoobPhone: unknown }, delay = 100): void {
  if (typeof run !== 'function') return
  if (page.vNoobPhone) setTimeout(run, delay)
  else run()
}

export const px2rpx = (px: number): number => (750 * px) / system.info().windowWidth

const letters = 'ABCDEFGHJKMNPQRSTWXYZabcdefhijkmnprstwxyz'

export const randomString = (length = 32): string =>
  Array.from({ length: length || 32 }, () => letters[Math.floor(Math.random() * letters.length)]).join('')

/** Keeps only the first of the items that have the same value at the path. */
export function removeDuplicate<T>(list: readonly T[], path: readonly string[]): T[] {
  const seen = new Set<string>()
  return list.filter((item) => {
    const value = String(path.reduce<any>((at, name) => at?.[name], item))
    return !seen.has(value) && seen.add(value)
  })
}

/** Minutes and seconds since `start`, as "125:07"; never negative, even if the phone's clock is wrong. */
export function getTimeDiff(now: Date | number, start = ''): string {
  const seconds = Math.max(0, Math.ceil((Number(now) - new Date(start.replaceAll('-', '/')).getTime()) / 1000)) || 0
  return [Math.floor(seconds / 60), seconds % 60].map((part) => String(part).padStart(2, '0')).join(':')
}
