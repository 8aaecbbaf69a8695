import { CapacitorCookies, CapacitorHttp, type HttpResponse } from '@capacitor/core'
import { Network } from '@capacitor/network'
import { beginClockSync } from './clock'
import { isNative, linkedPage, serverAddress } from './system'

export interface ShellRequest {
  url: string
  method?: string
  /** The pairs in `Cookie` are saved as the server's cookies; an empty text deletes them; without it the request has no login. */
  header?: Record<string, string>
  data?: unknown
  dataType?: string
  responseType?: 'text' | 'arraybuffer'
  withCredentials?: boolean
  timeout?: number
}
export interface ShellResponse {
  statusCode: number
  data: unknown
  header: Record<string, string>
}
/** The error of a request without a response: "request:fail timeout", "request:fail …". */
export interface ShellFailure {
  errMsg: string
}

const asText = (value: unknown): string =>
  value !== null && typeof value === 'object' && !Array.isArray(value) ? JSON.stringify(value) : String(value)

/**
 * Encodes a value for a URL, with readable "," and "/". A text that is too long for a URL is sent as a body, where speed counts, not
 * readability.
 */
export function encode(text: string): string {
  const encoded = encodeURIComponent(text)
  return text.length > 4000 ? encoded : encoded.replace(/%2C/g, ',').replace(/%2F/g, '/')
}

/** name=value pairs; lists are joined by ",", missing values left out. */
export function toQuery(data: unknown): string {
  const pairs = Object.entries((data ?? {}) as Record<string, unknown>).filter(([, value]) => value !== undefined && value !== null)
  return pairs.map(([name, value]) => `${encode(name)}=${encode(asText(value))}`).join('&')
}

export const withQuery = (url: string, query: string): string => (query ? `${url}${url.includes('?') ? '&' : '?'}${query}` : url)

/** `undefined` until the first request. */
let lastCookies: string | undefined

/** Replaces all login cookies, even those that the server has set. */
export function writeCookies(pairs: string): void {
  lastCookies = pairs
  const values = new Map(pairs.split('; ').map((pair) => [pair.split('=')[0], pair.slice(pair.indexOf('=') + 1)]))
  for (const name of ['JSESSIONID', 'JWT', 'mobile']) writeCookie(name, values.get(name))
}

/** On a phone, the app's requests and web pages share their cookies; calls are processed in order. */
function writeCookie(key: string, value: string | undefined): void {
  const url = serverAddress
  // The plug-in has no options for these attributes, and copies the path unchanged.
  const path = `/; SameSite=Strict${url.startsWith('https:') ? '; Secure' : ''}`
  if (!isNative) document.cookie = value === undefined ? `${key}=; path=/; max-age=0` : `${key}=${value}; path=${path}`
  else if (value === undefined) void CapacitorCookies.deleteCookie({ url, key })
  else void CapacitorCookies.setCookie({ url, key, value, path })
}

/**
 * Keeps a login that the server itself has set, if the app has none. Cookies of an earlier run are deleted at the first request, unless the
 * page of a link was reloaded, which may need them.
 */
export function updateCookies(pairs: string): void {
  // Every change writes to the phone's disk.
  if (isNative && pairs === lastCookies) return
  const isServerLogin = lastCookies === '' || (lastCookies === undefined && linkedPage.get() !== '')
  if (pairs || !isServerLogin) writeCookies(pairs)
}

/** The next user of this browser must not find the login. */
export function dropLoginCookies(): void {
  writeCookies('')
}

/** For the clock: other servers have their own, even if the platform forwards their responses. */
const isPlatform = (url: string): boolean => url.startsWith(`${serverAddress}/kolt_rest/`)

/** Sends one request. Resolves with any HTTP status; rejects only without a response. */
export async function request(record: ShellRequest): Promise<ShellResponse> {
  const { method = 'GET', data, dataType = 'json', responseType = 'text', timeout = 60_000 } = record
  const { Cookie: cookie, ...header } = record.header ?? {}
  const isGet = method === 'GET'
  const type = header['Content-Type'] ?? ''
  const url = isGet ? withQuery(record.url, toQuery(data)) : record.url
  const body = isGet || data === undefined ? undefined : type.includes('json') || Array.isArray(data) ? JSON.stringify(data) : toQuery(data)
  if (cookie !== undefined) updateCookies(cookie)
  const endClockSync = isPlatform(url) ? beginClockSync() : undefined
  if (isNative) {
    const response = await requestNatively({ ...record, url, method, header, timeout }, body)
    endClockSync?.(response.header.Date ?? response.header.date)
    return response
  }
  const signal = AbortSignal.timeout(timeout)
  try {
    const credentials = cookie === undefined || record.withCredentials === false ? 'omit' : 'include'
    // A cached response contains the time at which it was first received.
    const cache = endClockSync ? 'no-cache' : 'default'
    const response = await fetch(url, { method, headers: header, body, credentials, signal, cache })
    endClockSync?.(response.headers.get('date'))
    const content = responseType === 'arraybuffer' ? await response.arrayBuffer() : await response.text()
    return {
      statusCode: response.status,
      header: Object.fromEntries(response.headers),
      data: typeof content === 'string' && dataType === 'json' ? parse(content) : content,
    }
  } catch (failure) {
    throw { errMsg: signal.aborted ? 'request:fail timeout' : `request:fail ${(failure as Error).message}` } satisfies ShellFailure
  }
}

async function requestNatively(record: ShellRequest, body: string | undefined): Promise<ShellResponse> {
  const { url, method, header: headers, timeout, responseType = 'text' } = record
  try {
    const response = await CapacitorHttp.request({
      url,
      method,
      headers,
      data: body,
      responseType,
      connectTimeout: timeout,
      readTimeout: timeout,
    })
    return { statusCode: response.status, header: response.headers, data: convertData(record, response) }
  } catch (failure) {
    const { code, message } = failure as Error & { code?: string }
    throw { errMsg: `request:fail ${/time(d )?out/i.test(`${code} ${message}`) ? 'timeout' : message}` } satisfies ShellFailure
  }
}

/** The plug-in has already parsed JSON, and returns the bytes of anything else but a failure as Base64. */
function convertData({ dataType = 'json', responseType }: ShellRequest, { data, status }: HttpResponse): unknown {
  if (responseType !== 'arraybuffer' && dataType === 'json') return typeof data === 'string' ? parse(data) : data
  const text: string = typeof data === 'string' ? data : JSON.stringify(data)
  if (responseType !== 'arraybuffer') return text
  const isBase64 = text === data && status < 400
  return (isBase64 ? Uint8Array.from(atob(text), (sign) => sign.charCodeAt(0)) : new TextEncoder().encode(text)).buffer
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}

/** "none" without a connection, else its kind ("wifi", "cellular", "unknown" …). */
export async function networkType(): Promise<string> {
  if (!isNative) return navigator.onLine ? 'wifi' : 'none'
  return (await Network.getStatus().catch(() => ({ connectionType: 'unknown' }))).connectionType
}

/** Calls `listener` at each change of the connection; the returned function stops it. */
export function onNetworkChange(listener: (connected: boolean) => void): () => void {
  if (isNative) {
    const handle = Network.addListener('networkStatusChange', ({ connected }) => listener(connected))
    return () => void handle.then((it) => it.remove())
  }
  const notify = () => listener(navigator.onLine)
  addEventListener('online', notify)
  addEventListener('offline', notify)
  return () => {
    removeEventListener('online', notify)
    removeEventListener('offline', notify)
  }
}
