/*
 * Keeps form records in memory and converts them between sample data by field name, stored values
 * by `un`, and the `un`/`sv`/`rv` lists of the API. The first request for a form's records builds
 * them from its samples, each going through `newRecord`, `compute` and `store`. A record has an
 * empty id until `store` numbers it, gives it ids and appends it. Lists and records are handed out
 * by reference, so a change by a caller changes the stored data.
 */
import dayjs from 'dayjs'
import type { FieldValue, SubformRowValue } from '../../src/components/kolt-form/types'
import { perWorld, type Call } from '../core'
import type { Field, Fields, Row, FormRecord, Tenant, Value, Values } from './fields'
import type { Form, RecordReader } from './form'
import { lockPermanently } from './locks'

/**
 * One shared object stands for all missing values, so replace a value in a record instead of
 * changing its `sv` or `rv` in place.
 */
const nothing: Value = { sv: null, rv: null }
const now = () => dayjs().format('YYYY-MM-DD HH:mm:ss')
export const isSubform = (field: Field): field is Field & { fields: Fields } => Boolean(field.fields)
export const fieldsOf = (fields: Fields): Field[] => Object.values(fields)

const tables = perWorld(() => new Map<string, FormRecord[]>())

/** The records of a form in an enterprise, oldest first. */
export function recordsOf(tenant: Tenant, form: Form): FormRecord[] {
  const recordsByForm = tables(tenant.world)
  const name = `${tenant.unit.id}/${form.id}`
  if (!recordsByForm.has(name)) {
    const samples = form.samples(tenant)
    // The empty list must be registered before the loop: `store` calls `recordsOf` again and would
    // otherwise start building the samples anew without end.
    recordsByForm.set(name, [])
    for (const [i, sample] of samples.entries()) {
      // Three samples are dated 21, 14 and 7 hours before midnight. The dates must be set before
      // `store`, because auto-numbers contain the day of creation.
      const record = newRecord(tenant, form, sample)
      // Always before today, at any time of the day.
      record.created = record.modified = dayjs()
        .startOf('day')
        .subtract((samples.length - i) * 7, 'hour')
        .format('YYYY-MM-DD HH:mm:ss')
      compute(tenant, form, record)
      store(tenant, form, record)
    }
    // `row` counts from the end, so 1 is the newest sample. This runs after the loop because the
    // lock needs the id that `store` gave.
    const busy = form.lockedSample && recordsByForm.get(name)!.at(-form.lockedSample.row)
    if (busy) lockPermanently(tenant, busy.id, form.lockedSample!.name)
  }
  return recordsByForm.get(name)!
}

function encodeAll(fields: Fields, sample: Record<string, unknown>, tenant: Tenant): Values {
  const values: Values = {}
  for (const [name, field] of Object.entries(fields)) {
    // Sample data uses field names, stored values use `un`. A missing entry becomes `nothing`,
    // while an explicit null still goes through `encode`.
    if (!isSubform(field)) values[field.un] = sample[name] === undefined ? nothing : field.encode(sample[name], tenant)
  }
  return values
}

/** A record that isn't stored yet, from values in the format of the sample data. */
export function newRecord(tenant: Tenant, form: Form, sample: Record<string, unknown>): FormRecord {
  const rows: FormRecord['rows'] = {}
  for (const [name, field] of Object.entries<Field>(form.fields)) {
    if (!isSubform(field)) continue
    // A sub-form without sample rows still gets an empty list; `compute` and `toTriples` rely on
    // the list being there.
    const list = (sample[name] ?? []) as Record<string, unknown>[]
    rows[field.un] = list.map((row) => newRow(encodeAll(field.fields, row, tenant)))
  }
  return { ...newRow(encodeAll(form.fields, sample, tenant)), rows, created: now(), modified: now() }
}
export const newRow = (values: Values): Row => ({ id: '', version: 1, values })

export function store(tenant: Tenant, form: Form, record: FormRecord): void {
  const records = recordsOf(tenant, form)
  // Numbering comes before the push, so a provisional number from `defaultRecord` isn't counted as
  // taken, which would skip a number.
  numberRecord(form, record, records)
  giveIds(tenant, record)
  records.push(record)
}
export function giveIds({ world }: Tenant, record: FormRecord): void {
  // Existing ids are kept, so this can run again after rows were added and fills just the new
  // ones.
  for (const row of [record, ...Object.values(record.rows).flat()]) row.id ||= world.newId()
}

const starts = (fields: Fields, call: Call) =>
  Object.fromEntries(Object.entries(fields).map(([name, { defaultValue }]) => [name, defaultValue?.(call)]))

/** A new record with its default values, and one new row in each sub-form. */
export function defaultRecord(call: Call, form: Form): FormRecord {
  // Fields without a default yield undefined, which `encodeAll` turns into `nothing`. The
  // undefined entries of sub-forms are replaced in the next step.
  const sample: Record<string, unknown> = starts(form.fields, call)
  for (const [name, field] of Object.entries<Field>(form.fields)) if (isSubform(field)) sample[name] = [starts(field.fields, call)]
  const record = newRecord(call, form, sample)
  // This number is a preview. The record isn't stored, so two open forms may show the same one
  // until `store` numbers them.
  numberRecord(form, record, recordsOf(call, form))
  return record
}

