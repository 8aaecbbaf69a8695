import { ApiError } from '@/http/envelope'
import { onNetworkChange } from '@/shell/network'
import { openSocket } from '@/shell/socket'
import { onAppState } from '@/shell/system'
import type { News, Operation, Operations, ChatRequest, ServerMessage } from './records'

const refused = (msg: string) => new ApiError({ code: 500, msg })
export const unanswered = () => new ApiError({ errMsg: 'request:fail timeout' })

interface Waiting extends ChatRequest {
  resolve: (data: any) => void
  reject: (failure: Error) => void
  /** Asked again on the next connection; the service takes it once. */
  isRepeatable: boolean
}

export interface ConnectionHandlers {
  /** Answers the login and takes what was missed. */
  login(): Promise<unknown>
  news(news: News): void
  connected(isConnected: boolean): void
  /** The same account is in use on another phone. */
  elsewhere(): void
}

/** The line to the chat service: connects again by itself until it is closed. */
export class ChatConnection {
  private socket?: ReturnType<typeof openSocket>
  private ready = false
  private waiting = new Map<number, Waiting>()
  private lastId = 0
  private failures = 0
  private timer?: ReturnType<typeof setTimeout>
  private pulse = setInterval(() => this.check(), 20_000)
  private endings: (() => void)[]
  /** Why nothing can be asked any more. */
  private end?: Error

  constructor(
    private url: string,
    private ears: ConnectionHandlers,
  ) {
    this.endings = [
      onNetworkChange((connected) => (connected ? this.check() : this.drop())),
      onAppState((active) => active && this.check()),
    ]
    this.connect()
  }

  /** `patience`: how long it may take in ms, broken connections included. */
  ask<O extends Operation>(
    op: O,
    data: Operations[O][0],
    { isRepeatable = false, patience = isRepeatable ? 20_000 : 10_000 }: { isRepeatable?: boolean; patience?: number } = {},
  ): Promise<Operations[O][1]> {
    if (this.end) return Promise.reject(this.end)
    return new Promise((resolve, reject) => {
      const question: Waiting = { id: ++this.lastId, op, data, resolve, reject, isRepeatable }
      const timer = setTimeout(() => this.fail(question, unanswered()), patience)
      const doubt = isRepeatable ? setTimeout(() => this.ready && this.check(), 3000) : undefined
      const settle = () => (clearTimeout(timer), clearTimeout(doubt))
      question.resolve = (answer) => (settle(), resolve(answer))
      question.reject = (failure) => (settle(), reject(failure))
      this.waiting.set(question.id, question)
      if (this.ready || op === 'login') this.write(question)
      else if (!isRepeatable && !this.socket) this.fail(question, unanswered())
    })
  }

  close(reason = unanswered()): void {
    this.end ??= reason
    clearInterval(this.pulse)
    this.endings.forEach((end) => end())
    this.drop()
    for (const question of this.waiting.values()) this.fail(question, this.end)
  }

  private write({ id, op, data }: ChatRequest): void {
    this.socket?.send(JSON.stringify({ id, op, data } satisfies ChatRequest))
  }

  private fail(question: Waiting, failure: Error): void {
    this.waiting.delete(question.id)
    question.reject(failure)
  }

  private connect(): void {
    clearTimeout(this.timer)
    if (this.end || this.socket) return
    this.socket = openSocket(this.url, {
      opened: () => void this.begin(),
      heard: (text) => this.hear(JSON.parse(text)),
      closed: () => this.drop(),
    })
  }

  private async begin(): Promise<void> {
    const { socket } = this
    try {
      await this.ears.login()
    } catch {
      if (socket === this.socket) this.drop()
      return
    }
    if (socket !== this.socket) return
    this.failures = 0
    this.ready = true
    const waiting = [...this.waiting.values()]
    // What is asked anew has waited longer.
    this.ears.connected(true)
    for (const question of waiting) this.write(question)
  }

  private hear(told: ServerMessage): void {
    if ('news' in told) return this.ears.news(told.news)
    if ('elsewhere' in told) {
      this.close(refused('您的账户在其他设备上线'))
      return this.ears.elsewhere()
    }
    const question = this.waiting.get(told.id)
    if (!question) return
    this.waiting.delete(told.id)
    if ('refusal' in told) question.reject(refused(told.refusal))
    else question.resolve(told.data)
  }

  /** The connection is lost: what can be asked again waits for the next one. */
  private drop(): void {
    const { socket, ready } = this
    this.socket = undefined
    this.ready = false
    socket?.close()
    for (const question of Array.from(this.waiting.values())) if (!question.isRepeatable) this.fail(question, unanswered())
    if (ready) this.ears.connected(false)
    clearTimeout(this.timer)
    if (!this.end) this.timer = setTimeout(() => this.connect(), Math.min(15_000, 500 * 2 ** this.failures++))
  }

  /** A phone that has slept, or gone from one network to another, does not notice that its connection is gone. */
  private check(): void {
    if (!this.socket) return this.connect()
    if (this.ready) this.ask('ping', null, { patience: 5000 }).catch(() => this.drop())
  }
}
