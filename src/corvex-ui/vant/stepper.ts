import { Stepper } from 'vant/es/stepper'
import { dress } from './dress'
import './stepper.css'

const names = { minus: '减少', plus: '增加', input: '数量' }

dress(Stepper, (element) => {
  for (const [part, name] of Object.entries(names)) element.querySelector(`.van-stepper__${part}`)?.setAttribute('aria-label', name)
})
