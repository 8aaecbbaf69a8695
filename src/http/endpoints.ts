/** Default parameters win over what the caller gives. */
export type EndpointEntry = readonly [name: string, path: string, subGroup?: string, defaults?: Readonly<Record<string, unknown>>]

/** How the answer of a row is read. */
export interface Reading {
  asItCame?: boolean
  asList?: boolean
  asRecord?: boolean
}
const readings = new WeakMap<EndpointEntry, Reading>()
export const readingOf = (row: EndpointEntry): Reading => readings.get(row) ?? {}
function read<Row extends EndpointEntry>(row: Row, reading: Reading): Row {
  readings.set(row, { ...readingOf(row), ...reading })
  return row
}
/** A row whose answer, or a part of it, is sent back as a whole: it stays as it came, so that `null` goes back as `null`. */
export const asItCame = <const Row extends EndpointEntry>(row: Row): Row => read(row, { asItCame: true })
/** A row that answers a list: a server that holds nothing for it may answer nothing. */
export const asList = <const Row extends EndpointEntry>(row: Row): Row => read(row, { asList: true })
/**
 * A row that answers what a page is about: a server that no longer has it may answer nothing, which counts as a refusal. Where the
 * path has just one value, that is the `id` of an answer without one.
 */
export const asRecord = <const Row extends EndpointEntry>(row: Row): Row => read(row, { asRecord: true })

export interface EndpointGroup {
  gets: readonly EndpointEntry[]
  posts: readonly EndpointEntry[]
}

/** A record; a list is sent as JSON, unchanged. */
export type CallParameters = object | null
/** Fill "{0}", "{1}" … of the row's path; a text is split at ",". */
export type PathValues = string | readonly (string | number | boolean | null | undefined)[]

export interface ApiCallOptions {
  /** The root centre in place of the platform. */
  rootcenter?: boolean
  /** Gives the address or the finished parameters in place of a call. */
  action?: 'getUrl' | 'getUrlParams' | 'getParams'
  pathVarSeparator?: string
  /** Milliseconds, by themselves or as the `length` of a record. */
  timeout?: number | { length: number }
  /** The caller shows the message of a refusal itself. */
  no500Tips?: boolean
  /** A refusal puts the tips page in place of the page. */
  toErrPage?: boolean
  errMode?: string
  autoBack?: boolean
  /** An expired login does not end the login. */
  notLogin?: boolean
  /** "memory": only until the app ends. */
  cache?: boolean | 'memory'
  /** Milliseconds. */
  cacheTime?: number
  cacheSuffix?: string
  /** Keeps the answer for the page that is about to open and asks the same. */
  prefetch?: boolean
  noNeedShowLoading?: boolean
  /** Milliseconds before the veil shows. */
  loadingTime?: number
  /** `false`: the user goes on under the veil. */
  loadingMask?: boolean
  /** No message when no answer came. */
  noUIFeedback?: boolean
}

/** For a place that shows by itself that it is waiting; a failure is told. */
export const noOverlay: ApiCallOptions = { noNeedShowLoading: true }
/** For a tap that shows nothing before its answer: the veil comes so early that nobody takes the tap for lost. */
export const earlyOverlay: ApiCallOptions = { loadingTime: 300 }
/** The caller tells by itself what has failed. */
export const noErrorToast: ApiCallOptions = { no500Tips: true, noUIFeedback: true }
/** For what loads by itself: no veil, no message; the caller shows what is missing. */
export const quiet: ApiCallOptions = { ...noOverlay, ...noErrorToast }
/** For the record that a page is about: it draws itself that no answer came; a refusal puts the tips page in its place. */
export const orErrorPage: ApiCallOptions = { ...noOverlay, noUIFeedback: true, toErrPage: true, errMode: 'dataErr', autoBack: true }
/** For a question that nobody has to hear about, not even that the login has ended. */
export const background: ApiCallOptions = { ...quiet, notLogin: true, timeout: 10_000 }

export interface RequestSettings {
  header?: Record<string, string>
  /** Resolves with the whole response or failure record, which `readEnvelope` reads. */
  originalData?: boolean
  /** Milliseconds. */
  timeout?: number
}

/** Sends a record of parameters as JSON; a list goes as JSON anyhow. */
export const asJson: RequestSettings = { header: { 'Content-Type': 'application/json' } }

type Options = ApiCallOptions | 'notSplitPathVar'
type AddressAction = 'getUrl' | 'getUrlParams'

/** Parameters or path values may be left out: `call(parameters, options)`, `call(pathValues, options)`. */
export interface ApiCall<Answer = unknown> {
  (parameters: CallParameters | undefined, pathValues: PathValues | undefined, action: AddressAction): string
  (pathValues: PathValues, action: AddressAction): string
  (parameters: CallParameters | undefined, pathValues: PathValues | undefined, action: 'getParams'): Record<string, unknown>
  <T = Answer>(
    parameters?: CallParameters | PathValues,
    pathValues?: PathValues | ApiCallOptions | null,
    options?: Options,
    settings?: RequestSettings,
  ): Promise<NoInfer<T>>
}

type RowOf<G extends EndpointGroup> = G['gets'][number] | G['posts'][number]
type SubGroup<R> = R extends readonly [string, string, infer S extends string, ...unknown[]] ? S : never
/** What a row answers, by its name; that of a sub-group stands under "person.getIdentityInfo". */
type AnswerOf<R extends EndpointEntry, Answers> = ([SubGroup<R>] extends [never] ? R[0] : `${SubGroup<R>}.${R[0]}`) extends infer K extends
  keyof Answers
  ? Answers[K]
  : unknown
type Calls<R extends EndpointEntry, Answers> = {
  [T in R as [SubGroup<T>] extends [never] ? T[0] : never]: ApiCall<AnswerOf<T, Answers>>
} & {
  [S in SubGroup<R>]: { [T in R as SubGroup<T> extends S ? T[0] : never]: ApiCall<AnswerOf<T, Answers>> }
}
type Of<Answers, G> = G extends keyof Answers ? Answers[G] : unknown
/** `api.market.indexSearch(…)`: made from the tables, so that a wrong name does not compile. */
export type ApiOf<Groups extends Record<string, EndpointGroup>, Answers> = {
  [G in keyof Groups]: Calls<RowOf<Groups[G]>, Of<Answers, G>>
}

/** As a server writes the path: without a query and a "/" at its end. */
type Bare<Path extends string> = Path extends `${infer Rest}?${string}` | `${infer Rest}/` ? Bare<Rest> : Path
type Answering<Method extends string, R extends EndpointEntry, Answers, Call> = {
  [T in R as `${Method} ${Bare<T[1]>}`]?: (call: Call) => AnswerOf<T, Answers> | Response | Promise<AnswerOf<T, Answers> | Response>
}
/** What a server has to answer to a group, by method and path. */
export type ServerOf<G extends EndpointGroup, Answers, Call> = Answering<'GET', G['gets'][number], Answers, Call> &
  Answering<'POST', G['posts'][number], Answers, Call>