/** Gives the next numbers to the auto-number fields. */
export function numberRecord(form: Form, record: FormRecord, others: FormRecord[]): void {
  for (const { elementName, un, config } of fieldsOf(form.fields)) {
    if (elementName !== 'auto_number') continue
    const { begin, incrementRule } = config(form.key).numbering_rule
    // The prefix contains the day of creation, so numbers of other days don't match it and
    // counting restarts at 1 each day.
    const prefix = `${begin[0].value}-${dayjs(record.created).format('YYYYMMDD')}-`
    const last = others
      .map(({ values }) => String(values[un]?.sv ?? ''))
      .filter((text) => text.startsWith(prefix))
      .map((text) => Number(text.slice(prefix.length)))
    // With 0002 and 0007 taken and a length of 4, the next number is 0008: gaps aren't filled.
    // Without others the 0 makes it 0001, and a number longer than the length isn't cut.
    const text = prefix + String(Math.max(0, ...last) + 1).padStart(incrementRule.length, '0')
    record.values[un] = { sv: text, rv: text }
  }
}

/** Row id → version, of all sub-forms. */
export const rowVersions = ({ rows }: FormRecord): Record<string, number> =>
  Object.fromEntries(
    Object.values(rows)
      .flat()
      .map(({ id, version }) => [id, version]),
  )

export const touch = (record: FormRecord): void => {
  record.version++
  record.modified = now()
}

/** Reads a record, or a row of it, by the names of its fields. */
export function reader(form: Form, record: FormRecord): RecordReader {
  // Values are looked up at each call, not copied, so a reader also sees fields that `compute`
  // fills after the reader was made.
  const read = (fields: Fields, values: Values): RecordReader => {
    const valueOf = (name: string) => values[fields[name]!.un]?.rv
    return {
      text: (name) => String(valueOf(name) ?? ''),
      number: (name) => Number(valueOf(name)) || 0,
      rows: (name) => {
        const field = fields[name]!
        return (record.rows[field.un] ?? []).map((row) => read(field.fields!, row.values))
      },
    }
  }
  return read(form.fields, record.values)
}

/** Calculates all computed fields; those of rows first, because totals depend on them. */
export function compute(tenant: Tenant, form: Form, record: FormRecord): void {
  // The hook runs first, so that the calculations see what it changes in the record.
  form.beforeSave?.(tenant, record)
  const main = reader(form, record)
  const run = (fields: Fields, values: Values, read: RecordReader) => {
    // Fields are calculated in the order of the form, so one that uses another computed field of
    // the same level must come after it.
    for (const field of fieldsOf(fields)) {
      if (!field.compute) continue
      // A name with a dot gives one number for each row: amounts of 2 and 3 in a sub-form call
      // `compute(2, 3)`. A plain name gives the single value of the row or record being
      // calculated.
      const numbers = field.from!.flatMap((name) => {
        const [own = '', child] = name.split('.')
        return child ? main.rows(own).map((row) => row.number(child)) : [read.number(own)]
      })
      values[field.un] = field.encode(field.compute(...numbers), tenant)
    }
  }
  for (const [name, field] of Object.entries<Field>(form.fields)) {
    if (!isSubform(field)) continue
    const readers = main.rows(name)
    record.rows[field.un]!.forEach((row, i) => run(field.fields, row.values, readers[i]!))
  }
  run(form.fields, record.values, main)
}

const toFieldValue = (un: string, { sv, rv }: Value = nothing): FieldValue => ({ un, sv, rv })
const plain = (un: string, value: unknown) => toFieldValue(un, { sv: value, rv: value })

/** The values of the fields that a function shows, in the format of the API. */
export function toTriples(form: Form, record: FormRecord, shows: (key: string) => boolean): FieldValue[] {
  const own = fieldsOf(form.fields)
    .filter(({ un }) => shows(un))
    .map((field) => {
      if (!isSubform(field)) return toFieldValue(field.un, record.values[field.un])
      // A column of a sub-form has its own key, made of both `un`s, and can be hidden while the
      // sub-form itself is shown.
      const visible = fieldsOf(field.fields).filter(({ un }) => shows(`${field.un}.${un}`))
      const selectDatas = record.rows[field.un]!.map((row, i) => toRow(row, i, visible))
      return toFieldValue(field.un, { sv: null, rv: { selectDatas } })
    })
  return [plain('id', record.id), plain('gmt_create', record.created), plain('gmt_modified', record.modified), ...own]
}

export function toRow(row: Row, position: number, fields: Field[]): SubformRowValue {
  // Positions start at 0 but row numbers at 1. An empty id is sent as null, which `idOf` reads
  // back as an empty string, the sign of a new row.
  const { id, version, values } = row
  const number = position + 1
  return {
    version,
    formElements: [
      plain('id', id || null),
      plain('version', version),
      toFieldValue('row_no', { sv: JSON.stringify({ rowNo: number }), rv: number }),
      ...fields.map(({ un }) => toFieldValue(un, values[un])),
    ],
  }
}
