import { Tabs } from 'vant/es/tabs'
import { tap } from '../tappable'
import { afterRender } from './after-render'

/** The keyboard reaches every tab, not only the selected one. */
afterRender(Tabs, (element) => {
  for (const tab of element.querySelectorAll<HTMLElement>('[role=tab]:not([aria-disabled])')) {
    tab.tabIndex = 0
    tab.onkeydown = tap
  }
})
