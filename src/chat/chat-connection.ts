/*
 * Carries requests and news over a single socket and matches answers to requests by id. Each new
 * socket first logs in; only then does the connection count as ready and send what has waited.
 * When it is lost, requests that can't be repeated fail, the others stay in `pendingRequests`, and
 * a new attempt follows after a growing delay. `close` ends this for good.
 */
import { ApiError } from '@/http/envelope'
import { onNetworkChange } from '@/shell/network'
import { openSocket } from '@/shell/socket'
import { onAppState } from '@/shell/system'
import type { News, Operation, Operations, ChatRequest, ServerMessage } from './records'

const refusalError = (msg: string) => new ApiError({ code: 500, msg })
export const timeoutError = () => new ApiError({ errMsg: 'request:fail timeout' })

interface PendingRequest extends ChatRequest {
  resolve: (data: any) => void
  reject: (failure: Error) => void
  /** Sent again on the next connection; the service executes it once. */
  isRepeatable: boolean
}

export interface ConnectionHandlers {
  /** Logs in and receives what was missed. */
  login(): Promise<unknown>
  news(news: News): void
  connected(isConnected: boolean): void
  /** The same account is in use on another phone. */
  elsewhere(): void
}

/** The connection to the chat service: reconnects automatically until it is closed. */
export class ChatConnection {
  private socket?: ReturnType<typeof openSocket>
  /**
   * True from a successful login until the connection is lost; an open socket alone isn't enough.
   */
  private isReady = false
  private pendingRequests = new Map<number, PendingRequest>()
  private lastId = 0
  /**
   * Set back only after a login, so a service that accepts sockets but refuses logins is also
   * asked less and less often.
   */
  private failures = 0
  private reconnectTimer?: ReturnType<typeof setTimeout>
  private checkTimer = setInterval(() => this.check(), 20_000)
  private cleanups: (() => void)[]
  /** Why requests are no longer possible. */
  private closeReason?: Error

  constructor(
    private url: string,
    private handlers: ConnectionHandlers,
  ) {
    this.cleanups = [
      onNetworkChange((connected) => (connected ? this.check() : this.disconnect())),
      onAppState((active) => active && this.check()),
    ]
    this.connect()
  }

  /** `timeout`: the time-out in ms, including reconnecting. */
  ask<O extends Operation>(
    op: O,
    data: Operations[O][0],
    { isRepeatable = false, timeout = isRepeatable ? 20_000 : 10_000 }: { isRepeatable?: boolean; timeout?: number } = {},
  ): Promise<Operations[O][1]> {
    if (this.closeReason) return Promise.reject(this.closeReason)
    return new Promise((resolve, reject) => {
      const pendingRequest: PendingRequest = { id: ++this.lastId, op, data, resolve, reject, isRepeatable }
      const timer = setTimeout(() => this.fail(pendingRequest, timeoutError()), timeout)
      // An answer that takes 3 seconds may mean a dead connection. The ping then fails within 5
      // more, which leaves time to send the request again before the default 20 seconds are over.
      const checkTimeout = isRepeatable ? setTimeout(() => this.isReady && this.check(), 3000) : undefined
      const clearTimers = () => (clearTimeout(timer), clearTimeout(checkTimeout))
      pendingRequest.resolve = (response) => (clearTimers(), resolve(response))
      pendingRequest.reject = (failure) => (clearTimers(), reject(failure))
      this.pendingRequests.set(pendingRequest.id, pendingRequest)
      // Only `login` goes out before the connection is ready. If the login handler awaited another
      // operation, that would wait for the login itself until it timed out. Other requests wait
      // for the login, but a non-repeatable one fails at once if there is no socket.
      if (this.isReady || op === 'login') this.write(pendingRequest)
      else if (!isRepeatable && !this.socket) this.fail(pendingRequest, timeoutError())
    })
  }

  close(reason = timeoutError()): void {
    // The first reason stays. It must be set before `disconnect`, which would otherwise plan a new
    // connection.
    this.closeReason ??= reason
    clearInterval(this.checkTimer)
    this.cleanups.forEach((end) => end())
    this.disconnect()
    for (const pendingRequest of this.pendingRequests.values()) this.fail(pendingRequest, this.closeReason)
  }

  private write({ id, op, data }: ChatRequest): void {
    this.socket?.send(JSON.stringify({ id, op, data } satisfies ChatRequest))
  }

  private fail(pendingRequest: PendingRequest, failure: Error): void {
    this.pendingRequests.delete(pendingRequest.id)
    pendingRequest.reject(failure)
  }

  private connect(): void {
    clearTimeout(this.reconnectTimer)
    if (this.closeReason || this.socket) return
    this.socket = openSocket(this.url, {
      opened: () => void this.startSession(),
      received: (text) => this.handleMessage(JSON.parse(text)),
      closed: () => this.disconnect(),
    })
  }

  private async startSession(): Promise<void> {
    // While the login runs, this socket may be lost and replaced. The comparisons below keep an
    // outdated login from marking the new connection as ready or ending it.
    const { socket } = this
    try {
      await this.handlers.login()
    } catch {
      if (socket === this.socket) this.disconnect()
      return
    }
    if (socket !== this.socket) return
    this.failures = 0
    this.isReady = true
    // Listed before `connected` is called: requests made in that handler are sent immediately and
    // would otherwise go out twice.
    const waiting = [...this.pendingRequests.values()]
    // First, as this sends messages that have waited longer.
    this.handlers.connected(true)
    for (const pendingRequest of waiting) this.write(pendingRequest)
  }

  private handleMessage(message: ServerMessage): void {
    if ('news' in message) return this.handlers.news(message.news)
    if ('elsewhere' in message) {
      // Closed first, so that the phone doesn't reconnect and open requests fail with this
      // message.
      this.close(refusalError('您的账户在其他设备上线'))
      return this.handlers.elsewhere()
    }
    const pendingRequest = this.pendingRequests.get(message.id)
    // The request has timed out or failed in the meantime.
    if (!pendingRequest) return
    this.pendingRequests.delete(message.id)
    if ('refusal' in message) pendingRequest.reject(refusalError(message.refusal))
    else pendingRequest.resolve(message.data)
  }

  /** After the connection is lost, repeatable requests wait for the next one. */
  private disconnect(): void {
    // Remembers the old state, so that `connected(false)` is reported only after a
    // `connected(true)`, not after each failed attempt.
    const { socket, isReady } = this
    this.socket = undefined
    this.isReady = false
    socket?.close()
    for (const pendingRequest of Array.from(this.pendingRequests.values()))
      if (!pendingRequest.isRepeatable) this.fail(pendingRequest, timeoutError())
    if (isReady) this.handlers.connected(false)
    clearTimeout(this.reconnectTimer)
    // Waits 0.5, 1, 2, 4 and 8 seconds, then 15 each time.
    if (!this.closeReason) this.reconnectTimer = setTimeout(() => this.connect(), Math.min(15_000, 500 * 2 ** this.failures++))
  }

  /** After sleep or a change of the network, a phone doesn't notice that its connection is lost. */
  private check(): void {
    // Connects now instead of waiting for the timer. During a login, neither line does anything.
    if (!this.socket) return this.connect()
    if (this.isReady) this.ask('ping', null, { timeout: 5000 }).catch(() => this.disconnect())
  }
}
