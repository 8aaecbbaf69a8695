/*
 * Builds a RecordForm from bare element descriptions, so that a test can run the logic of a form
 * without a page. The form receives a stub of its view, and the view then receives the form, so
 * that each can reach the other.
 */
import { RecordForm } from '../src/components/kolt-form/b-form/record-form'
import { OptionLists } from '../src/components/kolt-form/optionLists'

const item = { elementName: 'inputbox', elementConfig: {}, funcInfo: { canEdit: true, canShow: true } }

/** A form without its components. Elements need only the properties that matter. */
export function openForm(elements: object[], { extParam = {}, api = {}, calculateArray = [] as object[] } = {}): RecordForm {
  // The merge is shallow: an element with its own funcInfo replaces canEdit and canShow together.
  const list = elements.map((it) => ({ ...item, ...it }))
  const view = { extParam: { isEdit: 'Update', ...extParam }, $d: { api }, $page: { uploads: new Set() }, showFailure: () => {} }
  const options = new OptionLists([], async () => ({}))
  const form = new RecordForm(view as never, { list, calculateArray } as never, options, 'form', {})
  return Object.assign(view, { form }).form
}
