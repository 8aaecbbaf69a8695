import type { MapPickupValue } from '@/utils/map-service'
import type { MissedQuote, MissedQuotes } from './missed'
import type { OptionLists } from './optionLists'
import type { OpenTasks } from './queue'
import type { QuoteEntry } from '@/components/quote/entries'
import type { QuoteTarget } from '@/components/quote/quote-data'
import type { RowForm } from './b-subform/tableRows'
import type { CollectOptions } from './collected-values'
import type {
  CalculateConfig,
  ExtParam,
  FieldValue,
  FormElementRecord,
  QuoteInfo,
  SavedFormRecord,
  SubformColumn,
  SubformRow,
  SubformRowValue,
  SubformValue,
} from './types'

export type AnyElement = FormElementRecord | SubformColumn

/** Where a written value came from; it decides what the value sets off next. */
export type WriteOrigin = 'quote' | 'computed' | 'fuzzyQuote' | 'pda' | 'revert' | 'fireComputed'

export interface WriteExtra {
  updateSubDatas?: Record<string, number[]>
  insertSubDatas?: Record<string, number[]>
  /** Key of the field whose quote wrote the value. */
  fireUn?: string
  isManual?: boolean
  /** Files join those that the quoting field holds. */
  addsFiles?: boolean
  functionId?: string
  /** Keys of fields that stay as they are. */
  keeps?: string[]
  /** Names of the fields that the same answer changes. */
  brings?: string[]
  /** Key of the row whose field was quoted by hand. */
  quotedRow?: string
  /** The rows of the sub-forms as the request had them: an answer names rows by their places there. */
  sentRows?: Record<string, SentRow[]>
  /** What stood in the fields of the form itself then. */
  sentValues?: FieldValue[]
}

export interface SentRow {
  key: string
  number: number
  values: FieldValue[]
}

export interface FieldRule {
  required?: boolean
  message: string
  trigger: ('change' | 'blur')[]
  validator?: (rule: unknown, value: unknown) => boolean
  /** Shown while the user fills the form in; it stops no save. */
  isAdvice?: boolean
  /** How a value has to look that is entered now: one that is stored may look otherwise. */
  isForm?: boolean
}

export interface OcrParam {
  inSubform?: boolean
  un: string
  ocrType: string
  front?: string
  back?: string
  successCallBack: () => void
  showToast: (text: string) => void
}

/** What a field finds in the form that holds it: the main form, or the form of one sub-form row. */
export interface FormHost {
  extParam: ExtParam
  formId?: string
  formData: Record<string, any>
  listMap: Record<string, AnyElement>
  numberElements: AnyElement[]
  calculateArray: FormElementRecord[]
  isSubform?: boolean
  /** A row between the other rows, not on a page of its own. */
  inline?: boolean
  actionFrom?: string
  /** Why a value does not pass, by field. */
  failures: Record<string, string>
  /** Texts that a field's quote offers for the typed one. */
  candidates: { un: string; list: string[] }
  /** Quotes that have brought nothing yet. */
  missed: MissedQuotes
  options: Pick<OptionLists, 'loads' | 'missing' | 'load'>
  isShow(): boolean
  /** The id of a field's control; its label has it too. */
  idOf(un: string): string
  pushRules(un: string, rules: FieldRule[]): void
  checkField(un: string, trigger?: 'change' | 'blur'): string
  /** A value entered by the user. */
  input(value: FieldValue, un: string): void
  /** The user has finished with the field: what depends on it follows. */
  fieldLeft(item: AnyElement): void
  updateFuzzy(item: AnyElement, chosen?: string): void
  triggerPenetrate(item: AnyElement): void
  formulasOf(item: AnyElement): CalculateConfig[]
  showCalculateInfo(item: AnyElement, formula: CalculateConfig): void
  updateVal(un: string, sv: any, rv: any, origin?: WriteOrigin, extra?: WriteExtra, isCalculate?: boolean): void
  pageComputed(item: AnyElement, rowNoId?: string, rowsDeleted?: boolean): void
  /** `keeps` names the fields that its answer leaves alone. */
  addQuote(item: AnyElement, rowNoId?: string, keeps?: string[]): void
  /** The quote of a changed field could not even begin. */
  quoteMissed(item: AnyElement): void
  quote(item: AnyElement): void
  /** Without sources, all of its quotes. */
  clearManualQuote(item: AnyElement, sources?: QuoteInfo['quoteArr']): void
  /** Waits until nothing is on its way that changes the form; `false`: it has been closed. */
  idle(): Promise<boolean>
  quoteTarget(item: AnyElement): Promise<QuoteTarget | undefined>
  takeChosen(item: AnyElement, functionId: string, chosen: QuoteEntry[], isWanted?: () => boolean): Promise<string>
  doTriOtherWigQ(names: string[]): void
  doOCR(param: OcrParam): Promise<void>
  mapGetLocation(un: string, loading: boolean): void
  hasMapInGetLocation(): boolean
  /** Where the ways of the map above the form lead to. */
  mapEnds: (MapPickupValue | undefined)[]
  /**
   * The form as it is once nothing is on its way that would change it; nothing when the user has to choose or has asked for
   * something else meanwhile.
   */
  snapshot(): Promise<FormBefore | undefined>
  /** Brings an earlier state back, with what has been entered since. */
  restore(before: FormBefore): void
  /** The fields that hold more than one value, by the element's name; the quote cards as "quote-" and the name. */
  fields: Map<string, FieldComponent>
}

