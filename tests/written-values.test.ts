// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import BForm from '../src/components/kolt-form/b-form/b-form.vue'
import { ChosenQuotes } from '../src/components/kolt-form/b-form/chosen-quotes'
import { phoneRules } from '../src/components/kolt-form/textRules'
import { mount } from './mount'
import { openForm } from './record-form'

test('a calculated value with an unchanged text is stored, but triggers no quote', () => {
  const customer = {
    un: 'customer',
    quoteInfo: { type: 'Auto' },
    formElements: { un: 'customer', sv: '{"id":1,"name":"恒泰"}', rv: '恒泰' },
  }
  const form = openForm([customer])
  // The same record with its keys in another order: the stored value changes, the text doesn't, so
  // no task opens. The next call changes the text and opens one.
  form.updateVal('customer', '{"name":"恒泰","id":1}', '恒泰', 'computed')
  expect([form.listMap.customer!.formElements.sv, form.tasks.openTasks]).toEqual(['{"name":"恒泰","id":1}', []])
  form.updateVal('customer', '{"name":"东海","id":2}', '东海', 'computed')
  expect(form.tasks.openTasks).toHaveLength(1)
})

test.each([
  ['gets a late response', true],
  ['is retried', false],
])('an earlier search that %s does not overwrite a customer entered after the form was rebuilt', async (_, isAnswered) => {
  const formElements = [{ uniqueName: 'customer', elementName: 'inputbox', showName: '客户' }]
  const { vm } = mount(BForm, { formDefinition: { uniqueName: '', formElements }, extParam: { isEdit: 'Update' } })
  vm.quoteData = [{ id: 'q', config: JSON.stringify({ bindElement: 'customer', logicModel: 'Auto', fuzzyQuery: true }) }]
  // Holds one function per search, so that the test decides when and how each is answered.
  const responders: ((isFound: boolean) => void)[] = []
  const commongQuoteGET = () =>
    new Promise((resolve, reject) =>
      responders.push((isFound) => (isFound ? resolve({ items: ['恒泰模具'] }) : reject(new Error('offline')))),
    )
  vm.$d.api = { form: { quote: { commongQuoteGET, commonQuote: async () => ({}) } } }
  const type = (text: string) => vm.form.input({ un: 'customer', sv: text, rv: text }, 'customer')
  await vm.build()
  type('恒泰')
  // Leaving the field starts the search for 恒泰, which is still open when the form is rebuilt, or
  // has failed just before.
  vm.form.followUps.fieldLeft(vm.form.listMap.customer)
  if (!isAnswered) responders[0]!(false)
  await vm.build()
  type('东海')
  vm.form.tasks.retry()
  // Answers retried searches too. A promise that was already rejected ignores this second answer.
  for (const respond of responders) respond(true)
  // Lets the callbacks of the answered promises run; without it, the check could pass before a
  // late answer is applied.
  await new Promise((done) => setTimeout(done))
  expect(vm.form.listMap.customer.formElements.sv).toBe('东海')
})

// The displayed text is masked in every case. What counts is whether asterisks would be stored as
// a new number: a complete stored value passes, and so does an unedited draft, but a copy or an
// edited field with asterisks is refused.
test.each([
  ['accepted in a copied record that stores the complete number', { isEdit: 'New', isCopy: true }, '13800000001', false, ''],
  [
    'refused in a copied record that would store the asterisks',
    { isEdit: 'New', isCopy: true },
    '138****0001',
    false,
    '请输入正确的手机号码',
  ],
  ['accepted in a draft that is opened again', { isEdit: 'New', bpmDraft: true }, '138****0001', false, ''],
  ['accepted in a copied row', { isEdit: 'Update' }, '13800000001', true, ''],
  ['refused in a field that the user has edited', { isEdit: 'Update' }, '138****0001', true, '请输入正确的手机号码'],
])('a masked phone number is %s', (_, extParam, sv, changed, failure) => {
  const item = {
    un: 'phone',
    changed,
    elementConfig: { value_range: '手机号码' },
    funcInfo: { notNull: false },
    formElements: { un: 'phone', sv, rv: '138****0001' },
  }
  const form = openForm([item], { extParam })
  form.pushRules('phone', phoneRules(item as never))
  // An empty string means that the field is valid.
  expect(form.checkField('phone', '', true)).toBe(failure)
})

test.each([
  ['the position of a place that was found', { lat: 31.3, lng: '120.63' }],
  ['no position for a place that was not found', { lat: 0, lng: 0 }],
])('a quote request contains %s', async (_, place) => {
  const isFound = place.lat > 0
  // The latitude is a number and the longitude a string; both are expected unchanged.
  const form = openForm([
    { un: 'place', elementName: 'map_pickup', quoteInfo: { type: 'Manual', styleType: 1 }, formElements: { un: 'place', sv: place } },
  ])
  const target = await form.quotes.target(form.list[0]!)
  // Zero for both marks a place that wasn't found. It must be left out, or the request would name
  // a real point in the Gulf of Guinea.
  expect([target!.lat, target!.lng]).toEqual(isFound ? [place.lat, place.lng] : [undefined, undefined])
})

test('selected records that are still queued are discarded if the form is rebuilt or restored meanwhile', async () => {
  const form = { inputLog: {}, extParam: {}, quoteTask: () => ({}), requestContextFor: vi.fn(), tasks: {} as object }
  form.tasks = {
    async runAlone(request: () => Promise<void>) {
      // A new `inputLog` stands for a rebuilt or restored form. It is replaced before the queued
      // request runs, so the request has to notice the change.
      form.inputLog = {}
      await request()
    },
  }
  const errorMessage = await new ChosenQuotes(form as any).applyChosen({ un: 'goods' } as any, 'q', [])
  // Discarding is no failure: there is no message, and not even the context of a request is
  // prepared.
  expect([errorMessage, form.requestContextFor.mock.calls.length]).toEqual(['', 0])
})
