// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { buildForm } from '../src/components/kolt-form/build'
import { noteFilled } from '../src/components/kolt-form/filled-fields'
import { evaluateFormula, linkedValues, linkNumbers, toDecimals } from '../src/components/kolt-form/formula'
import { RowForm } from '../src/components/kolt-form/b-subform-row/row-form'
import { FormStates } from '../src/components/kolt-form/b-form/form-states'
import { collectForm, collectSubform } from '../src/components/kolt-form/collected-values'
import { functionInfo, readRights, setFieldWidths } from '../src/components/kolt-form/rights'
import type { RequestContext } from '../src/components/kolt-form/form-types'
import type { ExtParam, FormDefinition, FormElementRecord, FunctionRecord } from '../src/components/kolt-form/types'
import { openForm } from './record-form'

// Runs after failed tests too; fake timers left behind would stop later tests that wait for real
// time.
afterEach(() => void vi.useRealTimers())

const extParam: ExtParam = { isEdit: 'Update', bizId: 'b', functionId: 'f' }
/**
 * The server delivers `config` as JSON text, so it is passed in that form. With 0 the config
 * decides what is visible and editable; with 1 the function is a system function and an empty
 * config doesn't restrict it.
 */
const rightsOf = (config: object, defaultFunc: FunctionRecord['defaultFunc'] = 0) =>
  readRights({ defaultFunc, config: JSON.stringify(config) }, extParam)
/**
 * Builds a field as a form design describes it, with its config as JSON text. `buildForm` turns it
 * into a record whose key is `un`.
 */
const field = (un: string, elementName = 'inputbox', config: object = {}) => ({
  uniqueName: un,
  elementName,
  showName: un,
  elementConfigJson: JSON.stringify(config),
})

test('the icon of a field comes from a stored file, and an address in the form design is ignored', () => {
  const definition = {
    uniqueName: '',
    showName: '',
    formElements: [field('a', 'inputbox', { iconUrl: '/kolt_rest/invalid' }), field('b', 'inputbox', { icon: '7' })],
  }
  // The file id '7' passes through `fileUrl` and becomes /space/7. The `iconUrl` in the design of
  // the other field is dropped, so its result is undefined.
  const { list } = buildForm({ definition, rights: rightsOf({}, 1), extParam, fileUrl: (id) => `/space/${id}` })
  expect(list.map(({ elementConfig }) => elementConfig.iconUrl)).toEqual([undefined, '/space/7'])
})

test('rights are matched by complete field keys, and a sub-form is visible if one of its fields is visible', () => {
  const rights = rightsOf({ displayable: 'a,b,subform1.x', editable: 'b', required: 'b', subConfig: { subform1: { subAbility: ['NEW'] } } })
  const info = (un: string, elementName = 'inputbox') => functionInfo({ un, elementName }, rights, false)
  expect([info('a').canShow, info('ab').canShow, info('b').canEdit, info('a').canEdit]).toEqual([true, false, true, false])
  // `subform1` isn't listed itself; `subform1.x` makes it visible. `subAbility` grants only what
  // it names, here adding rows but not deleting them.
  expect(info('subform1', 'subform')).toMatchObject({ canShow: true, canNEW: true, canDELETE: false })
  // A search for part of the text would find `subform` within `subform1.x`, so only a comparison
  // of complete keys gives false.
  expect(info('subform', 'subform').canShow).toBe(false)
  // Field `b` is editable according to the rights, but a field filled by a manual quote can't be
  // typed into. It offers the quote instead, unless the third argument is true.
  const quoted = { un: 'b', elementName: 'inputbox', quoteInfo: { type: 'Manual' as const, icon: '' } }
  expect(functionInfo(quoted, rights, false)).toMatchObject({ canEdit: false, canShowQuote: true })
  expect(functionInfo(quoted, rights, true)).toMatchObject({ canEdit: false, canShowQuote: false })
  expect(functionInfo({ un: 'z', elementName: 'inputbox' }, rightsOf({}, '1'), false)).toMatchObject({ canShow: true, canEdit: true })
})

