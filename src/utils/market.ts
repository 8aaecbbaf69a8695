import { dEnv } from '@/edition'
import { fetchCode } from '@/shell/code'
import { previewImage } from '@/shell/media'
import { withQuery } from '@/shell/network'
import { pages } from '@/shell/pages'
import { withLogin } from './space'

const fileAddress = (id: string): string => withLogin(`${dEnv.BASE_URL}/market/file/${encodeURIComponent(id)}`)

/** The address of a market file's thumbnail; empty without an id. */
export const getImgUrl = (id?: string | null): string => (id ? withQuery(fileAddress(id), 'imageShowType=THUMB&thumbWidth=380') : '')

export const getFullImgUrl = (id?: string | null): string => (id ? fileAddress(id) : '')

export const getUnitLogo = (id?: string | null): string => (id ? `${dEnv.BASE_URL}/org/orgunits/${encodeURIComponent(id)}/logo` : '')

/** The root of relative addresses in texts and records of the market. */
export const serverRoot = dEnv.BASE_URL.replace(/\/kolt_rest$/, '')

/** Shows market pictures full-screen, starting with the one at `index`. */
export function previewImg(ids?: string[] | null, index = 0): void {
  if (ids) void previewImage(ids.map(getFullImgUrl), index)
}

/** Opens a document in an app of the device, which is selected by the file name. */
export async function openDocument(address: string, name: string): Promise<void> {
  const page = pages.stack.at(-1)
  const { openFrom } = await fetchCode(() => import('./downloads'), '文件没有打开，请重试')
  if (page?.isTop) await openFrom(address, name)
}

/** Adds a separately stored file type to the name, if it is missing there: the name selects the app that opens the file. */
export function withType(name = '', type = ''): string {
  const ending = type.replace(/^\./, '')
  const hasEnding = !ending || name === ending || name.toLowerCase().endsWith(`.${ending.toLowerCase()}`)
  return hasEnding ? name : `${name}.${ending}`
}

export const openAttachment = (id: string, name: string, type?: string): Promise<void> =>
  openDocument(withLogin(`${dEnv.BASE_URL}/market/file/download/${encodeURIComponent(id)}`), withType(name, type))

/** 12.5 as "12.50"; 0, and values that aren't numbers, are returned unchanged. */
export const fixedNumByLen = <T>(value: T, decimals = 2): T | string =>
  !value || Number.isNaN(Number(value)) ? value : Number(value).toFixed(decimals)