/** The form of a record, around those of its rows. */
export interface MainForm extends FormHost {
  /** The elements that stay in view while codes are scanned into them. */
  scanned?: string[]
  getFormData(): SavedFormRecord
  /** Whether somebody else has changed the record, or deleted it, since it was read: the user hears of it. */
  isOutdated(): Promise<boolean>
}

/** A form as it stands, as plain data. What is optional older apps have not kept. */
export interface StandingForm {
  values: FieldValue[]
  /** What the fields with more than one value hold. */
  tables: [un: string, standing: unknown][]
  /** Names of the fields that hold what a quote has brought. */
  quoted?: string[]
  missed?: MissedQuote[]
  /** Names of the fields whose value has set off nothing yet. */
  unfollowed?: string[]
  openTasks?: OpenTasks
}

/** The state of a form to which it may go back. */
export interface FormBefore extends StandingForm {
  changed: string[]
  entered: [un: string, value: FieldValue][]
}

/** The rows of a sub-form as they stand, as plain data. */
export interface StandingRows {
  rows: SubformRow[]
  deleted: string[]
  /** Which quotes have brought rows, by their keys. */
  broughtBy?: [key: string, functionId: string | undefined][]
  /** The cells of the open row whose value has set off nothing yet. */
  unfollowed?: { key: string; columns: string[] }
}

/** What the form asks of the table of a sub-form, of the quote cards under a field, and of the scanner. */
export interface FieldComponent {
  getFormData?(options: CollectOptions): SubformValue
  reRenderSubform?(value: SubformValue, origin?: WriteOrigin, extra?: WriteExtra): void
  getRowNoByRowNoId?(rowNoId: string): number | undefined
  sentRows?(): SentRow[]
  /** How many rows would be lost that this quote, from outside the table, has not brought itself. */
  ownRows?(extra: WriteExtra): number
  /** The form of the row that is open. */
  openForm?(): RowForm | undefined
  standing?(): unknown
  bringBack?(standing: any): void
  /** Takes over what others have made of the rows since `before`. */
  takeNewer?(newer: SubformRowValue[], before: SubformRowValue[]): void
  takeIds?(ids: Map<string, string>): void
  /** The numbers of the rows that the user has changed and others have deleted since `before`. */
  rowsLost?(newer: SubformRowValue[], before: SubformRowValue[]): number[]
  refreshData?(): void
  addBelow?(row: string): string | undefined
  deleteRows?(rows: string[]): void
  /** Empties a column in a row, or without one drops all rows. */
  empty?(row?: string, column?: string): void
  refreshData?(): Promise<void>
  clearQuoteData?(): void
  clearChosen?(): void
  /** Waits until all that was scanned has arrived. */
  settle?(): Promise<void>
  /** Tells whether a code is for the scanner. */
  takeScanned?(un: string, text: string): boolean
}
