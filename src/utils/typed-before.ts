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
  /** Something else stands there than in the beginning. */
  isTyped?: () => boolean
  /** What would fill it in has not come yet. */
  waits?: boolean
  /** The component, whose methods may open pages that only answer it. */
  own?: Members
}
type Members = Record<string, any>

/** What was typed, by the parts of a page. */
type Typed = Record<string, unknown>

/** The call by which a part of a page has opened another page, that only answers it. */
interface Way {
  part: string
  method: string
  given: unknown[]
}

/** A page as it was left, and what its opener had told it. */
interface LeftPage {
  route: string
  query: Query
  told: [name: string, payload: unknown][]
  typed: Typed
  wasSending: boolean
  /** Files were on their way, or refused: of these nothing is left. */
  lacksFiles: boolean
  way?: Way
  /** The page that only answers this one. */
  above?: LeftPage
}

/** Pages as somebody has left them, and for which enterprise. */
interface LeftPages {
  account?: string
  unit?: string
  at: number
  pages: LeftPage[]
}

const key = 'typedBefore'
const typings = new WeakMap<Page, Map<string, Typing>>()
/** What pages get back as soon as their parts stand. */
const returning = new WeakMap<Page, Pick<LeftPage, 'typed' | 'above'>>()
const ways = new WeakMap<Page, Way>()

function partsOf(page: Page): Map<string, Typing> {
  const parts = typings.get(page) ?? new Map<string, Typing>()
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
): void {
  partsOf(page).set('', { read, write })
  giveBack(page)
}

function giveBack(page: Page): void {
  const left = returning.get(page)
  if (!left) return
  const { typed, above } = left
  const parts = partsOf(page)
  for (const [part, typing] of parts) {
    if (typing.waits || !(part in typed)) continue
    const own = typed[part]
    delete typed[part]
    typing.write(own)
  }
  const { part = '', method = '', given = [] } = above?.way ?? {}
  const opener = parts.get(part)
  if (!above || !opener?.own || opener.waits || Object.keys(typed).length) return
  delete left.above
  void nextTick(() => comeBack(above, () => opener.own![method](...given)))
}

const isPlain = (it: unknown): it is object => typeof it === 'object' && it !== null && !Array.isArray(it)
const isOnItsWay = (it: any) => it?.state === 'loading' || it?.state === 'failed'

/**
 * Makes the members that a component names in `keeps` outlive the app; they come back when all that it loads is there.
 * A page that one of its `reopens` had opened is opened by it again, so that it hears the answer.
 */
export const keepsTyped = {
  created(this: ComponentPublicInstance) {
    const { keeps = [], reopens = [], name = 'page' } = this.$options
    if (!keeps.length && !reopens.length) return
    const own = this as Members
    const parts = partsOf(this.$page)
    let part = name
    while (parts.has(part)) part += '+'
    for (const method of reopens) {
      const open = own[method]
      own[method] = async (...given: unknown[]) => {
        await open(...given)
        const opened = pages.stack.at(-1)!
        if (opened !== this.$page) ways.set(opened, { part, method, given })
      }
    }
    const read = () => Object.fromEntries(keeps.map((member) => [member, own[member]]))
    const write = (typed: Typed) => {
      for (const [member, value] of Object.entries(typed)) {
        // Whoever has taken hold of an object keeps the one that he has.
        if (isPlain(own[member]) && isPlain(value)) Object.assign(own[member], value)
        else own[member] = value
      }
    }
    let untouched = JSON.stringify(read())
    const typing: Typing = { read, write, own, isTyped: () => JSON.stringify(read()) !== untouched }
    parts.set(part, typing)
    const stand = () => {
      if (!this.$page.hasUnsaved) untouched = JSON.stringify(read())
      typing.waits = false
      giveBack(this.$page)
    }
    let stop = () => {}
    const follow = (isLoading: boolean) => {
      stop()
      typing.waits = true
      // Whoever has waited for the load fills in first.
      if (!isLoading) stop = this.$page.after(0, stand)
    }
    this.$watch(() => Object.values(this.$data).some(isOnItsWay), follow, { immediate: true, flush: 'post' })
    onBeforeUnmount(() => {
      stop()
      parts.delete(part)
    })
  },
}

/** The pages with something typed, from the lowest; with each of them the one that only answers it. */
const leaveAll = () =>
  pages.stack.reduceRight<LeftPage[]>((left, page) => {
    const above = left[0]?.way ? left.shift() : undefined
    return [...leave(page, above), ...left]
  }, [])

function leave(page: Page, above: LeftPage | undefined): LeftPage[] {
  const still = returning.get(page) ?? { typed: {} }
  above ??= still.above
  if (!above && !page.hasUnsaved && !page.look.sending) return []
  const parts = [...partsOf(page)]
  // Where nothing of what was typed is kept, nothing can come back.
  if (!above && !Object.keys(still.typed).length && !parts.some(([, { isTyped }]) => isTyped?.() ?? true)) return []
  const typed: Typed = { ...Object.fromEntries(parts.map(([part, { read }]) => [part, read()])), ...still.typed }
  const { JWT: _, ...query } = page.query
  const lacksFiles = [...page.uploads].some((state) => state())
  const { route, opener, look } = page
  return [
    {
      route,
      query,
      told: [...opener.told],
      typed,
      wasSending: look.sending || Boolean(above?.wasSending),
      lacksFiles,
      way: ways.get(page),
      above,
    },
  ]
}

async function comeBack(left: LeftPage, reopen?: () => Promise<void>): Promise<void> {
  const { route, query, told, typed, above, lacksFiles } = left
  if (reopen) await reopen()
  else {
    const line = await pages.open(`/${route}`, query, { wherever: true })
    for (const [name, payload] of told) line.emit(name, payload)
  }
  const page = pages.stack.at(-1)!
  if (page.route !== route) return
  await nextTick()
  const still = { typed, above }
  returning.set(page, still)
  page.unsaved.add(() => Boolean(still.above) || Object.keys(typed).length > 0)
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
    const typed = active ? [] : leaveAll()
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
