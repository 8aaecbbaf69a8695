import { nextTick } from 'vue'
import { dialog } from '@/shell/notices'
import { pages, type Page, type Query } from '@/shell/pages'
import { storage } from '@/shell/storage'
import { isNative, onAppState } from '@/shell/system'
import type { Store } from '@/store'
import { untilHome } from './until-home'

/** A form whose content can be read as plain data and written back. */
interface Typing {
  read: () => unknown
  write: (typed: any) => unknown
}

/** A page as it was left, and what its opener had told it. */
interface LeftPage {
  route: string
  query: Query
  told: [name: string, payload: unknown][]
  typed: unknown
  wasSending: boolean
}

const key = 'typedBefore'
const typings = new WeakMap<Page, Typing>()
/** What pages get back as soon as their form stands. */
const returning = new WeakMap<Page, unknown>()

/**
 * To be called when the form of a page stands. A phone may end the app while another one, often its camera, is in front: then
 * this form comes back filled in. What is kept lies open on the device, so no password may be part of it.
 */
export function outliveApp<Typed extends object>(
  page: Page,
  read: () => Typed,
  write: (typed: Typed) => unknown = (typed) => Object.assign(read(), typed),
): void {
  typings.set(page, { read, write })
  giveBack(page)
}

function giveBack(page: Page): void {
  const typing = typings.get(page)
  if (!typing || !returning.has(page)) return
  typing.write(returning.get(page))
  returning.delete(page)
}

function leave(page: Page): LeftPage[] {
  const typed = returning.get(page) ?? (page.hasUnsaved || page.look.sending ? typings.get(page)?.read() : undefined)
  if (typed === undefined) return []
  const { JWT: _, ...query } = page.query
  return [{ route: page.route, query, told: [...page.opener.told], typed, wasSending: page.look.sending }]
}

async function comeBack({ route, query, told, typed }: LeftPage): Promise<void> {
  const line = await pages.open(`/${route}`, query)
  const page = pages.stack.at(-1)!
  for (const [name, payload] of told) line.emit(name, payload)
  await nextTick()
  returning.set(page, typed)
  giveBack(page)
}

/** Keeps what is typed while the app is behind another one, and after an unexpected end offers it to whoever has typed it. */
export async function keepTyped(store: Store): Promise<void> {
  if (!isNative) return
  let left = storage.get<{ account: string; pages: LeftPage[] }>(key)
  onAppState((active) => {
    if (active) return left ? undefined : storage.remove(key)
    const typed = pages.stack.flatMap(leave)
    if (typed.length) storage.set(key, { account: store.vUserInfo.accountId, pages: typed })
  })
  if (!left) return
  await untilHome(store)
  const { account, pages: found } = left
  const isOwn = account === store.vUserInfo.accountId
  const content = found.some(({ wasSending }) => wasSending)
    ? '上次填写的内容可能已经提交，请先查看是否保存成功。要继续填写吗？'
    : '上次填写的内容还没有保存，要继续填写吗？'
  const goesOn = isOwn && (await dialog({ content, confirmText: '继续填写', cancelText: '不需要了' }))
  left = undefined
  storage.remove(key)
  if (goesOn) for (const page of found) await comeBack(page)
}
