import { NumberKeyboard } from 'vant/es/number-keyboard'
import { inject, nextTick, type SetupContext } from 'vue'
import { pageKey } from '@/shell/install'
import { trackPopup } from '../open-popup'

type Setup = (props: { show: boolean }, context: SetupContext) => unknown

const keyboard = NumberKeyboard as unknown as { setup: Setup; props: Record<string, unknown> }
const originalSetup = keyboard.setup

keyboard.props = { ...keyboard.props, teleport: { type: [String, Object], default: () => inject(pageKey, undefined)?.layer } }

/** The back key closes the keyboard; the page stays usable beside it. */
keyboard.setup = (props, context) => {
  const page = inject(pageKey, undefined)
  if (page) {
    const back = () => {
      context.emit('blur')
      void nextTick(() => props.show && context.emit('close'))
      return true
    }
    const setZIndex = (level: number) => page.layer.style.setProperty('--van-number-keyboard-z-index', `${level}`)
    trackPopup(page, { isModeless: true, back }, () => props.show, setZIndex)
  }
  return originalSetup(props, context)
}
