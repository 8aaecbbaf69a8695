/*
 * Creates, changes and deletes records, and validates or calculates a form before it is saved. A
 * save combines the submitted data with a default or stored record, runs `check`, and only then
 * stores the record or assigns it to the existing one. Refusals end the command at the first
 * problem, while warnings can be passed by submitting again with `proceed`. Older data gives a
 * similar warning, but is confirmed through the version numbers.
 */
import type { SavedFormRecord } from '../../../src/components/kolt-form/types'
import type { RecordSaveReply } from '../../../src/http/groups/form'
import { refuse } from '../../core'
import type { Commands, FormCall } from '../command'
import { refuseLocked, unlock } from '../locks'
import {
  compute,
  defaultRecord,
  fieldsOf,
  isSubform,
  giveIds,
  newRecord,
  reader,
  recordsOf,
  rowVersions,
  store,
  toRow,
  touch,
} from '../records'
import type { FormRecord } from '../fields'
import { recordOnScreen, idOf, parseSubmitted, withSubmitted } from '../submitted'
import { findRecord } from './record'

/** The user may confirm these warnings by submitting again with `proceed`. */
function warn(call: FormCall, warnings: (string | false | undefined)[]): void {
  // Callers pass one entry for each possible warning, so those that don't apply are dropped first.
  const texts = warnings.filter((text) => typeof text === 'string' && text)
  if (texts.length && call.fields.proceed !== 'true') refuseWith(texts)
}
const refuseWith = (texts: unknown[]) =>
  refuse(JSON.stringify({ TIPS: texts.map((errorMessage) => JSON.stringify({ errorMessage, checkAction: 'TIPS' })) }))

/**
 * Goes from required main fields to required fields in rows, then to the form's own rules, and
 * lastly to warnings. So a user isn't asked to confirm a warning about a record that would be
 * refused anyway.
 */
function check(call: FormCall, record: FormRecord, isValidationOnly = false): void {
  const { form, grants } = call
  // Zero and false count as filled in; only null, undefined and empty text don't.
  const isEmpty = (value: unknown) => value === null || value === undefined || value === ''
  for (const field of fieldsOf(form.fields)) {
    if (!grants.required.includes(field.un)) continue
    // A required sub-form needs at least one row. Its values are in `rows`, so `values` can't tell
    // whether it is filled.
    if (isSubform(field) ? !record.rows[field.un]!.length : isEmpty(record.values[field.un]?.sv)) refuse(`「${field.title}」不能为空`)
  }
  for (const field of fieldsOf(form.fields).filter(isSubform)) {
    for (const child of fieldsOf(field.fields)) {
      const isRequired = grants.required.includes(`${field.un}.${child.un}`)
      // Finds the first row without the value. The message counts from 1, so index 2 is reported
      // as row 3.
      const at = isRequired ? record.rows[field.un]!.findIndex(({ values }) => isEmpty(values[child.un]?.sv)) : -1
      if (at >= 0) refuse(`${field.title}第 ${at + 1} 行「${child.title}」不能为空`)
    }
  }
  const read = reader(form, record)
  const reason = form.forbids?.(read)
  // Unlike a warning, this isn't affected by `proceed`.
  if (reason) refuse(JSON.stringify({ checkAction: 'STOP', errorMessage: reason }))
  if (!isValidationOnly) warn(call, form.warns?.(read) ?? [])
}

const reply = ({ form, fn }: FormCall, record: FormRecord): RecordSaveReply => ({
  formData: [{ id: record.id }],
  ...(fn.successText && { outPageAlert: fn.successText(reader(form, record)) }),
})

export function create(call: FormCall): RecordSaveReply {
  const { form } = call
  const empty = defaultRecord(call, form)
  // The default rows are removed so that the record gets only submitted rows, not these in
  // addition.
  for (const un of Object.keys(empty.rows)) empty.rows[un] = []
  const record = withSubmitted(call, parseSubmitted(call.fields.formData), empty, false)
  // Must come before `store`, so that a refused record doesn't reach the list.
  check(call, record)
  store(call, form, record)
  return reply(call, record)
}

export function update(call: FormCall): RecordSaveReply {
  const { fn, fields } = call
  const sent = parseSubmitted(fields.formData)
  const stored = findRecord(call, idOf(sent))
  // Checked before the versions, so a locked record is refused even if the submitted data is
  // current.
  refuseLocked(call, stored.id)
  const rows = rowVersions(stored)
  // Only rows whose versions were sent are compared. If a row was sent with version 2 and is now
  // at 3, or no longer exists, the versions differ and the user is warned.
  const hasOlderRows = Object.entries(JSON.parse(fields.subFormRowNoVersionMap || '{}')).some(([id, version]) => version !== rows[id])
  // The user confirms by submitting the current version, so a later change causes a new warning.
  if (hasOlderRows || String(sent.version) !== String(stored.version)) refuseWith(['数据已被其他人修改，继续将保存您所修改的内容'])
  // A function with `sets` determines the new values itself; the submitted elements are then
  // ignored, though their id and version are still used above.
  const record = fn.sets ? updateWithoutInput(call, stored) : withSubmitted(call, sent, stored, true)
  check(call, record)
  giveIds(call, record)
  // Assigns to the existing object instead of replacing it, because the list of records contains
  // that object. `touch` follows, since the assignment could overwrite what it changes.
  Object.assign(stored, record)
  touch(stored)
  return reply(call, stored)
}

