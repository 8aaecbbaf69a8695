/*
 * Gives component tests the surroundings that a component has in the app: a store, the helpers and
 * a page at the top of the stack. The page and the mounted instance are returned, and everything
 * is removed when the test ends.
 */
import { createPinia } from 'pinia'
import { onTestFinished } from 'vitest'
import { createApp, h, markRaw, type Component } from 'vue'
import { PagePort } from '../src/shell/events'
import { installPages, pageKey } from '../src/shell/install'
import { Page } from '../src/shell/page'
import { pages } from '../src/shell/pages'
import { installStore } from '../src/store'
import { installHelpers } from '../src/utils/helpers'
import { installSizes } from '../src/utils/rpx'

/** Mounts a component on a page of its own, without a browser. Popups are in `page.layer`. */
export function mount(component: Component, props: Record<string, unknown> = {}) {
  // `markRaw` keeps Vue from wrapping the page in a reactive proxy, so comparisons by identity
  // still work.
  const page = markRaw(
    new Page(
      'test',
      {},
      { path: '/test', meta: {}, window: {}, load: async () => ({ default: component }) },
      component,
      PagePort.pair()[0],
      pages,
    ),
  )
  const app = createApp({ render: () => h(component, { ...props, ref: 'it' }) }).use(createPinia())
  installHelpers(app)
  installStore(app)
  installSizes(app)
  installPages(app)
  app.provide(pageKey, page)
  pages.stack.push(page)
  const container = document.createElement('div')
  document.body.append(container)
  container.append(page.layer)
  const root = app.mount(container.appendChild(document.createElement('div')))
  onTestFinished(() => {
    // The stack is shared by all tests of a file, so a page left in it would affect the next one.
    pages.stack.splice(0)
    app.unmount()
    container.remove()
  })
  return { page, vm: root.$refs.it as any }
}
