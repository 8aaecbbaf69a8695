/*
 * The way of a value through a form, or through the form of a row:
 *
 * 1. A field hands over what somebody enters (`input`), and tells when he has finished with it (`fieldLeft`). `giving` notes the moment.
 * 2. Formulas fill other fields at once (`calculate`). All else goes into the `tasks` of the main form (`addSearch`, `addQuote`,
 *    `pageComputed`), one for each row. They go out one request after the other, each with the form as it stands by then (`ask`).
 * 3. `takeAnswer` writes what has come, but `writtenBy` leaves out what somebody has given since the question was set off. `updateVal`
 *    writes a field; rows are written by `writeRows` of their table, and the open one by its own form.
 * 4. What was written goes on as in 2, as far as its origin lets it (`setOffBy`): from the moment of the question, and one round further.
 *
 * What got no answer is asked for once more before a save (`settle`). What others have stored comes in by `newer.take`.
 */
import type { Page } from '@/shell/page'
import type { MapPickupValue } from '@/utils/map-service'
import type { Cause, Giving } from './giving'
import type { OptionLists } from './optionLists'
import type { Asking, FormTasks, Task } from './tasks'
import type { QuoteEntry } from '@/components/quote/entries'
import type { QuoteTarget } from '@/components/quote/quote-data'
import type { CollectOptions } from './collected-values'
import type {
  CalculateConfig,
  ExtParam,
  FieldValue,
  FormDataRecord,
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
export type WriteOrigin = 'quote' | 'computed' | 'fuzzyQuote' | 'pda' | 'fireComputed'

/** What an answer speaks of. */
export interface Question extends Cause {
  /** Of a question about several rows: when somebody has set it off in each, by their keys. */
  sinceIn?: Map<string | undefined, number>
  /** What stood in the fields then. */
  values?: FieldValue[]
  /** The rows of the sub-forms as the request had them: an answer names rows by their places there. */
  rows?: Record<string, SentRow[]>
}

/** The quote that fills a form. */
export interface FillingQuote {
  functionId: string
  /** Key of the field that it belongs to. */
  fireUn: string
  /** The user has chosen what it brings: for this row, or for the form. */
  byHand?: { row?: string; addsFiles: boolean }
  /** Which rows of its answer fill those that are there, and which ones are new, by the sub-forms. */
  updateSubDatas?: Record<string, number[]>
  insertSubDatas?: Record<string, number[]>
}

export interface WriteExtra {
  question?: Question
  quote?: FillingQuote
  /** Whether a formula may fill a field with what follows from the value. */
  mayFill?: (un: string) => boolean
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
  giving: Giving
  /** What the server has still to say. */
  tasks: FormTasks
  options: Pick<OptionLists, 'loads' | 'missing' | 'load'>
  isShow(): boolean
  /** The id of a field's control; its label has it too. */
  idOf(un: string): string
  pushRules(un: string, rules: FieldRule[]): void
  checkField(un: string, trigger?: 'change' | 'blur'): string
  /** Somebody gives a field its value, or is about to. */
  noteGiven(item: AnyElement): void
  /** A value entered by the user. */
  input(value: FieldValue, un: string): void
  /** The user has finished with the field: what depends on it follows. */
  fieldLeft(item: AnyElement): void
  triggerPenetrate(item: AnyElement): void
  formulasOf(item: AnyElement): CalculateConfig[]
  showCalculateInfo(item: AnyElement, formula: CalculateConfig): void
  updateVal(un: string, sv: any, rv: any, origin?: WriteOrigin, extra?: WriteExtra): void
  pageComputed(item: AnyElement, rowNoId?: string, rowsDeleted?: true): void
  addQuote(item: AnyElement, rowNoId?: string): void
  /** Asks what the text of a field means. */
  addSearch(item: AnyElement): void
  quotes: FormQuotes
  /** Waits until nothing is on its way that changes the form; `false`: it has been closed. */
  idle(): Promise<boolean>
  doOCR(param: OcrParam): Promise<void>
  mapGetLocation(un: string, loading: boolean): void
  hasMapInGetLocation(): boolean
  /** Where the ways of the map above the form lead to. */
  mapEnds: (MapPickupValue | undefined)[]
  states: {
    snapshot(): Promise<FormBefore | undefined>
    restore(before: FormBefore): void
  }
  /** The fields that hold more than one value, by the element's name; also by `cardsKey` and `inlineKey`. */
  fields: Map<string, FieldComponent>
}

/** Quotes that the user runs himself. */
export interface FormQuotes {
  /** The quote button of a field. */
  run(item: AnyElement): unknown
  /** Without sources, all of its quotes. */
  clear(item: AnyElement, sources?: QuoteInfo['quoteArr']): unknown
  /** The form as records are chosen for it, once nothing is on its way that may change it; nothing when the row has gone. */
  target(item: AnyElement): Promise<QuoteTarget | undefined>
  /** Takes over what the user has chosen for a field, unless he has chosen something else by then; answers why the server refused. */
  take(item: AnyElement, functionId: string, chosen: QuoteEntry[], isWanted?: () => boolean): Promise<string>
  /** Other records suit these fields now: what was chosen from the former ones goes. A choice from the cards of a field leaves them there. */
  renew(names: string[], quote?: FillingQuote): void
}

/** The form of a record, around those of its rows. */
export interface MainForm extends FormHost, Asking {
  /** As it is drawn, and as it is stored by now. */
  record: Partial<FormDataRecord>
  readStored?: () => Promise<FormDataRecord | undefined>
  /** The elements that stay in view while codes are scanned into them. */
  scanned?: string[]
  getFormData(): SavedFormRecord
  newer: {
    catchUp(): Promise<boolean>
    noteRefusal(words: string): Promise<void>
  }
}

/** A form as it stands, as plain data. */
export interface StandingForm {
  values: FieldValue[]
  /** What the fields with more than one value hold. */
  tables: [un: string, standing: unknown][]
  /** Names of the fields that hold what a quote has brought. */
  quoted: string[]
  /** Names of the fields whose value has set off nothing yet. */
  unfollowed: string[]
  tasks: Task[]
  given: ReturnType<Giving['standing']>
}

/** The state of a form to which it may go back. */
export interface FormBefore extends StandingForm {
  changed: string[]
}

/** What an answer of the server has for a sub-form. */
export type AnsweredRows = Partial<Omit<SubformValue, 'deleteDatas'>> & { deleteDatas?: { id?: string }[] }

/** The rows of a sub-form as they stand, as plain data. */
export interface StandingRows {
  rows: SubformRow[]
  deleted: string[]
  /** Which quotes have brought rows, by their keys. */
  broughtBy: [key: string, functionId: string | undefined][]
  /** The numbers of the form with which they were worked out, by their names. */
  numbers: [un: string, value: unknown][]
  /** The cells of the open row whose value has set off nothing yet. */
  unfollowed: [un: string, key: string][]
}

/** The form in which a row is open. */
export interface RowForm extends Pick<Page, 'uploads'>, Pick<FormHost, 'listMap' | 'updateVal'> {
  values(): FieldValue[]
  isQuoted(un: string): boolean
  unfollowed(): string[]
  takeAnswer(values: FieldValue[], origin?: WriteOrigin, extra?: WriteExtra): void
}

/** A value of somebody else that would be lost, and where it stands. */
export interface Replaced {
  row?: string
  title: string
  value: FieldValue
}

/** What the form asks of the table of a sub-form, of the quote cards under a field, and of the scanner. */
export interface FieldComponent {
  getFormData?(options: CollectOptions): SubformValue
  reRenderSubform?(value: AnsweredRows | null | undefined, origin?: WriteOrigin, extra?: WriteExtra): void
  getRowNoByRowNoId?(rowNoId?: string): number | undefined
  /** A number of the form has changed. */
  followNumber?(item: AnyElement): void
  sentRows?(): SentRow[]
  /** How many rows would be lost that this quote, from outside the table, has not brought itself. */
  ownRows?(quote: FillingQuote): number
  /** The row that is open, or about to open. */
  openRow?: object
  /** Its form. */
  openForm?(): RowForm | undefined
  rowForm?(key: string): RowForm | undefined
  followTyped?(un: string, key: string): void
  standing?(): unknown
  bringBack?(standing: any): void
  /** Takes over what others have made of the rows since `before`. */
  takeNewer?(newer: SubformRowValue[], before: SubformRowValue[]): void
  takeIds?(ids: Map<string, string>): void
  /** What the rows are called that the user has changed and others have deleted since `before`. */
  rowsLost?(newer: SubformRowValue[], before: SubformRowValue[]): string[]
  /** What others have written into its cells since `before`, and the user has replaced. */
  replaced?(newer: SubformRowValue[], before: SubformRowValue[]): Replaced[]
  rowBelow?(row: string): string | undefined
  /** Adds one above a row, or at the end. */
  addAbove?(row?: string): string | undefined
  deleteRows?(rows: string[]): void
  /** Empties a column in a row, or without one drops all rows. */
  empty?(row?: string, column?: string): void
  refreshData?(): Promise<void>
  clearQuoteData?(): void
  renewDistances?(): Promise<void>
  clearChosen?(): void
  /** Waits until all that was scanned has arrived. */
  settle?(): Promise<void>
  /** Tells whether a code is for the scanner. */
  takeScanned?(un: string, text: string): boolean
}
