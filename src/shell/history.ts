import { App } from '@capacitor/app'
import { watch } from 'vue'
import { pages } from './pages'
import { followSideSwipe } from './side-swipe'
import { saveTabState } from './storage'
import { isNative, onAppState } from './system'

/** This many quick presses of the back key are noticed before the first has been undone. */
const spareEntries = 3

const entryOf = (state: unknown): number => (state as { entry?: number } | null)?.entry ?? 0

/**
 * In a browser, the back key only leaves a history entry that the app has added: the app then goes back itself, and returns to the newest
 * entry. Entries are added at a tap, because browsers skip others. Web pages in frames may have added theirs on top since the last tap.
 */
export function followBackKey(): void {
  // On a phone, the system reports the back key, even before the first tap.
  if (isNative) {
    followSideSwipe()
    return void App.addListener('backButton', () => pages.back('key'))
  }
  let address = location.href
  let newestEntry = entryOf(history.state)
  let currentEntry = newestEntry
  let length = 0
  const addEntries = () => {
    if (history.length === length || navigator.userActivation?.isActive === false) return
    for (let i = 0; i < spareEntries; i++) history.pushState({ entry: ++newestEntry }, '')
    currentEntry = newestEntry
    length = history.length
    saveTabState()
  }
  // Until the newest entry is reached again, the state would be saved in another one.
  const saveAtNewestEntry = () => currentEntry === newestEntry && saveTabState()
  watch(() => pages.stack[0], saveAtNewestEntry, { flush: 'post' })
  onAppState(saveAtNewestEntry)
  addEventListener('click', addEntries, true)
  addEventListener('keydown', addEntries, true)
  addEventListener('popstate', ({ state, hasUAVisualTransition }) => {
    // The user has changed the address of the open app.
    if (location.href !== address) return void (address = location.href)
    const entry = entryOf(state)
    const isBack = entry < currentEntry
    currentEntry = entry
    if (entry < newestEntry) history.go(newestEntry - entry)
    else saveTabState()
    // After a swipe from the edge, the browser has already animated the page.
    if (isBack) pages.back('key', 1, !hasUAVisualTransition)
  })
}
