import { dEnv } from '@/edition'
import { platform } from '@/http/common'
import { envelopeIn, isExpired } from '@/http/envelope'
import type { StoredFile } from '@/http/groups/others'
import type { Session } from '@/http/session'
import { normalize } from '@/http/normalize'
import { isOwn } from '@/shell/addresses'
import { toQuery, withQuery } from '@/shell/network'
import { upload, type UploadRecord } from '@/shell/transfer'

/** The file space's answer to an upload; `code` 0 means stored. */
export interface SpaceUploadReply {
  code: number
  msg?: string
  data: StoredFile[]
  /** It did not reach the server, or nobody was logged in: the same file may be stored the next time. */
  isLost?: boolean
}

let session: Session | undefined

/** Files don't go through the client of the calls, but with the same login. */
export const installSpace = (own: Session): void => void (session = own)

/**
 * The address of a stored file as the app itself asks for it: whoever came by a link may stand in a frame of another site, and
 * his login goes along. Only to our own server, as others have written some of these addresses.
 */
export const withLogin = (url: string): string => (!isOwn(url) || /[?&]JWT=/.test(url) ? url : withQuery(url, toQuery(session?.byLink)))

/** The address of a stored file for others: it never carries the login. */
export const sharedAddress = (id: string): string => `${dEnv.BASE_URL}/space/${encodeURIComponent(id)}`
/** The address of a stored file. */
export const fileAddress = (id: string): string => withLogin(sharedAddress(id))
/** The picture of a record that is a document. */
export const documentAddress = (id: string): string =>
  withLogin(`${dEnv.BASE_URL}/space/previewFormViewFile/${encodeURIComponent(id)}?type=2`)
export const downloadAddress = (id: string): string => withQuery(fileAddress(id), 'action=download')
export const thumbAddress = (id: string): string => withQuery(fileAddress(id), 'imageShowType=thumb')
/** A thumbnail that is so many pixels wide. */
export const smallAddress = (id: string, width: number): string => withQuery(thumbAddress(id), `thumbPX=${width}`)
/** The whole picture behind the address of a thumbnail. */
export const wholePicture = (address: string): string => address.replace(/[?&]imageShowType=thumb(&thumbWidth=\d+)?$/i, '')

function read(body: string): SpaceUploadReply | undefined {
  try {
    const answer = JSON.parse(body)
    const reply = envelopeIn<StoredFile[]>(answer)
    if (reply?.code === 0 && reply.data?.[0]?.id) return normalize(reply)
    const msg = [answer.msg, answer.data].find((text) => text && typeof text === 'string')
    return { code: reply?.code || -1, msg, data: [] }
  } catch {
    return undefined
  }
}

/** Sends a file and says what became of it: only `code` 0 stands for a stored one. Never rejects. */
export async function storeFile(
  record: Omit<UploadRecord, 'name'> & { name?: string },
): Promise<SpaceUploadReply & { statusCode: number }> {
  const cookie = session?.cookie
  const { statusCode, data } = await upload({ name: 'files', ...record, url: withLogin(record.url) }).catch(() => ({
    statusCode: 0,
    data: '',
  }))
  const reply = read(data) ?? { code: -1, data: [] }
  // To a file 1 is a refusal like others.
  const hasExpired = isExpired(reply.code > 1 ? reply.code : statusCode)
  if (hasExpired) session?.expire(cookie)
  return { ...reply, isLost: hasExpired || !statusCode, msg: reply.msg || (reply.code === 0 ? '' : '上传失败，请重试'), statusCode }
}

/** Where files go that belong to a unit. */
export const spaceAddress = (systemid?: string): string =>
  `${dEnv.BASE_URL}/space/?frontEnd=mobile&systemid=${encodeURIComponent(systemid || platform)}`
