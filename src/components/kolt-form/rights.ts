/*
 * Turns the settings of the function through which a form is opened into rights for each field,
 * and lays out the visible fields in rows. The lists of field keys are unpacked once into one
 * rights object, which is then looked up for each field or sub-form column to give its own set of
 * flags. The widths come last, because they read the visibility from those flags and write their
 * result back into them.
 */
import { unitSettings } from './b-number/number'
import { isDataField, readSettings } from './formUtils'
import type { ExtParam, FieldRights, FormElementRecord, FunctionRecord, SubformColumn } from './types'

type Ability = 'NEW' | 'COPY' | 'DELETE' | 'APPEND'

interface FunctionConfig {
  editable?: string
  required?: string
  displayable?: string
  dataMask?: string
  duplicateCheck?: string
  subConfig?: Record<string, { required?: boolean; subAbility?: Ability[] }>
  widthRate?: Record<string, string>
  fieldStructure?: Record<string, 'top' | 'left'>
  showTitle?: Record<string, boolean>
  formId?: string
  viewId?: string
}

/** What the function through which a form is opened allows, by field key. */
export interface FunctionRights {
  system: boolean
  editable: string[]
  required: string[]
  displayable: string[]
  dataMask: string[]
  duplicateCheck: string[]
  subConfig: FunctionConfig['subConfig']
  widthRate: Record<string, string>
  fieldStructure: Record<string, 'top' | 'left'>
  showTitle: Record<string, boolean>
  formId?: string
}

/**
 * A missing or null flag counts as a system function, just like 1 or "1". In a flow the flag may
 * be wrapped in an object, and then its `key` decides.
 */
export function readRights(functionData: Partial<FunctionRecord>, extParam: ExtParam): FunctionRights {
  const config = readSettings<FunctionConfig>(functionData.config)
  const { defaultFunc } = functionData
  const flag = extParam.from === 'flow' && typeof defaultFunc === 'object' ? defaultFunc?.key : defaultFunc
  // Without the filter an empty text would give one empty key instead of an empty list.
  const keys = (text = '') => text.split(',').filter(Boolean)
  return {
    system: flag === undefined || flag === null || String(flag) === '1',
    editable: keys(config.editable),
    required: keys(config.required),
    displayable: keys(config.displayable),
    dataMask: keys(config.dataMask),
    duplicateCheck: keys(config.duplicateCheck),
    subConfig: config.subConfig,
    widthRate: config.widthRate ?? {},
    fieldStructure: config.fieldStructure ?? {},
    showTitle: config.showTitle ?? {},
    formId: config.formId,
  }
}

/** A field's key: its unique name, in a sub-form "subform.field". */
export const fieldKey = (item: { un: string; parentWidgetId?: string }): string =>
  item.parentWidgetId ? `${item.parentWidgetId}.${item.un}` : item.un

/** A number with its unit needs half a row at least. */
const needsRoom = ({ elementName, elementConfig }: FormElementRecord): boolean => Boolean(unitSettings(elementName, elementConfig).units)

type RatedField = Pick<FormElementRecord, 'un' | 'elementName' | 'quoteInfo'> & { parentWidgetId?: string }

/**
 * The order matters: rights are granted first, then display mode withdraws editing and row
 * abilities, and the quote is judged last by what is left.
 */
export function functionInfo(item: RatedField, rights: FunctionRights, isShow: boolean): FieldRights {
  const key = fieldKey(item)
  const isSubform = item.elementName === 'subform'
  const info: FieldRights = {
    canEdit: true,
    notNull: false,
    canShow: true,
    dataMask: false,
    duplicateCheck: false,
    showTitle: rights.showTitle[key] !== false,
    structure: rights.fieldStructure[key] ?? 'top',
    widthRate: '100%',
    canShowQuote: false,
  }
  const abilities = new Set<Ability>()
  const all: Ability[] = ['NEW', 'COPY', 'DELETE', 'APPEND']
  if (rights.system) all.forEach((ability) => abilities.add(ability))
  else {
    const isRowNo = item.elementName === 'row_no'
    // A sub-form also counts as listed when one of its columns is. The dot keeps "sub1" from
    // matching "sub10.name".
    const within = (keys: string[]) => isSubform && keys.some((it) => it.startsWith(`${key}.`))
    info.canEdit = !isRowNo && (rights.editable.includes(key) || within(rights.editable))
    info.canShow = isRowNo || rights.displayable.includes(key) || within(rights.displayable)
    info.notNull = !isRowNo && rights.required.includes(key)
    info.dataMask = !isRowNo && rights.dataMask.includes(key)
    info.duplicateCheck = !isRowNo && rights.duplicateCheck.includes(key)
    const own = rights.subConfig?.[item.un]
    // The sub-form's own entry overrides the list of required keys, even when it leaves `required`
    // out.
    if (isSubform && own) info.notNull = Boolean(own.required)
    // Without any `subConfig` every ability is granted; if there is one that lacks this sub-form,
    // none is.
    const granted = rights.subConfig ? (own?.subAbility ?? []) : all
    granted.forEach((ability) => abilities.add(ability))
  }
  if (isShow) {
    info.canEdit = false
    abilities.clear()
  }
  if (isSubform) for (const ability of all) info[`can${ability}`] = abilities.has(ability)
  if (info.canEdit && item.quoteInfo) {
    info.canShowQuote = true
    // A manual quote fills the field from chosen records, so typing is blocked while the quote
    // stays available.
    if (item.quoteInfo.type === 'Manual') info.canEdit = false
  }
  return info
}

/** Fields that share a row have equal widths; the configured widths only decide which ones fit together. */
export function setFieldWidths(widthRate: Record<string, string>, items: (FormElementRecord | SubformColumn)[], miniMapUn = ''): void {
  const rows: FormElementRecord[][] = []
  // Starts as if a row were full, so that the first visible field opens one. Widths 50, 50, 50
  // give two rows: the first two fields get 50% each, the third 100%.
  let sum = 100
  for (const item of items) {
    if (!item.funcInfo.canShow || !isDataField(item.un)) continue
    const width = item.un === miniMapUn ? 100 : parseInt(widthRate[fieldKey(item as SubformColumn)] ?? '100') || 100
    // A third field would push the widths below half, so a row of two takes no more if any field
    // involved has a unit.
    const isFull = Number(rows.at(-1)?.length) > 1 && [...rows.at(-1)!, item].some(needsRoom)
    if (width === 100 || sum + width > 100 || isFull) {
      rows.push([item])
      sum = width
    } else {
      rows.at(-1)!.push(item)
      sum += width
    }
  }
  for (const row of rows) row.forEach((item) => (item.funcInfo.widthRate = `${100 / row.length}%`))
}
