export interface ServerEnvelope<T = unknown> {
  code: number
  msg: string
  data: T
}

/** The envelope of the server, or what the shell says when none came. */
export type ApiResponse = Partial<ServerEnvelope> & {
  errMsg?: string
  statusCode?: number
  /** There was no connection to send it with. */
  unsent?: boolean
}

/** What a call rejects with unless the server answered `code` 0; its message is the answer as JSON text. */
export class ApiError extends Error {
  constructor(
    readonly response: ApiResponse,
    /** The user has heard of it already. */
    readonly isReported = false,
  ) {
    super(JSON.stringify(response))
  }

  /** No answer came, so nobody knows whether the server has done it. */
  get hasNoResponse(): boolean {
    const { code, statusCode = 0, unsent } = this.response
    return code === undefined && !unsent && !(statusCode >= 400 && statusCode < 500)
  }
}

/** Nobody knows whether something was stored: the words say so, and where to look. */
export class UnknownOutcomeError extends ApiError {}

/** What the server said about a call that failed; nothing when no answer came. */
export const serverMessageOf = (failure: unknown): string => (failure instanceof ApiError && failure.response.msg) || ''

const expiredCodes = [401, 1, 40103, 40401]
export const isExpired = (code: number): boolean => expiredCodes.includes(code)

/** For what a page can do without: once refused there is none; without an answer, or a login, nobody knows. */
export async function undefinedIfRefused<T>(asked: Promise<T>): Promise<T | undefined> {
  try {
    return await asked
  } catch (failure) {
    if (!serverMessageOf(failure) || isExpired((failure as ApiError).response.code!)) throw failure
  }
}

/** What a body says, if it is the server's; the code may come as text. */
export function envelopeIn<T>(body: unknown): ServerEnvelope<T> | undefined {
  const { code } = (body ?? {}) as { code?: unknown }
  const isCode = typeof code === 'number' || (typeof code === 'string' && /^-?\d+$/.test(code))
  return isCode ? { ...(body as ServerEnvelope<T>), code: Number(code) } : undefined
}

/** A refusal always has words, whatever its code. */
export const worded = <T>(answer: ServerEnvelope<T>): ServerEnvelope<T> => ({
  ...answer,
  msg: answer.msg || (answer.code === 0 ? '' : '发生错误，请重试'),
})

/**
 * Reads what an `originalData` call resolves with. Without an envelope, be it for want of a connection or for an answer
 * that makes no sense, `code` is missing and `msg` says so.
 */
export function readEnvelope<T>(response: unknown): Partial<ServerEnvelope<T>> & { msg: string } {
  const { data, errMsg } = (response ?? {}) as { data?: unknown; errMsg?: string }
  const envelope = envelopeIn<T>(data)
  return envelope ? worded(envelope) : { msg: failureText(errMsg) }
}

/** What the server says to an `originalData` call that it has done; any other outcome rejects, like that of other calls. */
export async function messageOf(call: Promise<unknown>): Promise<string> {
  const answer = readEnvelope(await call)
  if (answer.code !== 0) throw new ApiError(answer)
  return answer.msg
}

export const failureText = (errMsg = ''): string => (errMsg.endsWith('timeout') ? '请求超时！' : '请求出错！')
