/** Default parameters override those of the caller. */
export type EndpointEntry = readonly [name: string, path: string, subGroup?: string, defaults?: Readonly<Record<string, unknown>>]

/** How the response of an endpoint is read. */
export interface Reading {
  asReceived?: boolean
  asList?: boolean
  asRecord?: boolean
}
const readings = new WeakMap<EndpointEntry, Reading>()
export const readingOf = (row: EndpointEntry): Reading => readings.get(row) ?? {}
function addReading<Row extends EndpointEntry>(row: Row, reading: Reading): Row {
  readings.set(row, { ...readingOf(row), ...reading })
  return row
}
/** An endpoint whose response is sent back later, or a part of it: `null` and codes stay unchanged. */
export const asReceived = <const Row extends EndpointEntry>(row: Row): Row => addReading(row, { asReceived: true })
/** An endpoint that returns a list: an empty response counts as an empty list. */
export const asList = <const Row extends EndpointEntry>(row: Row): Row => addReading(row, { asList: true })
/**
 * An endpoint that returns the main record of a page: an empty response, as for a deleted record, counts as a refusal. A record without an
 * `id` gets the path's value, if there is just one.
 */
export const asRecord = <const Row extends EndpointEntry>(row: Row): Row => addReading(row, { asRecord: true })

export interface EndpointGroup {
  gets: readonly EndpointEntry[]
  posts: readonly EndpointEntry[]
}

/** A record; a list is sent as JSON, unchanged. */
export type CallParameters = object | null
/** Values for "{0}", "{1}" … in the path; a text is split at ",". */
export type PathValues = string | readonly (string | number | boolean | null | undefined)[]

export interface ApiCallOptions {
  /** Sends the request to the root centre instead of the platform. */
  rootcenter?: boolean
  /** Returns the address or the complete parameters instead of sending a request. */
  action?: 'getUrl' | 'getUrlParams' | 'getParams'
  pathVarSeparator?: string
  /** Milliseconds, as a number or as the `length` of a record. */
  timeout?: number | { length: number }
  /** The caller shows the message of a refusal itself. */
  no500Tips?: boolean
  /** A refusal replaces the page by the error page. */
  toErrPage?: boolean
  errMode?: string
  autoBack?: boolean
  /** An expired login doesn't log the user out. */
  notLogin?: boolean
  /** "memory": only until the app ends. */
  cache?: boolean | 'memory'
  /** Milliseconds. */
  cacheTime?: number
  cacheSuffix?: string
  /** Keeps the response for the page that is about to open and sends the same request. */
  prefetch?: boolean
  noNeedShowLoading?: boolean
  /** Milliseconds before the loading overlay appears. */
  loadingTime?: number
  /** `false`: the page stays usable below the loading overlay. */
  loadingMask?: boolean
  /** Shows no message if there is no response. */
  noUIFeedback?: boolean
}

/** For callers that show their own loading state; failures are reported. */
export const noOverlay: ApiCallOptions = { noNeedShowLoading: true }
/** For a tap without any visible effect before the response: the overlay appears early, so that users know that it was noticed. */
export const earlyOverlay: ApiCallOptions = { loadingTime: 300 }
/** The caller reports failures itself. */
export const noErrorToast: ApiCallOptions = { no500Tips: true, noUIFeedback: true }
/** For automatic requests: no overlay and no message; the caller shows what is missing. */
export const quiet: ApiCallOptions = { ...noOverlay, ...noErrorToast }
/** For the main record of a page: the page itself shows that there was no response; a refusal replaces it by the error page. */
export const orErrorPage: ApiCallOptions = { ...noOverlay, noUIFeedback: true, toErrPage: true, errMode: 'dataErr', autoBack: true }
/** For requests that users needn't notice, not even if their login has expired. */
export const background: ApiCallOptions = { ...quiet, notLogin: true, timeout: 10_000 }

export interface RequestSettings {
  header?: Record<string, string>
  /** Resolves with the whole response or failure record, which `readEnvelope` reads. */
  originalData?: boolean
  /** Milliseconds. */
  timeout?: number
}

/** Sends parameters as JSON; lists always are. */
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
/** The response type of an endpoint, by its name; in a sub-group by "person.getIdentityInfo". */
type ResponseOf<R extends EndpointEntry, Responses> = (
  [SubGroup<R>] extends [never] ? R[0] : `${SubGroup<R>}.${R[0]}`
) extends infer K extends keyof Responses
  ? Responses[K]
  : unknown
type Calls<R extends EndpointEntry, Responses> = {
  [T in R as [SubGroup<T>] extends [never] ? T[0] : never]: ApiCall<ResponseOf<T, Responses>>
} & {
  [S in SubGroup<R>]: { [T in R as SubGroup<T> extends S ? T[0] : never]: ApiCall<ResponseOf<T, Responses>> }
}
type ResponsesOf<Responses, G> = G extends keyof Responses ? Responses[G] : unknown
/** `api.market.indexSearch(…)`: derived from the tables, so that a wrong name doesn't compile. */
export type ApiOf<Groups extends Record<string, EndpointGroup>, Responses> = {
  [G in keyof Groups]: Calls<RowOf<Groups[G]>, ResponsesOf<Responses, G>>
}

/** The path as the sandbox writes it: without a query and a "/" at the end. */
type NormalizedPath<Path extends string> = Path extends `${infer Rest}?${string}` | `${infer Rest}/` ? NormalizedPath<Rest> : Path
type Handlers<Method extends string, R extends EndpointEntry, Responses, Call> = {
  [T in R as `${Method} ${NormalizedPath<T[1]>}`]?: (
    call: Call,
  ) => ResponseOf<T, Responses> | Response | Promise<ResponseOf<T, Responses> | Response>
}
/** The sandbox's handlers for a group, by method and path. */
export type ServerOf<G extends EndpointGroup, Responses, Call> = Handlers<'GET', G['gets'][number], Responses, Call> &
  Handlers<'POST', G['posts'][number], Responses, Call>