test('in a flow, a function without `defaultFunc` counts as a system function', () => {
  // The cast is needed because the type doesn't allow null, which here represents a missing
  // `defaultFunc`.
  const rights = readRights({ defaultFunc: null as never, config: '{}' }, { ...extParam, from: 'flow' })
  expect(rights.system).toBe(true)
})

// Fields join a row while their widths add up to at most 100, and then share it equally. In the
// first case 50 + 30 = 80 fit and get 50% each; 40 more would make 120, so a new row begins. The
// next field needs all 100, which leaves the 40 alone with 100%. Four fields of 25 would fit into
// one row, but with the unit 元 they are set in pairs.
test.each([
  [
    [50, 30, 40, 100, 60],
    ['50%', '50%', '100%', '100%', '100%'],
  ],
  [
    [40, 60],
    ['50%', '50%'],
  ],
  [
    [60, 60],
    ['100%', '100%'],
  ],
  // Three in a row would leave no room for a number with its unit 元.
  [[25, 25, 25, 25], ['50%', '50%', '50%', '50%'], '元'],
])('fields with the configured widths %j get the widths %j', (widths, shares, number_units = '无') => {
  const item = (un: string) => ({ un, elementName: 'number', elementConfig: { number_units }, funcInfo: { canShow: true } })
  const items = widths.map((_, i) => item(`f${i}`) as unknown as FormElementRecord)
  // Widths are given as text under the field keys f0, f1 and so on, and the result is written into
  // the `funcInfo` of the items.
  setFieldWidths(Object.fromEntries(widths.map((width, i) => [`f${i}`, String(width)])), items)
  expect(items.map(({ funcInfo }) => funcInfo.widthRate)).toEqual(shares)
})

// With a price of 3.5 and a count of 2, the second formula is -3.5 + 2.5 = -1. An empty value
// counts as 0 when it is added to or subtracted from a number, so 3.5 * (1 + 0 / 100) gives 3.5.
// The result is undefined if both terms are empty, if the price is multiplied by an empty value,
// if the divisor is empty, if a name is unknown or if the text isn't arithmetic.
test.each([
  ['$主表.价格$*$主表.数量$', 7],
  ['-$主表.价格$ + 10 / 4', -1],
  ['($主表.价格$ - 0.5) * 2', 6],
  ['$主表.没有$ + 1', undefined],
  ['1 / $主表.空$', undefined],
  ['$主表.价格$ + 1 / $主表.空$', undefined],
  ['$主表.价格$ * $主表.空$', undefined],
  ['$主表.空$ - $主表.空$', undefined],
  ['$主表.价格$ + $主表.空$', 3.5],
  ['$主表.空$ - $主表.价格$', -3.5],
  ['$主表.价格$ * (1 + $主表.空$ / 100)', 3.5],
  ['alert(1)', undefined],
])('evaluateFormula evaluates %s to %s', (formula, result) => {
  // The names have no dollar signs here; in a formula these only mark where a name begins and
  // ends.
  const values = [
    { name: '主表.价格', value: '3.5' },
    { name: '主表.数量', value: 2 },
    { name: '主表.空', value: null },
  ]
  expect(evaluateFormula(formula, values)).toBe(result)
})

test("in a row, a formula for a form field doesn't fill a row field with the same key", () => {
  const number = (un: string, rv: number, parentWidgetId?: string) =>
    ({ un, parentWidgetId, calculateName: un, elementConfig: {}, formElements: { un, sv: rv, rv } }) as unknown as FormElementRecord
  const formula = JSON.stringify({ text: '$count$ * 2' })
  const count = number('count', 3, 'subform1')
  const computeResults = (main_variable: string) => {
    // The link starts at the count of the row and leads to `main_variable`, which is either the
    // total of the row or that of the form.
    count.calculate = [{ main_variable, minor_variable: 'subform1.count', main_formula: formula, minor_formula: formula }]
    // Both totals have the key `total` and differ only in `parentWidgetId`, so a search by key
    // alone could pick the wrong one.
    const fields = [number('total', 0), number('total', 0, 'subform1'), count]
    return [...linkedValues(count, fields)].map(({ text }) => text)
  }
  // The row's total gets 3 * 2 = 6. For the form's total the list is empty, because that result
  // doesn't belong in the row.
  expect([computeResults('subform1.total'), computeResults('total')]).toEqual([['6'], []])
})

