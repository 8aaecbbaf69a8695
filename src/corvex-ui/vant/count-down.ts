import { CountDown } from 'vant/es/count-down'
import { dress } from './dress'

dress(CountDown, (element) => {
  if (!element.ariaLabel) element.ariaLabel = '剩余时间'
})
