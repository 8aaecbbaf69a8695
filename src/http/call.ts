import { networkType, toQuery, withQuery, type ShellFailure, type ShellResponse } from '@/shell/network'
import { toast } from '@/shell/notices'
import type { Page } from '@/shell/page'
import { interactions } from '@/shell/interactions'
import { requestUnlessPrefetched } from './prefetch'
import { readArguments } from './arguments'
import { getCachedResult, cacheResult } from './cache'
import { http, type CallSettings } from './client'
import { addCommonParams } from './common'
import { readingOf, type ApiCallOptions, type EndpointEntry } from './endpoints'
import { ApiError, failureText } from './envelope'
import type { CallStore } from './host'
import { fillPathVar } from './path'

export type Method = 'GET' | 'POST'
export interface Servers {
  BASE_URL: string
  ROOT_URL?: string
}

const formType = 'application/x-www-form-urlencoded; charset=UTF-8'
/** Only addresses of files may contain the login: others are shared and shown as QR codes. */
const fileSpacePath = /^\/(space|market\/file)\//

type Parameters = Record<string, unknown>

/** Calls an endpoint. Returns the response, or the address or parameters if `action` requests them. */
export function callEndpoint(
  method: Method,
  row: EndpointEntry,
  args: unknown[],
  store: CallStore,
  servers: Servers,
  page?: Page,
): unknown {
  const { parameters, pathValues, options, settings } = readArguments(row, args)
  const baseUrl = options.rootcenter ? servers.ROOT_URL : servers.BASE_URL
  const path = fillPathVar(row[1], pathValues, options.pathVarSeparator)
  const all = addCommonParams({ ...(Array.isArray(parameters) ? undefined : parameters), ...row[3] }, store, page)
  if (options.action === 'getParams') return all
  if (!baseUrl || !path) {
    const msg = baseUrl ? '请求地址不正确' : '未配置根中心访问ROOT_URL'
    return options.action ? '' : Promise.reject(new ApiError({ msg }))
  }
  if (options.action) return options.action === 'getUrl' ? baseUrl + path : addressWith(all, baseUrl, path)
  const network = networkType()
  const no500Tips = options.no500Tips || options.toErrPage
  const timeout = settings.timeout ?? (typeof options.timeout === 'object' ? options.timeout.length : options.timeout)
  const ownSettings = { ...options, ...settings, timeout, baseUrl, page, no500Tips, ...readingOf(row) }
  const needsId = ownSettings.asRecord && !ownSettings.originalData && !row[1].includes('{1}')
  const sendRequest = async () => {
    const result = await (method === 'GET' ? get(path, all, options, ownSettings, store) : post(path, all, parameters, ownSettings))
    if (needsId) (result as { id?: unknown }).id ||= [pathValues].flat()[0]
    return result
  }
  const response = requestUnlessPrefetched([method, path, all, parameters], options.prefetch, sendRequest).catch(async (failure) => {
    throw await handleApiError(failure, ownSettings, (await network) === 'none')
  })
  return interactions.track(response)
}

function addressWith(all: Parameters, baseUrl: string, path: string): string {
  const { JWT, JSESSIONID, ...publicParameters } = all
  return withQuery(baseUrl + path, toQuery(fileSpacePath.test(path) ? all : publicParameters))
}

async function get(path: string, all: Parameters, options: ApiCallOptions, settings: CallSettings, store: CallStore): Promise<unknown> {
  if (!options.cache || settings.originalData) return http.get(path, all, {}, settings)
  const cachedResult = getCachedResult(store, path, all, options)
  if (cachedResult !== undefined && cachedResult !== null) return cachedResult
  const result = await http.get(path, all, {}, settings)
  // An empty list may be due to a fault of the server, and some lists are cached for a month.
  if (!Array.isArray(result) || result.length) cacheResult(store, path, all, options, result)
  return result
}

async function post(path: string, all: Parameters, body: unknown, settings: CallSettings): Promise<unknown> {
  const { frontEnd, systemid } = all
  const address = path.includes('systemid=') ? path : withQuery(path, toQuery({ frontEnd, systemid }))
  const isList = Array.isArray(body)
  const header = { 'Content-Type': isList ? 'application/json' : formType, ...settings.header }
  return http.post(address, isList ? body : all, {}, { ...settings, header })
}

/** Reports a missing response to the user. A refusal is an `ApiError` already. */
async function handleApiError(failure: unknown, options: ApiCallOptions, unsent: boolean): Promise<unknown> {
  if (failure instanceof Error) return failure
  const { errMsg = 'request:fail', statusCode } = failure as Partial<ShellFailure & ShellResponse>
  if (!options.noUIFeedback) toast((await networkType()) === 'none' ? '没有网络' : failureText(errMsg))
  return new ApiError({ errMsg, statusCode, ...(unsent && { unsent }) }, !options.noUIFeedback)
}
