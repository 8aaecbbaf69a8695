import { Rate } from 'vant/es/rate'
import { dress } from './dress'
import './rate.css'

const score = (event: KeyboardEvent) => {
  if (![' ', 'Enter'].includes(event.key)) return
  event.preventDefault()
  // Where halves can be given, the place of the tap counts.
  const { right, top, height } = (event.target as HTMLElement).getBoundingClientRect()
  event.target!.dispatchEvent(new MouseEvent('click', { bubbles: true, clientX: right - 1, clientY: top + height / 2 }))
}

/** Each star is told by its number, and the keyboard gives it. */
dress(Rate, (element) => {
  element.onkeydown = score
  element.querySelectorAll('[role=radio]').forEach((star, i) => star.setAttribute('aria-label', `${i + 1} 星`))
})