// The amount is computed as 5 * 3 = 15 only if it is 0 by default and nobody has entered or stored
// it. The type shows what happened: a computed amount is the text '15', an untouched one is still
// a number.
test.each([
  ['of a new record is computed', 0, {}, '15'],
  ['that the user has entered stays', 0, { isTyped: true }, 0],
  ['of a copy or a draft stays', 0, { isStored: true }, 0],
  ['of a new row is computed', 0, { actionFrom: 'add' }, '15'],
  ['of a copied row stays', 0, { actionFrom: 'add', isCopy: true }, 0],
  ['of a reopened row stays', 0, { actionFrom: 'update' }, 0],
  ['stays if its default is not 0', 20, {}, 20],
])('with a default price and count, the amount %s', (_, initialAmount, options: Record<string, unknown>, amount) => {
  // With `actionFrom` the three numbers belong to a row of the sub-form `rows`, otherwise to the
  // form itself. Their names in formulas and their keys in `elementConfig` change accordingly.
  const owner = options.actionFrom ? '明细' : '主表'
  const parentWidgetId = options.actionFrom && 'rows'
  const number = ([un, rv]: [string, number]) => {
    return { un, elementName: 'number', showName: un, parentWidgetId, elementConfig: {}, formElements: { un, sv: rv, rv } }
  }
  const numbers = Object.entries({ price: 5, count: 3, amount: initialAmount }).map(number)
  const key = (un: string) => (parentWidgetId ? `rows.${un}` : un)
  // In a replacement text `$$` yields one dollar sign and `$&` the matched word, so `price*count`
  // becomes `$主表.price$*$主表.count$` in the main form.
  const formula = (text: string) => JSON.stringify({ text: text.replace(/\w+/g, `$$${owner}.$&$$`) })
  const elementConfig = {
    main_variable: key('amount'),
    minor_variable: key('price'),
    main_formula: formula('price*count'),
    minor_formula: formula('amount/count'),
  }
  const main = openForm(parentWidgetId ? [] : numbers, { extParam: { isEdit: 'New' }, calculateArray: [{ elementConfig }] })
  // A stored record and logged input have to be in place before `begin`, which decides by them
  // whether a 0 is a mere default or a value to keep.
  if (options.isStored) main.record = { formElements: numbers.map(({ formElements }) => formElements) }
  if (options.isTyped) main.logInput(main.listMap.amount!)
  // The main form gets its formulas through `openForm`. The fields of a row are linked here,
  // before the `RowForm` that uses them is created.
  if (parentWidgetId) linkNumbers(numbers as never, owner, main.calculateArray)
  const view = { extParam: { ...main.extParam, isCopy: options.isCopy } }
  const form = parentWidgetId ? new RowForm(view as never, main, numbers as never, options.actionFrom as never) : main
  form.begin()
  expect(form.formData).toEqual({ price: 5, count: 3, amount })
})

test('with a default total, the price, the amount and the tax of a new record are computed, even if they are 0 by default', () => {
  const defaults = { count: 1, total: 113, price: 0, amount: 0, tax: 0 }
  const numbers = Object.entries(defaults).map(([un, rv]) => {
    return { un, elementName: 'number', showName: un, elementConfig: { data_rule: '2' }, formElements: { un, sv: rv, rv } }
  })
  // The pattern matches letters only. With `\w+` the digits of a factor such as 0.13 would be
  // turned into field names as well.
  const formula = (text: string) => JSON.stringify({ text: text.replace(/[a-z]+/g, '$$主表.$&$$') })
  // All three formulas share the price. The total gives 113 / 1.13 / 1 = 100 for it, and from this
  // follow the amount 100 * 1 = 100 and the tax 100 * 0.13 = 13. This works only if the zeros of
  // the other fields aren't taken as given, since an amount of 0 would lead to a price of 0.
  const calculateArray = Object.entries({ amount: 1, tax: 0.13, total: 1.13 }).map(([un, factor]) => ({
    elementConfig: {
      main_variable: un,
      minor_variable: 'price',
      main_formula: formula(`count*price*${factor}`),
      minor_formula: formula(`${un}/${factor}/count`),
    },
  }))
  const form = openForm(numbers, { extParam: { isEdit: 'New' }, calculateArray })
  form.begin()
  expect(form.formData).toEqual({ count: 1, total: 113, price: '100.00', amount: '100.00', tax: '13.00' })
})

