import { onBeforeUnmount, type ComponentPublicInstance } from 'vue'
import type { Page } from '@/shell/page'
import { pages } from '@/shell/pages'

/** A part of a page whose content can be read as plain data and written back. */
interface PagePart {
  read: () => unknown
  write: (typed: any) => unknown
  /** The content differs from the initial one. */
  isEdited?: () => boolean
  /** The data that fills it is still loading. */
  isLoading?: boolean
  /** After a restart, its method is called again to reopen the page whose result it awaits. */
  component?: Members
}
type Members = Record<string, any>

/** The user's input by page part. */
export type Typed = Record<string, unknown>

/** The method call with which a part of a page has opened another page for a result. */
export interface OpeningCall {
  part: string
  method: string
  given: unknown[]
}

const partsByPage = new WeakMap<Page, Map<string, PagePart>>()
export const openingCalls = new WeakMap<Page, OpeningCall>()
/** Restores a page's input; called again whenever another part of the page is ready. */
export const restorers = new WeakMap<Page, () => void>()

export function partsOf(page: Page): Map<string, PagePart> {
  const parts = partsByPage.get(page) ?? new Map<string, PagePart>()
  partsByPage.set(page, parts)
  return parts
}

/**
 * Call it when a form is ready that needs more than `persist`. The app may be killed at any time, most often while the camera is open: the
 * form then returns with its input. The data isn't encrypted, so it must not contain a password. `write` returns `false` if the input
 * belongs to something that has ended; then nothing else of the page is restored.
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
 * Saves the members that a component lists in `persist`, and restores them when all its data has loaded. Pages that one of its
 * `reopenMethods` had opened are opened by it again, so that the component receives the result.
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
        const openedPage = pages.stack.at(-1)!
        if (openedPage !== this.$page) openingCalls.set(openedPage, { part, method, given })
      }
    }
    const read = () => Object.fromEntries(persist.map((member) => [member, component[member]]))
    const write = (typed: Typed) => {
      for (const [member, value] of Object.entries(typed)) {
        // Keeps the object itself, because other code may refer to it.
        if (isPlain(component[member]) && isPlain(value)) Object.assign(component[member], value)
        else component[member] = value
      }
    }
    let initialJson = JSON.stringify(read())
    const pagePart: PagePart = { read, write, component, isEdited: () => JSON.stringify(read()) !== initialJson }
    parts.set(part, pagePart)
    const finishLoading = () => {
      if (!this.$page.hasUnsaved) initialJson = JSON.stringify(read())
      pagePart.isLoading = false
      restorers.get(this.$page)?.()
    }
    let stop = () => {}
    const onLoadingChange = (isLoading: boolean) => {
      stop()
      pagePart.isLoading = true
      // Code that waits for the data fills it in first.
      if (!isLoading) stop = this.$page.after(0, finishLoading)
    }
    this.$watch(() => Object.values(this.$data).some(isNotLoaded), onLoadingChange, { immediate: true, flush: 'post' })
    onBeforeUnmount(() => {
      stop()
      parts.delete(part)
    })
  },
}
