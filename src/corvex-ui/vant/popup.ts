import { Popup } from 'vant/es/popup'
import { callInterceptor } from 'vant/es/utils'
import { getCurrentInstance, inject, nextTick, ref, watch, watchPostEffect, type Ref, type SetupContext } from 'vue'
import { pageKey } from '@/shell/install'
import type { OpenPopup, Page } from '@/shell/page'
import { interactions } from '@/shell/interactions'
import { trackPopup } from '../open-popup'

/*
 * Every Vant component that opens something renders a `van-popup`. This file makes it a popup of its page: it is in the page's layer, the
 * back key closes it, and what is below can't be reached. Unless it is a dialog, it doesn't open if the user has gone on to something else.
 */

interface Props {
  show: boolean
  overlay: boolean
  teleport?: unknown
  beforeClose?: (...args: unknown[]) => boolean | Promise<boolean>
}
type Setup = (props: Props, context: Pick<SetupContext, 'attrs' | 'slots' | 'emit' | 'expose'>) => unknown

const popup = Popup as unknown as { setup: Setup; props: Record<string, unknown> }
const originalSetup = popup.setup

const getOwnerName = () => getCurrentInstance()?.parent?.type.name ?? ''
/** False for components that only show a message, or are a page's whole content. */
const isPopup = () => !['van-toast', 'van-notify', 'van-image-preview'].includes(getOwnerName())
const findPage = (): Page | undefined => (isPopup() ? inject(pageKey, undefined) : undefined)

popup.props = {
  ...popup.props,
  // A drop-down opens below its own bar.
  teleport: { type: [String, Object], default: () => (getOwnerName() === 'van-dropdown-item' ? undefined : findPage()?.layer) },
}

/** Vant's dialogs and close icons have no labels. */
function labelPopup(panel: HTMLElement): void {
  panel.ariaLabel ??= panel.querySelector('h2, [class*=__title], [class*=__header]')?.textContent?.trim() || '弹窗'
  for (const closer of panel.parentElement!.querySelectorAll(':scope > .van-overlay, [class*=__close-icon], [class$=__close]')) {
    closer.ariaLabel ??= '关闭'
  }
}

popup.setup = (props, context) => {
  const { proxy } = getCurrentInstance()!
  const panel = () => (proxy as unknown as { popupRef: Ref<HTMLElement | undefined> }).popupRef.value
  watchPostEffect(() => props.show && panel() && labelPopup(panel()!))
  const page = findPage()
  if (!page) return originalSetup(props, context)
  const { attrs, slots, expose } = context
  const openIfStale = getOwnerName() === 'van-dialog'
  const isStale = ref(false)
  const isShown = () => props.show && !isStale.value

  let hasEmittedClose = false
  const emit = (event: string, ...rest: unknown[]) => {
    if (event !== 'close' || !hasEmittedClose) context.emit(event, ...rest)
  }
  async function close() {
    emit('update:show', false)
    await nextTick()
    if (!props.show) return
    // For owners that listen only to `close`.
    emit('close')
    hasEmittedClose = true
    await nextTick()
    hasEmittedClose = false
  }
  const pagePopup: OpenPopup = {
    get isModeless() {
      return !props.overlay || props.teleport !== page.layer
    },
    back() {
      callInterceptor(props.beforeClose, { done: () => void close() })
      return true
    },
  }
  watch(
    () => props.show,
    (open) => {
      isStale.value = open && !openIfStale && interactions.isStale()
      if (isStale.value) void nextTick(close)
    },
    { immediate: true, flush: 'sync' },
  )
  trackPopup(page, pagePopup, isShown)

  // Vant's own back key handling would close all open popups at once.
  const ownProps = { closeOnPopstate: { value: false }, show: { get: isShown } }
  const render = originalSetup(Object.create(props, ownProps) as Props, { attrs, slots, expose, emit })

  watchPostEffect(() => {
    const element = panel()
    const blockingIndex = page.blockedBy ? page.popups.indexOf(page.blockedBy) : -1
    if (element && isShown()) element.inert = blockingIndex > page.popups.indexOf(pagePopup)
  })
  let opener: HTMLElement | undefined
  watch(
    () => isShown() && !pagePopup.isModeless,
    async (open) => {
      if (open) opener = document.activeElement as HTMLElement
      await nextTick()
      const next = open ? panel() : opener
      if (!next?.contains(document.activeElement)) next?.focus({ preventScroll: true })
    },
  )
  return render
}
