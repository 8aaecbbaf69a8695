// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { defineComponent } from 'vue'
import { followUps } from '../src/components/kolt-form/followUps'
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
