// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { followUps } from '../src/components/kolt-form/followUps'
import { phoneRules } from '../src/components/kolt-form/textRules'
import { mount } from './mount'

test('a computed record that reads as before is taken over, but brings no quote again', () => {
  const addQuote = vi.fn()
  const form = defineComponent({ mixins: [followUps], methods: { addQuote }, render: () => null })
  const { vm } = mount(form, { extParam: { isEdit: 'Update' } })
  const customer = {
    un: 'customer',
    quoteInfo: { type: 'Auto' },
    formElements: { un: 'customer', sv: '{"id":1,"name":"恒泰"}', rv: '恒泰' },
  }
  vm.listMap = { customer }
  vm.updateVal('customer', '{"name":"恒泰","id":1}', '恒泰', 'computed')
  expect([vm.listMap.customer.formElements.sv, addQuote.mock.calls.length]).toEqual(['{"name":"恒泰","id":1}', 0])
  vm.updateVal('customer', '{"name":"东海","id":2}', '东海', 'computed')
  expect(addQuote).toHaveBeenCalledOnce()
})

test.each([
  ['a copy whose number is stored whole', { isEdit: 'New', isCopy: true }, '13800000001', false, ''],
  ['a copy that would store the stars', { isEdit: 'New', isCopy: true }, '138****0001', false, '请输入正确的手机号码'],
  ['a draft that is opened again', { isEdit: 'New', bpmDraft: true }, '138****0001', false, ''],
  ['a copied row, which counts as changed', { isEdit: 'Update' }, '13800000001', true, ''],
  ['what somebody has typed', { isEdit: 'Update' }, '138****0001', true, '请输入正确的手机号码'],
])('masked numbers: %s', (_, extParam, sv, changed, failure) => {
  const { vm } = mount(defineComponent({ mixins: [followUps], render: () => null }), { extParam })
  const item = {
    un: 'phone',
    elementConfig: { value_range: '手机号码' },
    funcInfo: { notNull: false },
    formElements: { un: 'phone', sv, rv: '138****0001' },
  }
  vm.listMap = { phone: { ...item, changed } }
  vm.formData = { phone: '138****0001' }
  vm.pushRules('phone', phoneRules(item))
  expect(vm.checkField('phone', '', true)).toBe(failure)
})