/**
 * Texts of fields by their keys. null is a field that has never had a value, while '' is one that
 * the user has cleared or confirmed as empty; the tests expect the form to keep them apart.
 */
type Texts = Record<string, string | null | undefined>

/** A form with a contact, and with a price, a count and an amount, which formulas link. Its price has 4 decimals. */
function openPricedForm(initialValues: Texts, formParams: object = { isEdit: 'New' }, api = {}) {
  // `data_rule` is the number of decimals: 4 for the price, none for the count, 2 for the amount.
  const numbers = Object.entries({ price: '4', count: '0', amount: '2' }).map(([un, data_rule]) => {
    const initial = initialValues[un] ?? null
    return { un, elementName: 'number', showName: un, elementConfig: { data_rule }, formElements: { un, sv: initial, rv: initial } }
  })
  const formula = (text: string) => JSON.stringify({ text: text.replace(/\w+/g, '$$主表.$&$$') })
  // Either side can be computed: the amount as price * count, or the price as amount / count.
  const elementConfig = {
    main_variable: 'amount',
    minor_variable: 'price',
    main_formula: formula('price*count'),
    minor_formula: formula('amount/count'),
  }
  const contact = { un: 'contact', formElements: { un: 'contact' } }
  const form = openForm([...numbers, contact], { extParam: formParams, api, calculateArray: [{ elementConfig }] })
  // Enters the fields one after another in the order of the object, and leaves each of them before
  // the next. The order matters, since the formulas treat the field that was entered last
  // differently.
  const enter = (values: Texts) => {
    for (const [un, text] of Object.entries(values)) {
      form.input({ un, sv: text, rv: text }, un)
      form.followUps.fieldLeft(form.listMap[un]!)
    }
  }
  // Applies values as if the server had answered a quote. A `requestContext` taken before later
  // input marks the answer as late, so that it doesn't overwrite what was entered in the meantime.
  const quote = (values: Texts, requestContext?: RequestContext) => {
    const response = Object.entries(values).map(([un, text]) => ({ un, sv: text, rv: text }))
    form.applyResponse(response, 'quote', { requestContext, quote: { functionId: 'goods', fireUn: 'goods' } })
  }
  return { form, enter, quote }
}

// A missing factor isn't the same as 0: a count of 1 without a price leaves the amount empty,
// whereas an entered price of 0 gives 0 * 2 = 0.00. In the second case the price isn't derived
// from the amount either, although 250 / 2 = 125 would be possible. Clearing a price that was
// there sets the amount to 0.00, because the old one would no longer fit.
test.each([
  ['with a default count, the price and the amount stay empty', { count: '1' }, [], { price: null, count: '1', amount: null }],
  [
    'an entered amount stays if the user then enters a count without a price',
    { count: '1' },
    [{ count: '' }, { amount: '250.00' }, { count: '2' }],
    { price: null, count: '2', amount: '250.00' },
  ],
  [
    'an entered amount stays if the user confirms the empty price',
    {},
    [{ amount: '250.00' }, { price: '' }],
    { price: '', count: null, amount: '250.00' },
  ],
  ['an entered price of 0 gives the amount 0', { count: '2' }, [{ price: '0.0000' }], { price: '0.0000', count: '2', amount: '0.00' }],
  ['clearing the price sets the amount to 0', { price: '5.0000', count: '2' }, [{ price: '' }], { price: '', count: '2', amount: '0.00' }],
])('%s', (_, initialValues: Texts, steps: Texts[], expected) => {
  const { form, enter } = openPricedForm(initialValues)
  form.begin()
  for (const step of steps) enter(step)
  expect(form.formData).toEqual(expected)
})

