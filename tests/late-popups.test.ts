// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { defineComponent, h, reactive } from 'vue'
import { Dialog } from 'vant/es/dialog'
import { Popup } from 'vant/es/popup'
import '../src/corvex-ui/vant/popup'
import DModal from '../src/corvex-ui/components/d-modal/d-modal.vue'
import DPopup from '../src/corvex-ui/components/d-popup/d-popup.vue'
import { submitOnce } from '../src/submit/submit-once'
import { interactions } from '../src/shell/interactions'
import { mount } from './mount'

/**
 * The order matters: deliverResponse filters this list, so its result has the same order as the
 * expected arrays.
 */
const kinds = ['sheet', 'vant', 'modal', 'dialog'] as const
type Kind = (typeof kinds)[number]

/**
 * A timer of 20 ms runs after the pending promise callbacks and Vue's updates, so a popup that is
 * refused has had time to report it.
 */
const waitForPopups = () => new Promise((done) => setTimeout(done, 20))

/** A page with a button whose response opens popups, and other controls. */
function openPage() {
  const isShown = reactive({ sheet: false, vant: false, modal: false, dialog: false })
  // Some of the components take value and others take show, so both update events are bound. A
  // refused popup sets its flag back to false through one of them, and the tests read just these
  // flags.
  const bind = (kind: Kind) => ({
    'onUpdate:show': (it: boolean) => (isShown[kind] = it),
    'onUpdate:value': (it: boolean) => (isShown[kind] = it),
  })
  // The controls differ in what a tap on them should mean: the input is another control, the
  // paragraph is empty ground, and the status element counts as a loading overlay although its
  // tabindex makes it focusable.
  const { page } = mount(
    defineComponent(() => () => [
      h('button', { id: 'opens' }),
      h('label', { for: 'beside' }),
      h('input', { id: 'beside' }),
      h('p', { id: 'ground' }),
      h('div', { role: 'status', id: 'overlay', tabindex: 0 }),
      h(DPopup, { value: isShown.sheet, ...bind('sheet') }),
      h(Popup, { show: isShown.vant, ...bind('vant') }),
      h(DModal, { value: isShown.modal, ...bind('modal') }),
      h(Dialog, { show: isShown.dialog, ...bind('dialog') }),
    ]),
  )
  // The promise executor runs at once, so the empty function is replaced before deliverResponse
  // can be called.
  let resolveResponse = () => {}
  const response = new Promise<void>((done) => (resolveResponse = done))
  const sendRequest = () => interactions.track(response)
  const openAll = () => kinds.forEach((kind) => (isShown[kind] = true))
  const deliverResponse = async () => {
    resolveResponse()
    await waitForPopups()
    // openAll sets all four flags to true, so a flag that is false here belongs to a popup that
    // was closed again.
    return kinds.filter((kind) => isShown[kind])
  }
  return { page, sendRequest, openAll, deliverResponse }
}

const tap = (id: string) => void document.getElementById(id)!.dispatchEvent(new MouseEvent('click', { bubbles: true }))
/**
 * Typing is simulated by a bubbling beforeinput event without a preceding tap, so the input alone
 * must count as an action on another control.
 */
const type = () => void document.getElementById('beside')!.dispatchEvent(new InputEvent('beforeinput', { bubbles: true }))
const confirmations = ['modal', 'dialog']

test.each([
  ['if the user waits, a late response opens sheets and confirmations', () => {}, kinds],
  ['if the user taps the same control again, a late response opens sheets and confirmations', () => tap('opens'), kinds],
  ['if the user taps an empty area, a late response opens sheets and confirmations', () => tap('ground'), kinds],
  ['if the user taps the loading overlay, a late response opens sheets and confirmations', () => tap('overlay'), kinds],
  ['if the user taps another control, a late response opens only confirmations', () => tap('beside'), confirmations],
  ['if the user types, a late response opens only confirmations', type, confirmations],
  ['if the user presses the back key, a late response opens only confirmations', () => interactions.noteOtherAction(), confirmations],
])('%s', async (_, interact, expected) => {
  const { sendRequest, openAll, deliverResponse } = openPage()
  // The tap comes before the request, as for a real button, and the interaction under test comes
  // while the response is pending. A different order would test another case.
  tap('opens')
  void sendRequest().then(openAll)
  interact()
  expect(await deliverResponse()).toEqual(expected)
})

test.each([
  ['the response to a submit opens all popups, even after a tap on another control', false, kinds],
  ['the response to a read-only request opens only confirmations after a tap on another control', true, confirmations],
])('%s', async (_, readOnly, expected) => {
  const { page, sendRequest, openAll, deliverResponse } = openPage()
  tap('opens')
  void submitOnce(page, sendRequest, { readOnly, stored: openAll })
  // This gives submitOnce time to start its request, so the tap on the other control falls while
  // the submit is under way. For a submit that tap changes nothing, but with readOnly the sheet
  // and the vant popup are closed again.
  await waitForPopups()
  tap('beside')
  expect(await deliverResponse()).toEqual(expected)
})
