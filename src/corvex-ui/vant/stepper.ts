import { Stepper } from 'vant/es/stepper'
import { afterRender } from './after-render'
import './stepper.css'

const names = { minus: '减少', plus: '增加', input: '数量' }

afterRender(Stepper, (element) => {
  for (const [part, name] of Object.entries(names)) element.querySelector(`.van-stepper__${part}`)?.setAttribute('aria-label', name)
})