test('a draft with a count, the amount 0.00 and no price opens with an empty price', () => {
  const { form } = openPricedForm({ count: '3', amount: '0.00' }, { isEdit: 'New', bpmDraft: true })
  // With `record` set, the values count as stored and `begin` leaves them alone. Deriving the
  // price would give 0.00 / 3 = 0 instead of an empty field.
  form.record = { formElements: form.values() }
  form.begin()
  expect(form.formData).toEqual({ price: null, count: '3', amount: '0.00' })
})

test('after each quote of an amount, a price and a count, the form contains exactly the quoted numbers', () => {
  const { form, quote } = openPricedForm({})
  // The last two records can't be reproduced in both directions: 1.2345 * 3 rounds to 3.70, but
  // 3.70 / 3 gives 1.2333. A formula that ran after the quote would therefore change the price.
  // All records go into the same form, so leftovers of the previous one would show as well.
  const records = [
    { amount: '100.00', price: '50.0000', count: '2' },
    { amount: '200.00', price: '50.0000', count: '4' },
    { amount: '1.23', price: '1.2345', count: '1' },
    { amount: '3.70', price: '1.2345', count: '3' },
  ]
  for (const record of records) {
    quote(record)
    expect(form.formData).toEqual(record)
  }
})

test.each([
  [
    'an amount of 100 entered before or after a quoted count of 4 gives the price 25',
    { count: '4' },
    { amount: '100.00' },
    { price: '25.0000' },
  ],
  [
    'a count of 3 entered before or after a quoted price of 5 gives the amount 15',
    { amount: '5.00', price: '5.0000', count: '1' },
    { count: '3' },
    { amount: '15.00' },
  ],
])('%s', (_, quotedValues: Texts, enteredValues: Texts, calculatedValues) => {
  // The context is taken before the input in both runs; only the moment at which the quote arrives
  // differs. Either way the result must be the same: 100 / 4 = 25 for the price, or 5 * 3 = 15 for
  // the amount.
  for (const isLate of [false, true]) {
    const { form, enter, quote } = openPricedForm({ count: '1' })
    const requestContext = form.requestContext()
    if (!isLate) quote(quotedValues, requestContext)
    enter(enteredValues)
    if (isLate) quote(quotedValues, requestContext)
    // Later spreads win: an entered value replaces a quoted one, and the calculated value replaces
    // a quoted one that no longer fits.
    expect(form.formData, isLate ? 'late' : 'early').toEqual({ ...quotedValues, ...enteredValues, ...calculatedValues })
  }
})

// The first case shows why the amount mustn't be computed again: 100 / 300 gives the price 0.3333,
// and 0.3333 * 300 would turn the entered 100.00 into 99.99. In the other two the empty price
// leaves nothing to compute with.
test.each([
  ['enters a count and a contact', { count: '300' }, { contact: '李敏' }],
  ['confirms the empty price and a contact', { price: '' }, { contact: '李敏' }],
  ['confirms the empty price and a count', { price: '' }, { count: '4' }],
])('an entered amount stays if the user then %s arrives late', (_, nextInput: Texts, response: Texts) => {
  const { form, enter, quote } = openPricedForm({})
  const requestContext = form.requestContext()
  enter({ amount: '100.00', ...nextInput })
  quote(response, requestContext)
  expect(form.formData).toMatchObject({ ...response, amount: '100.00' })
})

