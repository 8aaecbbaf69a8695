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

const kinds = ['sheet', 'vant', 'modal', 'dialog'] as const
type Kind = (typeof kinds)[number]

const settled = () => new Promise((done) => setTimeout(done, 20))

/** A page with a control whose answer opens popups, and others beside it. */
function open() {
  const shows = reactive({ sheet: false, vant: false, modal: false, dialog: false })
  const bind = (kind: Kind) => ({
    'onUpdate:show': (it: boolean) => (shows[kind] = it),
    'onUpdate:value': (it: boolean) => (shows[kind] = it),
  })
  const { page } = mount(
    defineComponent(() => () => [
      h('button', { id: 'opens' }),
      h('label', { for: 'beside' }),
      h('input', { id: 'beside' }),
      h('p', { id: 'ground' }),
      h('div', { role: 'status', id: 'veil', tabindex: 0 }),
      h(DPopup, { value: shows.sheet, ...bind('sheet') }),
      h(Popup, { show: shows.vant, ...bind('vant') }),
      h(DModal, { value: shows.modal, ...bind('modal') }),
      h(Dialog, { show: shows.dialog, ...bind('dialog') }),
    ]),
  )
  let answer = () => {}
  const held = new Promise<void>((done) => (answer = done))
  const asked = () => interactions.track(held)
  const openAll = () => kinds.forEach((kind) => (shows[kind] = true))
  const arrive = async () => {
    answer()
    await settled()
    return kinds.filter((kind) => shows[kind])
  }
  return { page, asked, openAll, arrive }
}

const tap = (id: string) => void document.getElementById(id)!.dispatchEvent(new MouseEvent('click', { bubbles: true }))
const type = () => void document.getElementById('beside')!.dispatchEvent(new InputEvent('beforeinput', { bubbles: true }))
const questions = ['modal', 'dialog']

test.each([
  ['waits', () => {}, kinds],
  ['taps the same control again', () => tap('opens'), kinds],
  ['taps where nothing is', () => tap('ground'), kinds],
  ['taps the waiting veil', () => tap('veil'), kinds],
  ['taps another control', () => tap('beside'), questions],
  ['types', type, questions],
  ['presses the back key', () => interactions.noteOtherAction(), questions],
])('a sheet opens late only to whoever has turned to nothing else, a question always: he %s', async (_, meanwhile, expected) => {
  const { asked, openAll, arrive } = open()
  tap('opens')
  void asked().then(openAll)
  meanwhile()
  expect(await arrive()).toEqual(expected)
})

test.each([
  ['what he has sent opens all that belongs to it, whatever he touches', false, kinds],
  ['what has only asked the server does not', true, questions],
])('%s', async (_, readOnly, expected) => {
  const { page, asked, openAll, arrive } = open()
  tap('opens')
  void submitOnce(page, asked, { readOnly, stored: openAll })
  await settled()
  tap('beside')
  expect(await arrive()).toEqual(expected)
})
