import { Tabs } from 'vant/es/tabs'
import { tap } from '../tappable'
import { dress } from './dress'

/** Keys reach every tab, not only the chosen one. */
dress(Tabs, (element) => {
  for (const tab of element.querySelectorAll<HTMLElement>('[role=tab]:not([aria-disabled])')) {
    tab.tabIndex = 0
    tab.onkeydown = tap
  }
})
