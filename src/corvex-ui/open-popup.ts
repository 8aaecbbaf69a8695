import { setGlobalZIndex } from 'vant/es/composables/use-global-z-index'
import { onBeforeUnmount, watch } from 'vue'
import type { OpenPopup, Page } from '@/shell/page'

/** The z-index at which Vant's popups start. */
const vantLevel = 2000

const levelOf = (popup: Element): number => {
  const { display, zIndex } = (popup as HTMLElement).style
  return display === 'none' ? 0 : Number(zIndex)
}

/** Registers an open popup with its page. Returns its z-index: above every open popup, including Vant's. */
export function registerPopup(page: Page, popup: OpenPopup, level: number): number {
  const open = [...page.layer.querySelectorAll(':scope > .d-popup, :scope > .van-popup')].map(levelOf)
  const freeZIndex = Math.max(level, ...open.map((used) => used + 1))
  page.popups.push(popup)
  setGlobalZIndex(freeZIndex)
  return freeZIndex
}

export function unregisterPopup(page: Page, popup: OpenPopup): void {
  const index = page.popups.indexOf(popup)
  if (index >= 0) page.popups.splice(index, 1)
  if (!page.popups.length) setGlobalZIndex(vantLevel)
}

/** Registers a popup with its page while `isOpen` returns `true`. */
export function trackPopup(page: Page, popup: OpenPopup, isOpen: () => boolean, opened?: (level: number) => void): void {
  const updatePage = (open: boolean) => {
    if (!open) return unregisterPopup(page, popup)
    const level = registerPopup(page, popup, vantLevel)
    opened?.(level)
  }
  watch(isOpen, updatePage, { immediate: true })
  onBeforeUnmount(() => unregisterPopup(page, popup))
}