// The formula fills the gap when a quote brings a price and a count but no amount: 7 * 2 = 14
// replaces the old 10.00, and 7 * 3 = 21 replaces the null. If the quote clears all three fields,
// the amount becomes empty and not 0.
test.each([
  [
    'is calculated if the next response lacks it',
    { price: '5.0000', count: '2', amount: '10.00' },
    { price: '7.0000', count: '2' },
    '14.00',
  ],
  ['is calculated if the response contains no number for it', {}, { price: '7.0000', count: '3', amount: null }, '21.00'],
  ['stays empty if the quote clears all its fields', { price: '5.0000' }, { price: null, count: null, amount: null }, null],
])('an amount that the quote usually fills %s', (_, initialValues: Texts, response: Texts, amount) => {
  // Notes that the quote `goods` has filled the amount before. The key has to match the one that
  // `quote` passes to `applyResponse`.
  noteFilled('goods', 'amount')
  const { form, quote } = openPricedForm(initialValues)
  quote(response)
  expect(form.formData).toEqual({ ...response, amount })
})

test('a quote for a copied record changes neither the price nor the amount, even if the count differs', () => {
  const { form, quote } = openPricedForm({ price: '1.2345', count: '3', amount: '3.70' }, { isEdit: 'New', isCopy: true })
  // Only computed fields of a copy may change.
  form.listMap.count!.elementConfig = { el: 'stock' }
  const requestContext = form.requestContext()
  form.begin()
  quote({ price: '2.0000', count: '6' }, requestContext)
  expect(form.formData).toEqual({ price: '1.2345', count: '6', amount: '3.70' })
})

test('an entered price stays if the server rounds the amount differently than the formula', async () => {
  vi.useFakeTimers()
  // The formula gives 1.00 and the server 1.01. Calculating back from the server's amount would
  // change the price to 1.0100.
  const saveForm = async () => ({ formData: { formElements: [{ un: 'amount', sv: '1.01', rv: '1.01' }] } })
  const { form, enter } = openPricedForm({ count: '1' }, { isEdit: 'New' }, { form: { saveForm } })
  form.listMap.amount!.needComputed = true
  enter({ price: '1.0050' })
  expect(form.formData.amount).toBe('1.00')
  // The request to the server waits for a timer, so fake time has to pass before its answer can
  // affect the form.
  await vi.advanceTimersByTimeAsync(2000)
  expect(form.formData.price).toBe('1.0050')
})

test('a calculated amount stays if the server returns a late price and then another amount', async () => {
  vi.useFakeTimers()
  // The first request has no price yet and gets 5.0000 back, from which the formula computes 5 *
  // 300 = 1500.00. The second contains this price and gets 1500.01, which must not replace the
  // calculated amount. No third request may follow.
  const saveForm = vi.fn(async ({ formData }: { formData: string }) => {
    const amount = formData.includes('5.0000') ? '1500.01' : null
    return { formData: { formElements: Object.entries({ price: '5.0000', amount }).map(([un, text]) => ({ un, sv: text, rv: text })) } }
  })
  const { form, enter } = openPricedForm({}, { isEdit: 'New' }, { form: { saveForm } })
  form.listMap.amount!.needComputed = true
  form.pageComputed(form.listMap.count!)
  enter({ count: '300' })
  await vi.advanceTimersByTimeAsync(20_000)
  expect(form.formData.amount).toBe('1500.00')
  expect(saveForm).toHaveBeenCalledTimes(2)
})

test('computations end after a few rounds if the server changes the count after each new price', async () => {
  vi.useFakeTimers()
  let count = 0
  // `++count` in `sv` is evaluated before `rv`, so both texts are equal. Each answer raises the
  // count and thereby changes the price, from 100 / 1 to 100 / 2 = 50 and so on, which asks the
  // server again. Without a limit this would never end.
  const saveForm = vi.fn(async () => ({ formData: { formElements: [{ un: 'count', sv: `${++count}`, rv: `${count}` }] } }))
  const { form, enter } = openPricedForm({}, { isEdit: 'New' }, { form: { saveForm } })
  form.listMap.price!.needComputed = true
  form.pageComputed(form.listMap.price!)
  enter({ amount: '100.00' })
  // Enough fake time for more rounds than expected, so that a missing limit would show in the
  // number of calls.
  await vi.advanceTimersByTimeAsync(20_000)
  expect(saveForm).toHaveBeenCalledTimes(6)
})

