import { Rate } from 'vant/es/rate'
import { afterRender } from './after-render'
import './rate.css'

const handleKey = (event: KeyboardEvent) => {
  if (![' ', 'Enter'].includes(event.key)) return
  event.preventDefault()
  // With half stars, the position counts: the right edge is the whole star.
  const { right, top, height } = (event.target as HTMLElement).getBoundingClientRect()
  event.target!.dispatchEvent(new MouseEvent('click', { bubbles: true, clientX: right - 1, clientY: top + height / 2 }))
}

/** Labels each star with its number, and makes it usable by keyboard unless it is read-only. */
afterRender(Rate, (element) => {
  element.onkeydown = handleKey
  element.tabIndex = -1
  const isReadOnly = element.matches('.van-rate--readonly')
  element.querySelectorAll<HTMLElement>('[role=radio]').forEach((star, i) => {
    star.ariaLabel = `${i + 1} 星`
    star.tabIndex = isReadOnly ? -1 : 0
  })
})
