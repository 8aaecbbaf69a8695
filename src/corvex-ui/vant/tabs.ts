import { Tabs } from 'vant/es/tabs'
import { tap } from '../tappable'
import { afterRender } from './after-render'

/** Keys reach every tab, not only the chosen one. */
afterRender(Tabs, (element) => {
  for (const tab of element.querySelectorAll<HTMLElement>('[role=tab]:not([aria-disabled])')) {
    tab.tabIndex = 0
    tab.onkeydown = tap
  }
})
