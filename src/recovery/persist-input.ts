import { onBeforeUnmount, type ComponentPublicInstance } from 'vue'
import type { Page } from '@/shell/page'
import { pages } from '@/shell/pages'

/** A part of a page whose content can be read as plain data and written back. */
interface PagePart {
  read: () => unknown
  write: (typed: any) => unknown
  /** Something else stands there than in the beginning. */
  isEdited?: () => boolean
  /** What would fill it in has not come yet. */
  isLoading?: boolean
  /** The component, whose methods may open pages that only answer it. */
  component?: Members
}
type Members = Record<string, any>

/** What was typed, by the parts of a page. */
export type Typed = Record<string, unknown>

/** The call by which a part of a page has opened another page, that only answers it. */
export interface OpeningCall {
  part: string
  method: string
  given: unknown[]
}

const partsByPage = new WeakMap<Page, Map<string, PagePart>>()
export const openingCalls = new WeakMap<Page, OpeningCall>()
/** Who gives a page back what was typed before; it is asked again whenever another part of the page stands. */
export const restorers = new WeakMap<Page, () => void>()

export function partsOf(page: Page): Map<string, PagePart> {
  const parts = partsByPage.get(page) ?? new Map<string, PagePart>()
  partsByPage.set(page, parts)
  return parts
}

/**
 * To be called when a form stands that needs more than `persist`. The app may end at any moment, most often behind the camera: then
 * this form comes back filled in. What is kept lies open on the device, so no password may be part of it.
 * `write` answers `false` when what was typed is about something that is over; then nothing else of the page comes back.
 */
export function persistInput<Own extends object>(
  page: Page,
  read: () => Own,
  write: (typed: Own) => unknown = (typed) => Object.assign(read(), typed),
): void {
  partsOf(page).set('', { read, write })
  restorers.get(page)?.()
}

const isPlain = (it: unknown): it is object => typeof it === 'object' && it !== null && !Array.isArray(it)
const isNotLoaded = (it: any) => it?.state === 'loading' || it?.state === 'failed'

/**
 * Makes the members that a component names in `persist` outlive the app; they come back when all that it loads is there.
 * A page that one of its `reopenMethods` had opened is opened by it again, so that it hears the answer.
 */
export const persistMixin = {
  created(this: ComponentPublicInstance) {
    const { persist = [], reopenMethods = [], name = 'page' } = this.$options
    if (!persist.length && !reopenMethods.length) return
    const component = this as Members
    const parts = partsOf(this.$page)
    let part = name
    while (parts.has(part)) part += '+'
    for (const method of reopenMethods) {
      const open = component[method]
      component[method] = async (...given: unknown[]) => {
        await open(...given)
        const opened = pages.stack.at(-1)!
        if (opened !== this.$page) openingCalls.set(opened, { part, method, given })
      }
    }
    const read = () => Object.fromEntries(persist.map((member) => [member, component[member]]))
    const write = (typed: Typed) => {
      for (const [member, value] of Object.entries(typed)) {
        // Whoever has taken hold of an object keeps the one that he has.
        if (isPlain(component[member]) && isPlain(value)) Object.assign(component[member], value)
        else component[member] = value
      }
    }
    let untouched = JSON.stringify(read())
    const typing: PagePart = { read, write, component, isEdited: () => JSON.stringify(read()) !== untouched }
    parts.set(part, typing)
    const finishLoading = () => {
      if (!this.$page.hasUnsaved) untouched = JSON.stringify(read())
      typing.isLoading = false
      restorers.get(this.$page)?.()
    }
    let stop = () => {}
    const onLoadingChange = (isLoading: boolean) => {
      stop()
      typing.isLoading = true
      // Whoever has waited for the load fills in first.
      if (!isLoading) stop = this.$page.after(0, finishLoading)
    }
    this.$watch(() => Object.values(this.$data).some(isNotLoaded), onLoadingChange, { immediate: true, flush: 'post' })
    onBeforeUnmount(() => {
      stop()
      parts.delete(part)
    })
  },
}
