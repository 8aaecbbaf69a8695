export interface ServerEnvelope<T = unknown> {
  code: number
  msg: string
  data: T
}

/** The server's envelope, or the shell's error if there was no response. */
export type ApiResponse = Partial<ServerEnvelope> & {
  errMsg?: string
  statusCode?: number
  /** There was no connection. */
  unsent?: boolean
}

/** Calls reject with this unless the server's `code` is 0; its message is the response as JSON text. */
export class ApiError extends Error {
  constructor(
    readonly response: ApiResponse,
    /** The user has already seen a message. */
    readonly isReported = false,
  ) {
    super(JSON.stringify(response))
  }

  /** There was no response, so the server may have processed the request. */
  get hasNoResponse(): boolean {
    const { code, statusCode = 0, unsent } = this.response
    return code === undefined && !unsent && !(statusCode >= 400 && statusCode < 500)
  }
}

/** It is unknown whether the data was saved; the message says so, and where to check. */
export class UnknownOutcomeError extends ApiError {}

/** The server's message about a failed call; empty if there was no response. */
export const serverMessageOf = (failure: unknown): string => (failure instanceof ApiError && failure.response.msg) || ''

/** The `code` of a failed call; `isExpired` names those of an expired login. */
export const codes = { badRequest: 400, unauthorized: 401, forbidden: 405, serverError: 500 } as const

const recordDeletedText = '数据不存在'
export const recordDeleted: ServerEnvelope = { code: codes.serverError, msg: recordDeletedText, data: null }
/** Whether a refusal says that the record no longer exists: the server has no code for that. */
export const isRecordDeleted = (serverMessage: string): boolean => serverMessage.includes(recordDeletedText)

const expiredCodes: number[] = [codes.unauthorized, 1, 40103, 40401]
export const isExpired = (code: number): boolean => expiredCodes.includes(code)

/** For optional data: a refusal gives `undefined`. Without a response or a login, the data may exist, so this rejects. */
export async function undefinedIfRefused<T>(request: Promise<T>): Promise<T | undefined> {
  try {
    return await request
  } catch (failure) {
    if (!serverMessageOf(failure) || isExpired((failure as ApiError).response.code!)) throw failure
  }
}

/** The server's envelope in a response body, if there is one; `code` may be a text. */
export function envelopeIn<T>(body: unknown): ServerEnvelope<T> | undefined {
  const { code } = (body ?? {}) as { code?: unknown }
  const isCode = typeof code === 'number' || (typeof code === 'string' && /^-?\d+$/.test(code))
  return isCode ? { ...(body as ServerEnvelope<T>), code: Number(code) } : undefined
}

/** Every refusal gets a message, whatever its code. */
export const withMessage = <T>(envelope: ServerEnvelope<T>): ServerEnvelope<T> => ({
  ...envelope,
  msg: envelope.msg || (envelope.code === 0 ? '' : '发生错误，请重试'),
})

/** Reads the result of an `originalData` call. Without a readable response, `code` is missing and `msg` says so. */
export function readEnvelope<T>(response: unknown): Partial<ServerEnvelope<T>> & { msg: string } {
  const { data, errMsg } = (response ?? {}) as { data?: unknown; errMsg?: string }
  const envelope = envelopeIn<T>(data)
  return envelope ? withMessage(envelope) : { msg: failureText(errMsg) }
}

/** The server's message after a successful `originalData` call; any other result rejects, as in other calls. */
export async function messageOf(call: Promise<unknown>): Promise<string> {
  const envelope = readEnvelope(await call)
  if (envelope.code !== 0) throw new ApiError(envelope)
  return envelope.msg
}

export const failureText = (errMsg = ''): string => (errMsg.endsWith('timeout') ? '请求超时！' : '请求出错！')