test('toDecimals writes numbers of any size with all digits, never with an exponent or as -0.00', () => {
  // `toFixed` switches to an exponent from 1e21 on, which would be wrong in a number field. The
  // last result shows the digits of the binary number that is nearest to 1e24, not a rounding
  // error of the function.
  expect([toDecimals(2.5, 0), toDecimals(-1.5e21, 2), toDecimals(1e24, 0)]).toEqual([
    '3',
    '-1500000000000000000000.00',
    '999999999999999983222784',
  ])
  // Binary fractions leave a tiny difference below 0.
  expect([toDecimals(350.4 - 300.1 - 50.3, 2), toDecimals(-0.01, 2), toDecimals(-10, 0)]).toEqual(['0.00', '-0.01', '-10'])
})

test('an update sends the id, the changed fields and all rows of sub-forms', () => {
  const definition: FormDefinition = {
    uniqueName: 'order',
    showName: '采购申请',
    formElements: [
      field('id'),
      field('name'),
      field('place', 'map_pickup'),
      field('note'),
      field('subform1', 'subform', {
        formContent: JSON.stringify({ formElements: [field('id'), field('row_no', 'row_no'), field('price', 'number')] }),
      }),
    ],
  }
  // The server may send the id of a row beside its values.
  const rows = ['r1', 'r2'].map((id, i) => ({
    id,
    formElements: [
      ...(i ? [] : [{ un: 'id', sv: id, rv: id }]),
      { un: 'row_no', sv: `{"rowNo":${i + 1}}`, rv: i + 1 },
      { un: 'price', sv: '5', rv: '5' },
    ],
  }))
  // The stored record has no entry for `note`, and `name` won't be marked as changed, so neither
  // may appear in the update.
  const stored = {
    version: 3,
    formElements: [
      { un: 'id', sv: 'o1', rv: 'o1' },
      { un: 'name', sv: '轴承', rv: '轴承' },
      { un: 'place', sv: '{"address":"宁波"}', rv: '宁波' },
      { un: 'subform1', sv: null, rv: { selectDatas: rows } },
    ],
  }
  const { list } = buildForm({ definition, stored, rights: rightsOf({}, 1), extParam, fileUrl: (id) => id })
  const options = { onlyChanged: true, mode: 'Update' as const }
  const subform = (item: FormElementRecord) => collectSubform(item, item.rowCache!, [], options)
  // Two changes are marked by hand: the place, and the price in the second row.
  list.find(({ un }) => un === 'place')!.changed = true
  list[4]!.rowCache![1]!.price!.changed = true

  const record = collectForm(list, options, stored.version, subform)
  expect(record.version).toBe(3)
  // The id and the sub-form are sent without being marked as changed; the name is left out.
  expect(record.formElements.map(({ un }) => un)).toEqual(['id', 'place', 'subform1'])
  // Only `rv` of the place is sent. The address details that are stored in its `sv` are replaced
  // by null.
  expect(record.formElements[1]).toEqual({ un: 'place', sv: null, rv: '宁波' })
  // Both rows have an id, so they are updates and none is an insert. The unchanged first row still
  // sends its id and row number. The second one gets its id from beside its values and adds the
  // changed price.
  const { updateDatas, insertDatas } = record.formElements[2]!.rv
  expect(insertDatas).toEqual([])
  expect(updateDatas.map((row: { formElements: { un: string }[] }) => row.formElements.map(({ un }) => un))).toEqual([
    ['id', 'row_no'],
    ['id', 'row_no', 'price'],
  ])
  // For a quote with `subformDefaultData`, the defaults of the child fields are collected instead
  // of the two existing rows. A default of 0 has to survive as a value and not be treated as
  // empty.
  const price = list[4]!.childWidgetMap!.price!
  price.default = { sv: 0, rv: 0 }
  expect(collectSubform(list[4]!, list[4]!.rowCache!, [], { mode: 'quote', subformDefaultData: true }).selectDatas).toEqual([
    { un: 'row_no', sv: null, rv: null },
    { un: 'price', sv: 0, rv: 0 },
  ])
})

