import type { ApiCallOptions, CallParameters, EndpointEntry, PathValues, RequestSettings } from './endpoints'

export interface CallArguments {
  parameters?: CallParameters
  pathValues?: PathValues | null
  options: ApiCallOptions
  settings: RequestSettings
}

const isText = (value: unknown) => typeof value === 'string' || typeof value === 'number'
const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null && !Array.isArray(value)

const isAction = (value: unknown): value is ApiCallOptions['action'] =>
  value === 'getUrl' || value === 'getUrlParams' || value === 'getParams'

function toOptions(options: unknown): ApiCallOptions {
  if (isAction(options)) return { action: options }
  // As a separator, this word keeps the text in one piece, because no value contains it.
  if (options === 'notSplitPathVar') return { pathVarSeparator: options }
  return isRecord(options) ? options : {}
}

/** Reads the arguments of a call, in which parameters or path values may be missing. */
export function readArguments([, path]: EndpointEntry, [first, second, third, settings = {}]: unknown[]): CallArguments {
  const base = { settings: settings as RequestSettings }
  // If the path has no placeholder, a list of texts is the request body.
  const isPathValues = Array.isArray(first) ? (isText(first[0]) || isAction(second)) && path.includes('{0}') : isText(first) && first !== ''
  if (isPathValues) return { ...base, pathValues: first as PathValues, options: toOptions(second ?? third) }
  const parameters = (first || undefined) as CallParameters | undefined
  if (isRecord(second)) return { ...base, parameters, options: toOptions(third ?? second) }
  return { ...base, parameters, pathValues: second as PathValues, options: toOptions(third) }
}
