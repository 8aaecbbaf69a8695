import { toRaw } from 'vue'
import type { ApiCallOptions } from './endpoints'
import type { CallStore } from './host'

type Parameters = Record<string, unknown>

/** The parameters without the login and the access code, to compare requests. */
const comparableParameters = ({ JWT: _, JSESSIONID: __, authCode: ___, ...parameters }: Parameters): Parameters =>
  Object.fromEntries(Object.entries(parameters).filter(([, value]) => value !== undefined))

/** Responses that are too large, or too personal, to be written to the device. */
const inMemory: CallStore['vCachedGets'] = {}

const keyOf = (path: string, { cacheSuffix }: ApiCallOptions) => (cacheSuffix ? `${path}_${cacheSuffix}` : path)

/** A copy of the cached response to an identical request, unless it is too old. */
export function getCachedResult(store: CallStore, path: string, parameters: Parameters, options: ApiCallOptions): unknown {
  const entries = options.cache === 'memory' ? inMemory : toRaw(store.vCachedGets)
  const entry = entries[keyOf(path, options)]
  if (!entry || !(Math.abs(Date.now() - entry.lastVisitTime) <= (options.cacheTime ?? 600_000))) return undefined
  const requested = Object.entries(comparableParameters(parameters))
  const isIdentical =
    requested.length === Object.keys(entry.params).length && requested.every(([name, value]) => entry.params[name] === value)
  return isIdentical ? structuredClone(toRaw(entry.result)) : undefined
}

export function cacheResult(store: CallStore, path: string, parameters: Parameters, options: ApiCallOptions, result: unknown): void {
  const url = keyOf(path, options)
  const entry = { params: comparableParameters(parameters), result: structuredClone(result), lastVisitTime: Date.now() }
  if (options.cache === 'memory') inMemory[url] = entry
  else store.vCachedGetsChange({ url, ...entry })
}
