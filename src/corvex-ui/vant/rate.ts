import { Rate } from 'vant/es/rate'
import { dress } from './dress'
import './rate.css'

const score = (event: KeyboardEvent) => {
  if (![' ', 'Enter'].includes(event.key)) return
  event.preventDefault()
  ;(event.target as HTMLElement).click()
}

/** Each star is told by its number, and the keyboard gives it. */
dress(Rate, (element) => {
  element.onkeydown = score
  element.querySelectorAll('[role=radio]').forEach((star, i) => star.setAttribute('aria-label', `${i + 1} 星`))
})
