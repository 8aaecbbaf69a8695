/*
 * Turns a reservation into records that the form can store. `chosenValues` yields a sparse record
 * with just the user's choices, and `completeRecord` lays it over the form's defaults for a new
 * entry. `contactChange` instead builds an update that carries the `id` and contact values alone.
 * Both paths share `contactValues`, so a contact lands in the same fields either way.
 */
import { defaultRow } from '@/components/kolt-form/collected-values'
import type { FieldValue, FormElementRecord, SavedFormRecord } from '@/components/kolt-form/types'
import { valuesOf, type OpenForm } from './app'
import type { Contact } from './contacts'
import type { Good, Store, DeliveryMethod } from './goods'

/**
 * Suits fields where `sv` and `rv` are equal; the pull-downs differ, with a code or id in `sv` and
 * the name in `rv`.
 */
const toFieldValue = (un: string, value: unknown): FieldValue => ({ un, sv: value, rv: value })

/** The region and the street are only needed for parcels. */
const contactValues = (contact: Contact, isMail: boolean): FieldValue[] => [
  toFieldValue('inputbox0', contact.name),
  toFieldValue('cell_phone_number0', contact.phone),
  ...(isMail ? [toFieldValue('inputbox1', contact.fullAddress), toFieldValue('inputbox18', contact.address)] : []),
  toFieldValue('inputbox', contact.name),
  toFieldValue('cell_phone_number', contact.phone),
  toFieldValue('inputbox16', contact.recommender),
]

export interface Reservation {
  goods: Good[]
  store?: Store
  way: DeliveryMethod
  contact: Contact
}

/** The user's selection and contact, as form values. */
export function chosenValues({ goods, store, way, contact }: Reservation): SavedFormRecord {
  // Rows count from 1: the first good gets `sv` '{"rowNo":1}' and `rv` 1.
  const lines = goods.map(({ cells, num }, i) => ({
    formElements: [{ un: 'row_no', sv: JSON.stringify({ rowNo: i + 1 }), rv: i + 1 }, ...cells, toFieldValue('number', num)],
  }))
  const isMail = way === '邮寄'
  return {
    formElements: [
      { un: 'pull_down1', sv: isMail ? '2' : '1', rv: way },
      ...(store ? [{ un: 'pull_down', sv: store.id, rv: store.name }, toFieldValue('inputbox17', store.address)] : []),
      ...contactValues(contact, isMail),
      { un: 'subform', rv: { insertDatas: lines, updateDatas: [], deleteDatas: [], selectDatas: [] } },
    ],
    version: null,
    hasQfPaymentPlugin: false,
  }
}

/**
 * The result keeps the order and length of `all`, so an entry of `own` whose `un` is absent there
 * is dropped. The first match wins.
 */
const overlay = <V extends { un: string }>(all: V[], own: V[]): V[] => all.map((value) => own.find(({ un }) => un === value.un) ?? value)

/** The whole form with the user's values; the other fields keep their defaults. */
export function completeRecord(form: OpenForm, chosen: SavedFormRecord): SavedFormRecord {
  const record = valuesOf(form, { mode: 'New' })
  const defaultLine = defaultRow(form.list.find(({ un }) => un === 'subform') as FormElementRecord)
  // After the overlay, `subform` already holds the chosen lines, which still lack the columns the
  // user didn't set; each is filled from `defaultLine`.
  const formElements = overlay(record.formElements, chosen.formElements).map((value) => {
    if (value.un !== 'subform') return value
    const insertDatas = value.rv.insertDatas.map((line: { formElements: FieldValue[] }) => ({
      formElements: overlay(defaultLine, line.formElements),
    }))
    return { ...value, rv: { ...value.rv, insertDatas } }
  })
  return { ...record, formElements }
}

/**
 * Without `isMail`, the address fields are left out, not emptied.
 */
export function contactChange(form: OpenForm, contact: Contact, isMail: boolean): SavedFormRecord {
  const record = valuesOf(form, { mode: 'Update', onlyChanged: true })
  const formElements = record.formElements.filter(({ un }) => un === 'id')
  return { ...record, formElements: [...formElements, ...contactValues(contact, isMail)] }
}
