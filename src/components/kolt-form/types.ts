/** One value: the element's unique name, what is stored, what is shown. */
export interface FieldValue<S = any, R = any> {
  un: string
  sv: S
  rv: R
}

export type FormMode = 'New' | 'Update' | 'Show'

export interface FormElementDefinition {
  uniqueName: string
  elementName: string
  showName: string
  elementConfigJson?: string
}

export interface FormDefinition {
  uniqueName: string
  showName: string
  formElements: FormElementDefinition[]
  elDependence?: { beDependence?: Record<string, unknown>; staticDependence?: Record<string, unknown> }
  extra?: Record<string, unknown>
}

/** A record as the server stores it, or its defaults. */
export interface FormDataRecord {
  id?: string
  formId?: string
  version?: string | number | null
  formElements: FieldValue[]
  /** The versions of its rows, if the server lists them. */
  subFormRowNoVersion?: Record<string, unknown>
}

export interface FunctionRecord {
  id: string
  handlerName: string
  resourceId?: string
  showName?: string
  defaultFunc?: number | string | { key: number | string }
  /** JSON text of the function's configuration. */
  config?: string
}

/** Parameters from the page that contains the form. */
export interface ExtParam {
  isEdit: FormMode
  bizId: string
  functionId: string
  dataId?: string
  formId?: string
  functionResourceId?: string
  systemid?: string
  serviceId?: string
  /** Where the page was opened from: "outer_chain" for a shared list. */
  fromPage?: string
  /** "flow" in the affair record page. */
  from?: string
  penetrateElementsMap?: Record<string, unknown>
  isCopy?: boolean
  bpmDraft?: boolean
  /** The function's own mode, if the page only shows the record. */
  realIsEdit?: FormMode
  /** Increases when the page reloads the record. */
  refreshNum?: number
}

/** The settings of the form designer; each field type reads its own. */
export type ElementConfig = Record<string, any>

export interface FieldRights {
  canShow: boolean
  canEdit: boolean
  notNull: boolean
  dataMask: boolean
  duplicateCheck: boolean
  showTitle: boolean
  structure: 'top' | 'left'
  widthRate: string
  canShowQuote: boolean
  canNEW?: boolean
  canCOPY?: boolean
  canDELETE?: boolean
  canAPPEND?: boolean
}

export interface QuoteInfo {
  type: 'Auto' | 'Manual'
  icon: string
  functionId?: string
  fuzzyQuery?: boolean
  /** The sources, which open on their own page. */
  quoteArr?: { functionId: string; title: string }[]
  /** 1: the records are shown as cards below the field. */
  styleType?: number
  tileConfig?: Record<string, unknown>
}

export interface CalculateConfig {
  main_variable: string
  minor_variable: string
  main_formula: string
  minor_formula: string
}

/** One element of a form while it is open. */
export interface FormElementRecord {
  un: string
  elementName: string
  showName: string
  title: string
  elementConfig: ElementConfig
  formElements: FieldValue
  default?: { sv: any; rv: any }
  /** The user or the server has changed the value since the form was loaded. */
  changed: boolean
  /** The quote from which the user has selected records here, even if the field itself is empty. */
  takenFrom?: string
  funcInfo: FieldRights
  quoteInfo?: QuoteInfo
  /** Fields whose quote cards depend on this one. */
  triOtherWigQ?: string[]
  /** The server computes other fields from this one. */
  needComputed?: boolean
  penetrate?: boolean
  ocr?: FormElementRecord[]
  calculate?: CalculateConfig[]
  calculateName?: string
  showDetail?: boolean
  miniMapBind?: string
  hadBoundMiniMap?: boolean
  // sub-forms
  childWidget?: SubformColumn[]
  childWidgetMap?: Record<string, SubformColumn>
  rowCache?: SubformRow[]
  des?: string
  fixedRowHeight?: boolean
}

/** An element of a sub-form, which is also a column of its table. */
export interface SubformColumn extends FormElementRecord {
  isChild: true
  parentWidgetId: string
  colIndex: number
  /** In pixels, if configured. */
  width?: number
  letters: number
  hide: boolean
  required: boolean
  showImg?: boolean
  /** For an open row: the value was changed before the row was opened. */
  wasChanged?: boolean
  units?: string
  unitsPosition?: 'right'
  total?: boolean
  fixedLen?: number
  removePointZero?: boolean
}

export interface SubformCell {
  un: string
  changed: boolean
  /** The row is not stored yet. */
  isNew: boolean
  formElements: FieldValue
  /** The row's key while the form is open. */
  rowNoId: string
}
export type SubformRow = Record<string, SubformCell>

export interface SubformRowValue {
  formElements: FieldValue[]
  version?: string | number | null
  id?: string
}
export interface SubformValue {
  insertDatas: SubformRowValue[]
  updateDatas: SubformRowValue[]
  deleteDatas: { formElements: Pick<FieldValue, 'un' | 'sv'>[] }[]
  selectDatas: SubformRowValue[]
}

/** The form's values as all form endpoints accept them. */
export interface SavedFormRecord {
  formElements: (FieldValue | { un: string; rv: SubformValue })[]
  version: string | number | null
  hasQfPaymentPlugin: boolean
}

/** A quote function of the server that fills an element of this form. */
export interface QuoteFunctionRecord {
  id: string
  srcFormName: string
  /** JSON text. */
  config: string
}