test('the table of a sub-form has no column for videos, whose value is only an id', () => {
  const formContent = JSON.stringify({
    formElements: [field('price', 'number'), field('video', 'video_play'), field('files', 'annex_upload')],
  })
  const definition = { uniqueName: 'order', showName: '', formElements: [field('subform1', 'subform', { formContent })] }
  const { list } = buildForm({ definition, rights: rightsOf({}, 1), extParam, fileUrl: (id) => id })
  // Hidden fields contribute an empty list, so the result contains just the columns that are
  // shown. Attachments keep theirs.
  expect(list[0]!.childWidget!.flatMap(({ un, hide }) => (hide ? [] : un))).toEqual(['price', 'files'])
})

test('input is kept if the app ends while a form is being reloaded', async () => {
  const createForm = () => openForm([{ un: 'reason', formElements: { un: 'reason', sv: '', rv: '' } }])
  const view = Object.assign(createForm().view, { functionData: {} })
  const states = new FormStates(view)
  const typedValue = { un: 'reason', sv: '陪家人', rv: '陪家人' }
  view.form!.input(typedValue, 'reason')
  // The reload calls `show` when the new form is about to appear. Its own promise isn't awaited,
  // so the test continues in the middle of the reload.
  const formShown = new Promise<void>((show) => {
    void states.reloadIfRedefined(async () => ({ functionData: { config: '{}' } as never, show }))
  })
  await formShown
  // The new form is empty. The typed value can therefore only come from what `states` has kept
  // from the old one.
  view.form = createForm()
  expect(states.toSavedForm().standing.values).toEqual([typedValue])
  states.restoreAfterReload((savedForm) => states.restoreInput(savedForm))
  expect(view.form.formData).toEqual({ reason: '陪家人' })
})

test.each([
  [{ isEdit: 'New' }, '2026-12-31'],
  // Its dates are saved values, which others may have changed since.
  [{ isEdit: 'Update' }, '2027-01-01'],
  [{ isEdit: 'New', bpmDraft: true }, '2027-01-01'],
])('a form with %j from 2026-12-31 that is restored a day later has the start date %s', (formParams, from) => {
  const createForm = (day: string) => {
    // `from` can be edited and `applied` can't. Only an editable date of a new form is restored,
    // because the user may have relied on it; the fixed one takes the current day.
    const calendar = (un: string, canEdit: boolean) => ({
      un,
      elementName: 'calendar',
      funcInfo: { canEdit, canShow: true },
      formElements: { un, sv: day, rv: day },
    })
    const reason = { un: 'reason', formElements: { un: 'reason', sv: '', rv: '' } }
    return openForm([calendar('from', true), calendar('applied', false), reason], { extParam: formParams })
  }
  const [before, now] = [createForm('2026-12-31'), createForm('2027-01-01')]
  before.input({ un: 'reason', sv: '陪家人', rv: '陪家人' }, 'reason')
  const savedForm = new FormStates(before.view).toSavedForm()
  const initialFormData: object[] = []
  // The callback runs after the dates are restored but before the typed input is applied, so
  // `reason` is still empty in it. The spread copies the data, which changes afterwards.
  new FormStates(now.view).restoreInput(savedForm, () => initialFormData.push({ ...now.formData }))
  expect(initialFormData).toEqual([{ from, applied: '2027-01-01', reason: '' }])
  expect(now.formData).toEqual({ from, applied: '2027-01-01', reason: '陪家人' })
})

test("input that is restored from an outdated format keeps its record version, so that a save doesn't overwrite newer data", () => {
  const form = openForm([{ un: 'reason', formElements: { un: 'reason', sv: '', rv: '' } }])
  // The saved form contains only the input and the version, and lacks the rest that `restoreInput`
  // reads.
  const savedForm = { standing: { values: [{ un: 'reason', sv: '陪家人', rv: '陪家人' }] }, record: { version: 1 } }
  // The call throws, but it must have applied the input and the version 1 by then, so their order
  // before the failing part matters.
  expect(() => new FormStates(form.view).restoreInput(savedForm as never)).toThrow()
  expect([form.formData.reason, form.getFormData(true).version]).toEqual(['陪家人', 1])
})
