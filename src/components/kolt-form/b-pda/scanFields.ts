import { isEmpty } from '../collected-values'
import { isDataField, parseJson } from '../formUtils'
import type { AnyElement } from '../form-types'
import type { FieldValue, SavedFormRecord } from '../types'

interface ScanConfig {
  fieldName: string
  relationFieldName?: string | null
  isAutoNext?: boolean
  isSole?: boolean
  formula?: string
  isValid?: boolean
}

/** A field for scanned codes, and the field that counts them. */
export interface ScanField {
  /** As in the settings: "inputbox1", in a sub-form "subform1.inputbox1". */
  un: string
  subform?: string
  content: AnyElement
  counter?: AnyElement
  autoJump2Next: boolean
  /** Each code can be in one row only. */
  isSole: boolean
  /** The server checks each code. */
  needValid: boolean
}

/** The fields that the user may fill by scanning, in the order of the settings. */
export function readScanFields(settings: unknown, listMap: Record<string, AnyElement>): ScanField[] {
  const find = (name?: string | null): AnyElement | undefined => {
    const [own = '', child] = (name ?? '').split('.')
    const item = listMap[own]
    return child ? (item as { childWidgetMap?: Record<string, AnyElement> } | undefined)?.childWidgetMap?.[child] : item
  }
  return parseJson<ScanConfig[]>(settings, []).flatMap((entry) => {
    const content = find(entry.fieldName)
    if (!entry.isValid || !content?.funcInfo.canEdit) return []
    return {
      un: entry.fieldName,
      subform: entry.fieldName.includes('.') ? entry.fieldName.split('.')[0] : undefined,
      content,
      counter: find(entry.relationFieldName),
      autoJump2Next: Boolean(entry.isAutoNext),
      isSole: Boolean(entry.isSole),
      needValid: Boolean(entry.formula),
    }
  })
}

/** Index of the first field where a code overwrites no input. */
export const firstToFill = (fields: ScanField[]): number =>
  Math.max(
    0,
    fields.findIndex(({ subform, counter, content }) => subform || counter || isEmpty(content.formElements.rv)),
  )

/** The values with some of them replaced, or added. */
export const replaced = (values: FieldValue[], by: FieldValue[]): FieldValue[] => [
  ...values.filter(({ un }) => !by.some((value) => value.un === un)),
  ...by,
]

/** The form as it would be with the scanned values, for the server to check; `row` has the other values of their row. */
export function withScanned(record: SavedFormRecord, scanned: FieldValue[], subform?: string, row: FieldValue[] = []): SavedFormRecord {
  const formElements = replaced(
    row.filter(({ un }) => isDataField(un)),
    scanned,
  )
  const own = subform ? [{ un: subform, sv: null, rv: { insertDatas: [{ formElements }] } }] : scanned
  return { ...record, formElements: replaced(record.formElements as FieldValue[], own) }
}
