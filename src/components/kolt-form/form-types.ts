/*
 * A form while it is open is an object, which `b-form` or `b-subform-row` draws (`form.view`):
 *
 *   FormModel                 what stands in the fields, and whether it passes
 *   RecordForm               that of a record; it does all work with the server, for its rows, too, which know it as `recordForm`
 *     .tasks                 what the server has still to say, and when it is asked
 *     .autoQuotes            how it is asked for records and the meaning of texts, and its answer written
 *     .computations          the same for sums
 *     .tables                the rows of its sub-forms
 *     .remoteChanges         what others have stored meanwhile
 *   RowForm                  that of one row
 *   form.followUps           what a value sets off
 *   form.quotes              quotes that the user runs himself
 *
 * The way of a value:
 *
 * 1. A field hands over what somebody enters (`input`), and tells when he has finished with it (`fieldLeft`). `inputLog` notes the moment.
 * 2. Formulas fill other fields at once (`calculate`). All else goes into the `tasks` (`addSearch`, `addQuote`, `pageComputed`), one for
 *    each row. They go out one request after the other, each with the form as it stands by then (`requestContextFor`).
 * 3. `applyResponse` writes what has come, but `findWritableChanges` leaves out what somebody has given since the question was set off. `updateVal`
 *    writes a field; rows are written by `writeRows` of their table, and the open one by its own form.
 * 4. What was written goes on as in 2, as far as its origin lets it (`requestsCausedBy`): from the moment of the question, and one round further.
 *
 * What got no answer is asked for once more before a save (`flush`). What others have stored comes in by `remoteChanges.merge`.
 */
import type { Cause, InputLog } from './input-log'
import type { Task } from './tasks'
import type { QuoteEntry } from '@/components/quote/entries'
import type { QuoteTarget } from '@/components/quote/quote-data'
import type { FieldValue, FormElementRecord, QuoteInfo, SubformColumn, SubformRow, SubformValue } from './types'

export type AnyElement = FormElementRecord | SubformColumn

/** Where a written value came from; it decides what the value sets off next. */
export type WriteOrigin = 'quote' | 'computed' | 'fuzzyQuote' | 'pda' | 'fireComputed'

/** What an answer speaks of. */
export interface RequestContext extends Cause {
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
  requestContext?: RequestContext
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

/** Quotes that the user runs himself. */
export interface FormQuotes {
  /** The quote button of a field. */
  run(item: AnyElement): unknown
  /** Without sources, all of its quotes. */
  clear(item: AnyElement, sources?: QuoteInfo['quoteArr']): unknown
  /** The form as records are chosen for it, once nothing is on its way that may change it; nothing when the row has gone. */
  target(item: AnyElement): Promise<QuoteTarget | undefined>
  /** Takes over what the user has chosen for a field, unless he has chosen something else by then; answers why the server refused. */
  applyChosen(item: AnyElement, functionId: string, chosen: QuoteEntry[], isWanted?: () => boolean): Promise<string>
  /** Other records suit these fields now: what was chosen from the former ones goes. A choice from the cards of a field leaves them there. */
  resetQuotes(names: string[], quote?: FillingQuote): void
}

/** The records under a field that a quote can take over into it. */
export interface QuoteCards {
  /** The form has other values now: other records may suit it. */
  refreshData(): Promise<void>
  renewDistances(): Promise<void>
  clearQuoteData(): void
  clearChosen(): void
  serialize(): unknown
  deserialize(standing: any): void
}

/** What fills a form on a handheld terminal. */
export interface Scanner {
  /** Waits until all that was scanned has arrived. */
  flush(): Promise<void>
  /** Tells whether a code is for the scanner. */
  takeScanned(un: string, text: string): boolean
  serialize(): unknown
  deserialize(standing: any): void
}

/** A form as it stands, as plain data. */
export interface SerializedForm {
  values: FieldValue[]
  tables: [un: string, standing: SerializedRows][]
  /** What was chosen from the cards of a field. */
  cards: [un: string, standing: unknown][]
  /** What was scanned and is not entered yet. */
  scanners: [un: string, standing: unknown][]
  /** Names of the fields that hold what a quote has brought. */
  quoted: string[]
  /** Names of the fields whose value has set off nothing yet. */
  unfollowed: string[]
  tasks: Task[]
  given: ReturnType<InputLog['serialize']>
}

/** The state of a form to which it may go back. */
export interface FormBefore extends SerializedForm {
  changed: string[]
}

/** What an answer of the server has for a sub-form. */
export type AnsweredRows = Partial<Omit<SubformValue, 'deleteDatas'>> & { deleteDatas?: { id?: string }[] }

/** The rows of a sub-form as they stand, as plain data. */
export interface SerializedRows {
  rows: SubformRow[]
  deleted: string[]
  /** Which quotes have brought rows, by their keys. */
  broughtBy: [key: string, functionId: string | undefined][]
  /** The numbers of the form with which they were worked out, by their names. */
  numbers: [un: string, value: unknown][]
  /** The cells of the open row whose value has set off nothing yet. */
  unfollowed: [un: string, key: string][]
}

/** A value of somebody else that would be lost, and where it stands. */
export interface Replaced {
  row?: string
  title: string
  value: FieldValue
}
