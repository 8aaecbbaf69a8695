/*
 * Loads records for the create, update, show and copy pages, and draws them as documents that can
 * be shared. Stored records become reply data through `toData`, which keeps to the fields that the
 * user may see. Data for a record that doesn't exist yet, such as defaults or a copy, then goes
 * through `asNew`.
 */
import type { FormDataRecord } from '../../../src/components/kolt-form/types'
import type { RecordLoadReply } from '../../../src/http/groups/form'
import { storeFile } from '../../files'
import { ensureFound, refuse } from '../../core'
import { shorten } from '../../links'
import type { Commands, FormCall } from '../command'
import { toDefinition } from '../definition'
import { drawDocument } from '../document'
import { defaultRecord, fieldsOf, recordsOf, toTriples } from '../records'
import type { FormRecord } from '../fields'

/**
 * Searches only the form of the call, so an id from another form isn't found. The result is the
 * object in the list itself, not a copy; callers that change it change the list's record.
 */
export const findRecord = (call: FormCall, id = ''): FormRecord =>
  ensureFound(
    recordsOf(call, call.form).find((record) => record.id === id),
    '数据不存在',
  )

export const toData = ({ form, grants }: FormCall, record: FormRecord): FormDataRecord => ({
  id: record.id,
  formId: form.id,
  version: record.version,
  formElements: toTriples(form, record, (key) => grants.displayable.includes(key)),
})

/** Removes ids and versions, because the data isn't stored yet. */
export function asNew(data: FormDataRecord): FormDataRecord {
  // Calls itself for the rows of a sub-form, so their ids and versions disappear too.
  const withoutIds = (values: FormDataRecord['formElements']) =>
    values.flatMap((value) => {
      if (['id', 'version', 'gmt_create', 'gmt_modified'].includes(value.un)) return []
      if (!value.rv?.selectDatas) return [value]
      // Only `formElements` of a row is kept, which drops the id and version next to it. The lists
      // of changed rows aren't carried over either.
      const selectDatas = value.rv.selectDatas.map((row: FormDataRecord) => ({ formElements: withoutIds(row.formElements) }))
      return [{ ...value, rv: { selectDatas } }]
    })
  return { formId: data.formId, version: null, formElements: withoutIds(data.formElements) }
}

/** The file id of a picture of the record in its current state. */
export function storeDocument({ world, unit, form, grants }: FormCall, record: FormRecord): string {
  // Leaves out fields that the current user can't see. The picture is stored as a file, so later
  // changes to the record don't alter it.
  const svg = drawDocument(form, record, unit.name, (key) => grants.displayable.includes(key))
  return storeFile(world, `${form.title}.svg`, 'image/svg+xml', new TextEncoder().encode(svg)).id
}

const load = (call: FormCall, record?: FormRecord): RecordLoadReply => ({
  formDefinition: toDefinition(call.form),
  formData: record ? toData(call, record) : null,
  defaultFormData: asNew(toData(call, defaultRecord(call, call.form))),
  ...(call.fn.notice && { inPageAlert: call.fn.notice }),
})

export default {
  'GET dataCreateFunctionShowFormDef': { functionKinds: ['Create'], run: (call) => load(call) },
  'GET dataUpdateFunctionShowFormDef': {
    functionKinds: ['Update'],
    // Doesn't use `findRecord`: an unknown id gives `formData` null along with the definition and
    // defaults, instead of an error.
    run: (call) =>
      load(
        call,
        recordsOf(call, call.form).find(({ id }) => id === call.fields.dataId),
      ),
  },
  'GET dataShowFunctionFormDef': {
    functionKinds: ['Show'],
    run: (call) => {
      const record = recordsOf(call, call.form).find(({ id }) => id === call.fields.dataId)
      // Showing a record needs no defaults for input, so they are taken out of the reply.
      const { defaultFormData: _, ...reply } = load(call, record)
      return record && call.fn.isDocument ? { ...reply, pdfStream: storeDocument(call, record) } : reply
    },
  },
  /** A link that shows the record as a document to anyone who has it. */
  'GET share': {
    functionKinds: ['Show', 'Update'],
    run: (call) => {
      const { world, form, fields, request } = call
      if (!form.extra?.dataShare) refuse('该表单不允许分享')
      // Drawn with the rights of the user who shares, so the link shows what that user may see, in
      // its present state.
      const file = storeDocument(call, findRecord(call, fields.dataId))
      const url = new URL(`/kolt_rest/space/previewFormViewFile/${file}?type=2`, request.url)
      return { shortUrl: shorten(world, url.href, Number(fields.activeTime)) }
    },
  },
  'GET copyData': {
    functionKinds: ['Copy'],
    run: (call) => {
      // The copy is needed because the loop below overwrites values, which would otherwise change
      // the original record.
      const copy = structuredClone(findRecord(call, call.fields.copyDataId || call.fields.dataId))
      const fresh = defaultRecord(call, call.form)
      // The user can't correct read-only fields, so they get the values of a fresh record instead
      // of the copied ones.
      for (const field of fieldsOf(call.form.fields)) if (field.readOnly) copy.values[field.un] = fresh.values[field.un]!
      return { ...load(call), formData: asNew(toData(call, copy)) }
    },
  },
  /** Several whole records at once. */
  'GET queryData': {
    functionKinds: ['Show', 'Update', 'BatchUpdate'],
    // The replies keep the order of the requested ids. One unknown id makes the whole request
    // fail.
    run: (call) => ({ formDatas: (call.fields.formDataIds ?? '').split(',').map((id) => toData(call, findRecord(call, id))) }),
  },
} satisfies Commands
