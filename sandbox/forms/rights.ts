/*
 * Works out what a member may do with each field in a function of a form, and describes that
 * function for the pages. `grantsOf` walks the fields and their sub-forms and collects keys by
 * right; `toFunction` joins these keys with commas, adds layout and navigation settings and packs
 * everything into one JSON string. The grants also decide which submitted values are accepted, so
 * a change here affects both display and saving.
 */
import type { FunctionRecord } from '../../src/components/kolt-form/types'
import type { Fields } from './fields'
import type { FormFunction, Form } from './form'
import type { Membership } from '../records'
import { isSubform } from './records'

/**
 * A field without `only` is open to all roles.
 */
export const hasRole = (membership: Membership, { only }: { only?: Membership['roles'][number] }): boolean =>
  !only || membership.roles.includes(only)

/** Keys of the fields for which a function gives a user each right. */
export interface Grants {
  displayable: string[]
  editable: string[]
  required: string[]
  dataMask: string[]
  duplicateCheck: string[]
}

export function grantsOf(form: Form, fn: Pick<FormFunction, 'fields' | 'hides'>, membership: Membership): Grants {
  const grants: Grants = { displayable: [], editable: [], required: [], dataMask: [], duplicateCheck: [] }
  const add = (fields: Fields, within: string, isOpen: boolean) => {
    for (const [name, field] of Object.entries(fields)) {
      // `hides` applies to top-level names. Skipping a sub-form here also skips its columns,
      // because the recursion below isn't reached.
      if (!hasRole(membership, field) || (!within && fn.hides?.includes(name))) continue
      const key = form.key(within + name)
      // The function's own field list is checked at the top level alone; columns inherit the
      // result of their sub-form through `isOpen`. If `items` isn't editable, none of its columns
      // is, whatever their own settings are.
      const isEditable = isOpen && !field.readOnly && !field.compute && (within !== '' || !fn.fields || fn.fields.includes(name))
      grants.displayable.push(key)
      if (isEditable) grants.editable.push(key)
      // A field that the user can't fill in is never required, as the form could not be submitted
      // otherwise.
      if (isEditable && field.required) grants.required.push(key)
      if (field.masked) grants.dataMask.push(key)
      if (field.unique) grants.duplicateCheck.push(key)
      if (isSubform(field)) add(field.fields, `${name}.`, isEditable)
    }
  }
  add(form.fields, '', true)
  return grants
}

/** A function in the format of the API, with the member's field rights. */
export function toFunction(form: Form, fn: FormFunction, membership: Membership): FunctionRecord {
  const grants = grantsOf(form, fn, membership)
  const lists = Object.entries(grants).map(([name, keys]) => [name, keys.join()])
  const displaySettings = { widthRate: {}, fieldStructure: {}, showTitle: {}, subConfig: {} } as Record<string, Record<string, unknown>>
  const addDisplaySettings = (fields: Fields, within = '') => {
    for (const [name, field] of Object.entries(fields)) {
      const key = form.key(within + name)
      if (field.width) displaySettings.widthRate![key] = String(field.width)
      if (field.labelBeside) displaySettings.fieldStructure![key] = 'left'
      if (field.noLabel) displaySettings.showTitle![key] = false
      if (!isSubform(field)) continue
      // Rows can be added, copied or deleted just where the sub-form itself is editable.
      const abilities = grants.editable.includes(key) ? ['NEW', 'COPY', 'DELETE', 'APPEND'] : []
      displaySettings.subConfig![key] = { required: grants.required.includes(key), subAbility: abilities }
      addDisplaySettings(field.fields, `${name}.`)
    }
  }
  addDisplaySettings(form.fields)
  // Optional parts are spread from a condition; if the function lacks the setting, nothing is
  // spread and the key is absent from the JSON.
  const config = {
    formId: form.id,
    viewId: `${form.id}-view`,
    ...Object.fromEntries(lists),
    ...displaySettings,
    pageRouter: { ...fn.page, ...(fn.next && { nextButtonName: fn.next.name }) },
    ...(fn.sets && { isAutoFunction: true, isTransferPositionInfo: Boolean(fn.locationField) }),
    ...(fn.starts && { createFunctionId: fn.starts }),
    ...(fn.drill && {
      bindElement: form.key(fn.drill.at),
      tarFuncId: showFunction(fn.drill.to).id,
      showFuncId: showFunction(fn.drill.to).id,
    }),
  }
  return {
    id: fn.id,
    handlerName: handlerOf(fn.kind),
    resourceId: `${form.id}-resource`,
    showName: fn.name,
    defaultFunc: 0,
    config: JSON.stringify(config),
  }
}

export const handlerOf = (kind: string) => `BizFunction-form-BizFormData${kind}FunctionHandlerImpl`
/**
 * A form that is the target of a `drill` must have a function of this kind, since its id is read
 * without a check.
 */
export const showFunction = (form: Form): FormFunction => Object.values(form.functions).find(({ kind }) => kind === 'Show')!
