import { App } from '@capacitor/app'
import { watch } from 'vue'
import { pages } from './pages'
import { followSideSwipe } from './side-swipe'
import { saveTabState } from './storage'
import { isNative, onAppState } from './system'

/** So many quick presses of the back key are heard before the first of them has been undone. */
const spareEntries = 3

const entryOf = (state: unknown): number => (state as { entry?: number } | null)?.entry ?? 0

/**
 * The browser's own "back" is the device's back key: it leaves an entry of ours, which tells the page, and we return to it.
 * Browsers skip entries that were made without a tap. Web pages in frames may have put theirs on top since the last one.
 */
export function followBackKey(): void {
  // The app on a phone is told of its key, also before the first tap.
  if (isNative) {
    followSideSwipe()
    return void App.addListener('backButton', () => pages.back('key'))
  }
  let address = location.href
  let newestEntry = entryOf(history.state)
  let currentEntry = newestEntry
  let length = 0
  const makeEntries = () => {
    if (history.length === length || navigator.userActivation?.isActive === false) return
    for (let i = 0; i < spareEntries; i++) history.pushState({ entry: ++newestEntry }, '')
    currentEntry = newestEntry
    length = history.length
    saveTabState()
  }
  // Until the newest entry is reached again, another one would take it.
  const note = () => currentEntry === newestEntry && saveTabState()
  watch(() => pages.stack[0], note, { flush: 'post' })
  onAppState(note)
  addEventListener('click', makeEntries, true)
  addEventListener('keydown', makeEntries, true)
  addEventListener('popstate', ({ state, hasUAVisualTransition }) => {
    // Somebody has changed the address of the open app.
    if (location.href !== address) return void (address = location.href)
    const entry = entryOf(state)
    const isBack = entry < currentEntry
    currentEntry = entry
    if (entry < newestEntry) history.go(newestEntry - entry)
    else saveTabState()
    // Who swipes from the edge has seen the page slide away.
    if (isBack) pages.back('key', 1, !hasUAVisualTransition)
  })
}