function updateWithoutInput(call: FormCall, stored: FormRecord): FormRecord {
  const { form, fn, fields } = call
  // Works on a copy, so the stored record stays as it was if `check` refuses the result.
  const record = structuredClone(stored)
  const changes = fn.sets!(call)
  // Builds a whole record to turn the plain changes into field values. Only the changed fields are
  // copied from it, because its other values would replace stored ones.
  const values = newRecord(call, form, changes).values
  for (const name of Object.keys(changes)) record.values[form.field(name).un] = values[form.field(name).un]!
  const location = fields.currentMapValue ? JSON.parse(fields.currentMapValue) : undefined
  // The location is set only if it has an address, which serves as its displayed text.
  if (fn.locationField && location?.address) record.values[form.field(fn.locationField).un] = { sv: location, rv: location.address }
  // Comes last, because computed fields may depend on the changes above.
  compute(call, form, record)
  return record
}

function remove(call: FormCall, ids: string[]): void {
  const { form } = call
  // Duplicate ids are dropped: for a record already removed, `indexOf` gives -1, and `splice`
  // would then delete the last record of the list.
  const removed = [...new Set(ids)].map((id) => findRecord(call, id))
  // Locks and warnings are checked for all records before the first is removed, so a refusal
  // leaves the whole selection in place.
  removed.forEach(({ id }) => refuseLocked(call, id))
  warn(
    call,
    removed.map((record) => form.warnsDelete?.(reader(form, record))),
  )
  const records = recordsOf(call, form)
  for (const record of removed) records.splice(records.indexOf(record), 1)
}

export default {
  'POST dataCreateFunctionSaveFormData': { functionKinds: ['Create'], run: create },
  'POST dataUpdateFunctionSaveFormData': {
    functionKinds: ['Update'],
    run: (call) => {
      // If the update is refused, the line after it isn't reached and the lock stays, so the user
      // can correct the input and submit again.
      const saved = update(call)
      unlock(call, saved.formData[0]!.id)
      return saved
    },
  },
  'POST dataDeleteFunctionFormData': { functionKinds: ['Delete'], run: (call) => remove(call, [call.fields.dataId ?? '']) },
  'POST batchDelete': { functionKinds: ['BatchDelete'], run: (call) => remove(call, (call.fields.dataIds ?? '').split(',')) },
  'POST formDataValid': {
    functionKinds: ['Create', 'Update', 'Fill', 'Read'],
    // Warnings are left out here; they come up when the user actually saves.
    run: (call) => check(call, recordOnScreen(call, parseSubmitted(call.fields.formData ?? call.fields.formDataJson)), true),
  },

  /** Returns all computed values, calculated from the submitted input. */
  'POST pageCalculate': {
    functionKinds: ['Create', 'Update', 'Fill'],
    run: (call) => {
      const { form } = call
      const record = recordOnScreen(call, parseSubmitted(call.fields.formData))
      // Missing values become null, so the field still appears in the reply.
      const toFieldValue = (un: string, value = record.values[un]) => ({ un, sv: value?.sv ?? null, rv: value?.rv ?? null })
      const formElements: SavedFormRecord['formElements'] = []
      for (const field of fieldsOf(form.fields)) {
        if (field.compute) formElements.push(toFieldValue(field.un))
        // Rows contain only their computed fields, so the reply doesn't send back what the user
        // typed. A sub-form without such fields is skipped.
        const computed = isSubform(field) ? fieldsOf(field.fields).filter((child) => child.compute) : []
        if (!computed.length) continue
        // Row order and positions follow the submitted form.
        const selectDatas = record.rows[field.un]!.map((row, i) => toRow(row, i, computed))
        formElements.push({ un: field.un, rv: { selectDatas, insertDatas: [], updateDatas: [], deleteDatas: [] } })
      }
      return { formData: { formElements } }
    },
  },

  'GET nextFuncPageUrl': {
    functionKinds: ['Create', 'Update'],
    // The ids sent here as `preDataId` and `preFuncId` identify the saved record and the function
    // that leads on to the next form's list. `executeFuncId` is the function of that form to run
    // there.
    run: ({ form, fn, fields }) => {
      if (!fn.next) return { msg: '没有下一步' }
      const { to, run } = fn.next
      const query = new URLSearchParams({
        ...to.list,
        showName: to.title,
        state: '1',
        preDataId: fields.dataId ?? '',
        preFuncId: fn.id,
        executeFuncId: to.functions[run]!.id,
      })
      return { url: `/${form.biz}#/pages/enterprise/form-list/index?${query}` }
    },
  },
} satisfies Commands
