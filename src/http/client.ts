import { request, type ShellRequest, type ShellResponse } from '@/shell/network'
import { notices, dismissToast, toast } from '@/shell/notices'
import type { Page } from '@/shell/page'
import type { Reading } from './endpoints'
import { codes, envelopeIn } from './envelope'

export interface ClientConfig {
  baseUrl: string
  header: Record<string, string>
  method: string
  dataType: string
  responseType: 'text' | 'arraybuffer'
  showLoading: boolean
  loadingText: string
  /** Milliseconds before the loading overlay appears. */
  loadingTime: number
  /** Milliseconds before the message about a slow network. */
  badNetworkTime: number
  loadingMask: boolean
  /** Resolves with the whole response, or with the error record if there was none. */
  originalData: boolean
  withCredentials: boolean
  /** Milliseconds; by default, the shell decides. */
  timeout?: number
}

/** The settings of one request, and those for the response interceptor. */
export interface CallSettings extends Partial<ClientConfig>, Reading {
  noNeedShowLoading?: boolean
  no500Tips?: boolean
  notLogin?: boolean
  toErrPage?: boolean
  errMode?: string
  autoBack?: boolean
  page?: Page
}

export interface ClientRequest extends ShellRequest {
  page?: Page
}

export interface Interceptor {
  /** May change the request; `false` cancels it. */
  request?: (request: ClientRequest) => ClientRequest | false
  /** Returns the result of the call, or throws its error. */
  response?: (content: unknown, request: ClientRequest, settings: CallSettings) => unknown
}

type Send = <T = unknown>(url: string, parameters?: object, header?: Record<string, string>, settings?: CallSettings) => Promise<T>

export class HttpClient {
  config: ClientConfig = {
    baseUrl: '',
    header: {},
    method: 'POST',
    dataType: 'json',
    responseType: 'text',
    showLoading: true,
    loadingText: '请求中...',
    loadingTime: 800,
    badNetworkTime: 15_000,
    loadingMask: true,
    originalData: false,
    withCredentials: true,
  }
  interceptor: Interceptor = {}

  get = this.sender('GET')
  post = this.sender('POST')
  put = this.sender('PUT')
  delete = this.sender('DELETE')

  private sender(method: string): Send {
    return <T>(url: string, data: object = {}, header: Record<string, string> = {}, settings?: CallSettings) =>
      this.request<T>({ method, url, data, header }, settings)
  }

  setConfig(config: Partial<ClientConfig>): void {
    this.config = { ...this.config, ...config, header: { ...this.config.header, ...config.header } }
  }

  async request<T = unknown>(record: ClientRequest, ownSettings: CallSettings = {}): Promise<T> {
    record.page ??= ownSettings.page
    if (this.interceptor.request?.(record) === false) throw { errMsg: 'request:fail cancelled' }
    const settings = { ...this.config, ...ownSettings }
    record.dataType ??= settings.dataType
    record.responseType ??= settings.responseType
    record.method ??= settings.method
    record.header = { ...settings.header, ...record.header }
    record.withCredentials = settings.withCredentials
    record.timeout = settings.timeout
    record.url = addressOf(record.url, settings.baseUrl)
    const endWaiting = settings.showLoading && !settings.noNeedShowLoading ? scheduleLoadingOverlay(settings, record.page) : undefined
    const handleResponse = (content: unknown) =>
      (this.interceptor.response ? this.interceptor.response(content, record, settings) : content) as T
    let response: ShellResponse
    try {
      response = await request(record)
    } catch (failure) {
      if (settings.originalData) return handleResponse(failure)
      throw failure
    } finally {
      endWaiting?.()
    }
    if (settings.originalData) return handleResponse(response)
    const { statusCode, data } = response
    // With this status, a gateway reports an expired login, and other servers a refusal.
    if (statusCode === 401) return handleResponse(envelopeIn(data)?.code ? data : { code: codes.unauthorized })
    if (statusCode !== 200) throw response
    return handleResponse(data)
  }
}

const addressOf = (url = '', baseUrl: string): string =>
  /^[a-z][a-z\d+.-]*:/i.test(url) ? url : baseUrl + (url.startsWith('/') ? url : `/${url}`)

/**
 * Shows the page's loading overlay after a while, then a message about the network. The requests of a page share one overlay: the first to
 * end removes it.
 */
function scheduleLoadingOverlay({ loadingText, loadingMask, loadingTime, badNetworkTime }: ClientConfig, page?: Page): () => void {
  const { toast: previousToast } = notices
  const overlayOwner = page?.state ?? notices
  let timer = setTimeout(() => {
    overlayOwner.loading = { title: loadingText, mask: loadingMask }
    // The result of an earlier attempt says nothing about this one.
    dismissToast(previousToast)
    if (!badNetworkTime) return
    const remainingTime = badNetworkTime - loadingTime
    timer = setTimeout(() => toast('当前网络不佳'), remainingTime > 0 ? remainingTime : 15_000)
  }, loadingTime)
  return () => {
    clearTimeout(timer)
    overlayOwner.loading = undefined
  }
}

export const http = new HttpClient()
