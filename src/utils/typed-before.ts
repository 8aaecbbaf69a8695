import { nextTick, onBeforeUnmount, type ComponentPublicInstance } from 'vue'
import { dialog, toast } from '@/shell/notices'
import { pages, type Page, type Query } from '@/shell/pages'
import { storage } from '@/shell/storage'
import { isNative, onAppState } from '@/shell/system'
import type { Store } from '@/store'
import { datetime } from './datetime'
import { untilHome } from './until-home'

/** A part of a page whose content can be read as plain data and written back. */
interface Typing {
  read: () => unknown
  write: (typed: any) => unknown
}

/** What was typed, by the parts of a page. */
type Typed = Record<string, unknown>

/** A page as it was left, and what its opener had told it. */
interface LeftPage {
  route: string
  query: Query
  told: [name: string, payload: unknown][]
  typed: Typed
  wasSending: boolean
  /** Files were on their way, or refused: of these nothing is left. */
  lacksFiles: boolean
}

/** Pages as somebody has left them, and for which enterprise. */
interface LeftPages {
  account?: string
  unit?: string
  at: number
  pages: LeftPage[]
}

const key = 'typedBefore'
/** A part without its own yet waits for what it loads. */
const typings = new WeakMap<Page, Map<string, Typing | undefined>>()
/** What pages get back as soon as their parts stand. */
const returning = new WeakMap<Page, Typed>()

function partsOf(page: Page): Map<string, Typing | undefined> {
  const parts = typings.get(page) ?? new Map<string, Typing | undefined>()
  typings.set(page, parts)
  return parts
}

/**
 * To be called when a form stands that needs more than `keeps`. A phone may end the app while another one, often its camera, is
 * in front: then this form comes back filled in. What is kept lies open on the device, so no password may be part of it.
 */
export function outliveApp<Own extends object>(
  page: Page,
  read: () => Own,
  write: (typed: Own) => unknown = (typed) => Object.assign(read(), typed),
  part = '',
): void {
  partsOf(page).set(part, { read, write })
  giveBack(page)
}

function giveBack(page: Page): void {
  const typed = returning.get(page)
  if (!typed) return
  for (const [part, typing] of partsOf(page)) {
    if (!typing || !(part in typed)) continue
    const own = typed[part]
    delete typed[part]
    typing.write(own)
  }
}

const isPlain = (it: unknown): it is object => typeof it === 'object' && it !== null && !Array.isArray(it)
const isOnItsWay = (it: any) => it?.state === 'loading' || it?.state === 'failed'

/** Makes the members that a component names in `keeps` outlive the app; they come back when all that it loads is there. */
export const keepsTyped = {
  mounted(this: ComponentPublicInstance) {
    const { keeps, name = 'page' } = this.$options
    if (!keeps) return
    const own = this as unknown as Typed
    const parts = partsOf(this.$page)
    let part = name
    while (parts.has(part)) part += '+'
    const read = () => Object.fromEntries(keeps.map((member) => [member, own[member]]))
    const write = (typed: Typed) => {
      for (const [member, value] of Object.entries(typed)) {
        // Whoever has taken hold of an object keeps the one that he has.
        if (isPlain(own[member]) && isPlain(value)) Object.assign(own[member], value)
        else own[member] = value
      }
    }
    let stop = () => {}
    const follow = (waits: boolean) => {
      stop()
      parts.set(part, undefined)
      // Whoever has waited for the load fills in first.
      if (!waits) stop = this.$page.after(0, () => outliveApp(this.$page, read, write, part))
    }
    this.$watch(() => Object.values(this.$data).some(isOnItsWay), follow, { immediate: true, flush: 'post' })
    onBeforeUnmount(() => {
      stop()
      parts.delete(part)
    })
  },
}

function leave(page: Page): LeftPage[] {
  if (!page.hasUnsaved && !page.look.sending) return []
  const parts = [...partsOf(page)].flatMap(([part, typing]) => (typing ? [[part, typing.read()]] : []))
  const typed: Typed = { ...returning.get(page), ...Object.fromEntries(parts) }
  if (!Object.keys(typed).length) return []
  const { JWT: _, ...query } = page.query
  const lacksFiles = [...page.uploads].some((state) => state())
  return [{ route: page.route, query, told: [...page.opener.told], typed, wasSending: page.look.sending, lacksFiles }]
}

async function comeBack({ route, query, told, typed, lacksFiles }: LeftPage): Promise<void> {
  const line = await pages.open(`/${route}`, query, { wherever: true })
  const page = pages.stack.at(-1)!
  for (const [name, payload] of told) line.emit(name, payload)
  await nextTick()
  returning.set(page, typed)
  page.unsaved.add(() => Object.keys(typed).length > 0)
  giveBack(page)
  if (lacksFiles) toast('有照片或文件还没有上传成功，请重新添加', 5000)
}

/** Keeps what is typed while the app is behind another one, and after an unexpected end offers it to whoever has typed it. */
export async function keepTyped(store: Store): Promise<void> {
  if (!isNative) return
  // An older app has kept no date, and not by parts.
  const waiting = new Set([storage.get<LeftPages[]>(key) ?? []].flat().filter(({ at }) => at))
  const keep = (more: LeftPages[] = []) => (waiting.size || more.length ? storage.set(key, [...waiting, ...more]) : storage.remove(key))
  onAppState((active) => {
    const typed = active ? [] : pages.stack.flatMap(leave)
    keep(typed.length ? [{ account: store.vUserInfo.accountId, unit: store.vCurrentUnit.uniqueCode, at: Date.now(), pages: typed }] : [])
  })
  const offer = async (left: LeftPages) => {
    const isOthers = () => left.account !== store.vUserInfo.accountId
    const isHere = () => isOthers() || !left.unit || left.unit === store.vCurrentUnit.uniqueCode
    await untilHome(store, isHere)
    const goesOn = !isOthers() && (await dialog(questionAbout(left)))
    // The login may have ended meanwhile.
    if (goesOn) await untilHome(store, isHere)
    // A page that could not be opened is offered once more at the next start.
    if (goesOn && !isOthers()) for (const page of left.pages) await comeBack(page)
    waiting.delete(left)
    keep()
  }
  await Promise.all([...waiting].map(offer))
}

function questionAbout({ at, pages: left }: LeftPages) {
  const isToday = new Date(at).toDateString() === new Date().toDateString()
  const typed = `${isToday ? '上次' : datetime.formatDate2Str('M月d日', at)}填写的内容`
  const content = left.some(({ wasSending }) => wasSending)
    ? `${typed}可能已经提交成功，再次提交时会先核实。要继续填写吗？`
    : `${typed}还没有保存，要继续填写吗？`
  return { content, confirmText: '继续填写', cancelText: '不需要了' }
}
