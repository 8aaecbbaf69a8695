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
  // No text of path values holds this word, so it stays in one piece.
  if (options === 'notSplitPathVar') return { pathVarSeparator: options }
  return isRecord(options) ? options : {}
}

/** Finds out what a call was given: its parameters or its path values may be left out. */
export function readArguments([, path]: EndpointEntry, [first, second, third, settings = {}]: unknown[]): CallArguments {
  const rest = { settings: settings as RequestSettings }
  // A list of texts is the body of a row whose path has nothing to fill.
  const isPathValues = Array.isArray(first) ? (isText(first[0]) || isAction(second)) && path.includes('{0}') : isText(first) && first !== ''
  if (isPathValues) return { ...rest, pathValues: first as PathValues, options: toOptions(second ?? third) }
  const parameters = (first || undefined) as CallParameters | undefined
  if (isRecord(second)) return { ...rest, parameters, options: toOptions(third ?? second) }
  return { ...rest, parameters, pathValues: second as PathValues, options: toOptions(third) }
}
