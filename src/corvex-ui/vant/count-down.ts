import { CountDown } from 'vant/es/count-down'
import { afterRender } from './after-render'

afterRender(CountDown, (element) => {
  if (!element.ariaLabel) element.ariaLabel = '剩余时间'
})
