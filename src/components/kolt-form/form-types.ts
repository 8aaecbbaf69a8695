/*
 * An open form is an object, which `b-form` or `b-subform-row` renders (`form.view`):
 *
 *   FormModel                the values and their validation
 *   RecordForm               the form of a record; makes all requests, also for its rows, which refer to it as `recordForm`
 *     .tasks                 the queue of requests
 *     .autoQuotes            requests quotes and searches, and writes the responses
 *     .computations          the same for computed values
 *     .tables                the rows of the sub-forms
 *     .remoteChanges         what others save meanwhile
 *   RowForm                  the form of one row
 *   form.followUps           starts what depends on a changed value
 *   form.quotes              quotes that the user starts
 *
 * How a value is processed:
 *
 * 1. A field passes on the user's input (`input`), and reports when the user has left it (`fieldLeft`). `inputLog` records the time.
 * 2. Formulas fill other fields at once (`calculate`). Everything else becomes a task (`addSearch`, `addQuote`, `pageComputed`), one for
 *    each row. They are sent one after another, each with the form's current state (`requestContextFor`).
 * 3. `applyResponse` writes the response. `findWritableChanges` leaves out what the user has entered after the input that led to the
 *    request. `updateVal` writes a field, `writeRows` of the sub-form's table a row, and the form of an open row its own fields. If a
 *    number has changed, the formulas of that later input then run again, as if the response had arrived before it.
 * 4. A written value continues with step 2 if its origin allows it (`requestsCausedBy`), with the time of that input and the next round.
 *
 * Before a save, `flush` repeats requests without a response. `remoteChanges.merge` adds what others have saved.
 */
import type { Cause, InputLog } from './input-log'
import type { Task } from './tasks'
import type { QuoteEntry } from '@/components/quote/entries'
import type { QuoteTarget } from '@/components/quote/quote-data'
import type { FieldValue, FormElementRecord, QuoteInfo, SubformColumn, SubformRow, SubformValue } from './types'

export type AnyElement = FormElementRecord | SubformColumn

/** The source of a written value, which decides what the value triggers. */
export type WriteOrigin = 'quote' | 'computed' | 'fuzzyQuote' | 'pda' | 'fireComputed'

/** The state to which a response refers. */
export interface RequestContext extends Cause {
  /** In a request for several rows: the `since` of each, by row key. */
  sinceByRow?: Map<string | undefined, number>
  /** The field values at that time. */
  values?: FieldValue[]
  /** The sub-form rows in the request: a response identifies rows by their index there. */
  rows?: Record<string, SentRow[]>
}

/** The quote that fills a form. */
export interface FillingQuote {
  functionId: string
  /** Key of the field that it belongs to. */
  fireUn: string
  /** The user has selected the quoted records: for this row, or for the form. */
  byHand?: { row?: string; addsFiles: boolean }
  /** Indices of the response's rows that update existing rows, and of the new rows, by sub-form. */
  updateSubDatas?: Record<string, number[]>
  insertSubDatas?: Record<string, number[]>
}

export interface WriteExtra {
  requestContext?: RequestContext
  quote?: FillingQuote
  /** Whether a formula may fill this field. */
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
  /** Only a hint while the user fills in the form; doesn't prevent a save. */
  isHint?: boolean
  /** A format rule for new input; saved values may have another format. */
  isFormat?: boolean
}

/** Quotes that the user starts. */
export interface FormQuotes {
  /** Called by the quote button of a field. */
  run(item: AnyElement): unknown
  /** Clears what the field's quotes have filled in; without `sources`, that of all its quotes. */
  clear(item: AnyElement, sources?: QuoteInfo['quoteArr']): unknown
  /** The form's data for selecting records, after all pending requests; `undefined` if the row was deleted. */
  target(item: AnyElement): Promise<QuoteTarget | undefined>
  /** Fills the form from the selected records, unless `isWanted` has become false. Returns the reason if that failed. */
  applyChosen(item: AnyElement, functionId: string, chosen: QuoteEntry[], isWanted?: () => boolean): Promise<string>
  /**
   * Other records match these fields now: clears what was selected before. If the change is from a field's own cards, its selection stays.
   */
  resetQuotes(names: string[], quote?: FillingQuote): void
}

/** The records that a quote shows as cards below a field. */
export interface QuoteCards {
  /** Reloads the records, which depend on the form's values. */
  refreshData(): Promise<void>
  renewDistances(): Promise<void>
  clearQuoteData(): void
  clearChosen(): void
  serialize(): unknown
  deserialize(saved: any): void
}

/** Fills a form by scanning on a handheld terminal. */
export interface Scanner {
  /** Opens another row: after the codes that were scanned before, and before later ones. */
  changeRow(open: () => unknown): void
  /** Enters the code if the field is one of the scanner's; returns whether it is. */
  takeScanned(un: string, text: string): boolean
  serialize(): unknown
  deserialize(saved: any): void
}

export interface SerializedForm {
  values: FieldValue[]
  tables: [un: string, saved: SerializedRows][]
  /** What the user has selected from the cards of a field. */
  cards: [un: string, saved: unknown][]
  /** Scanned codes that aren't entered yet. */
  scanners: [un: string, saved: unknown][]
  /** Names of the fields that a quote has filled. */
  quoted: string[]
  /** Names of changed fields whose searches, quotes and formulas haven't started yet. */
  unfollowed: string[]
  tasks: Task[]
  given: ReturnType<InputLog['serialize']>
}

/** A state of the form that can be restored while it is open. */
export interface FormSnapshot extends SerializedForm {
  changed: string[]
}

/** The rows of a sub-form in a response. */
export type ResponseRows = Partial<Omit<SubformValue, 'deleteDatas'>> & { deleteDatas?: { id?: string }[] }

export interface SerializedRows {
  rows: SubformRow[]
  /** The columns that a quote has filled, for each row. Missing in states that an earlier version of the app has saved. */
  quoted?: string[][]
  deleted: string[]
  /** `SubformTable.creatingQuotes` */
  broughtBy: [key: string, functionId: string | undefined][]
  /** The cells of the open row whose follow-ups haven't run yet. */
  unfollowed: [un: string, key: string][]
  /** The key of a new row that is open without input. */
  untouched?: string
}

/** Another user's value that would be lost, and its field. */
export interface OverwrittenValue {
  row?: string
  title: string
  value: FieldValue
}
