import { watch } from 'vue'
import { bus } from '@/shell/events'
import { pages } from '@/shell/pages'
import { onAppState } from '@/shell/system'

/**
 * Runs when input may have changed: after a short pause, or after some seconds without one, and once more for later effects. Runs at once
 * when a submit starts or ends, and when the app goes to the background, where it may be killed.
 */
export function onInput(save: (isUrgent?: boolean) => Promise<void>): void {
  let timer: ReturnType<typeof setTimeout> | undefined
  let deadline = Infinity
  let saveDuration = 0
  const run = (isUrgent = false) => {
    clearTimeout(timer)
    deadline = Infinity
    const start = performance.now()
    save(isUrgent).catch(console.error)
    saveDuration = performance.now() - start
  }
  const scheduleSave = () => {
    const now = performance.now()
    // The longer it takes, the less often it runs.
    deadline = Math.min(deadline, now + Math.max(5000, 200 * saveDuration))
    clearTimeout(timer)
    timer = setTimeout(
      async () => {
        await pages.stack.at(-1)?.untilIdle()
        run()
        timer = setTimeout(run, 5000)
      },
      Math.min(1000, deadline - now),
    )
  }
  for (const event of ['input', 'click', 'pointerup']) addEventListener(event, scheduleSave, { capture: true, passive: true })
  bus.on('scanContent', scheduleSave)
  watch(() => [...pages.stack, pages.mounted.some(({ uploads }) => [...uploads].some((state) => state()))], scheduleSave)
  watch(
    () => pages.mounted.map(({ state }) => state.submitting).join(),
    // The page marks its input as saved right after the response. When a submit starts, its last requests may still change the input.
    () =>
      setTimeout(() => {
        run()
        scheduleSave()
      }),
  )
  onAppState((isActive) => !isActive && run(true))
}
