import { dEnv } from '@/edition'
import { platformSystemid } from '@/http/common'
import { envelopeIn, isExpired } from '@/http/envelope'
import type { StoredFile } from '@/http/groups/others'
import type { Session } from '@/http/session'
import { normalize } from '@/http/normalize'
import { isOwn } from '@/shell/addresses'
import { toQuery, withQuery } from '@/shell/network'
import { upload, type UploadRecord } from '@/shell/transfer'

/** The file server's response to an upload; `code` 0 means stored. */
export interface SpaceUploadReply {
  code: number
  msg?: string
  data: StoredFile[]
  /** The file didn't reach the server, or the login had expired: a retry may succeed. */
  isLost?: boolean
}

let session: Session | undefined

/** Files are transferred without the HTTP client, but with the same login. */
export const installSpace = (own: Session): void => void (session = own)

/**
 * Adds the login to a file address for a user who came by a link: the app may be in a frame of another site, without cookies. Only for our
 * own server, as other people have written some of the addresses.
 */
export const withLogin = (url: string): string => (!isOwn(url) || /[?&]JWT=/.test(url) ? url : withQuery(url, toQuery(session?.byLink)))

/** The address of a stored file for other people, without the login. */
export const sharedAddress = (id: string): string => `${dEnv.BASE_URL}/space/${encodeURIComponent(id)}`
/** The address of a stored file. */
export const fileAddress = (id: string): string => withLogin(sharedAddress(id))
/** The picture of a record that is a document. */
export const documentAddress = (id: string): string =>
  withLogin(`${dEnv.BASE_URL}/space/previewFormViewFile/${encodeURIComponent(id)}?type=2`)
export const downloadAddress = (id: string): string => withQuery(fileAddress(id), 'action=download')
export const thumbAddress = (id: string): string => withQuery(fileAddress(id), 'imageShowType=thumb')
/** A thumbnail with a width in pixels. */
export const smallAddress = (id: string, width: number): string => withQuery(thumbAddress(id), `thumbPX=${width}`)
/** The address of the full-size picture for that of a thumbnail. */
export const wholePicture = (address: string): string => address.replace(/[?&]imageShowType=thumb(&thumbWidth=\d+)?$/i, '')

function read(body: string): SpaceUploadReply | undefined {
  try {
    const response = JSON.parse(body)
    const reply = envelopeIn<StoredFile[]>(response)
    if (reply?.code === 0 && reply.data?.[0]?.id) return normalize(reply)
    const msg = [response.msg, response.data].find((text) => text && typeof text === 'string')
    return { code: reply?.code || -1, msg, data: [] }
  } catch {
    return undefined
  }
}

/** Uploads a file. Never rejects; only `code` 0 means that it is stored. */
export async function storeFile(
  record: Omit<UploadRecord, 'name'> & { name?: string },
): Promise<SpaceUploadReply & { statusCode: number }> {
  const cookie = session?.cookie
  const { statusCode, data } = await upload({ name: 'files', ...record, url: withLogin(record.url) }).catch(() => ({
    statusCode: 0,
    data: '',
  }))
  const reply = read(data) ?? { code: -1, data: [] }
  // For uploads, code 1 doesn't mean an expired login.
  const hasExpired = isExpired(reply.code > 1 ? reply.code : statusCode)
  if (hasExpired) session?.expire(cookie)
  return { ...reply, isLost: hasExpired || !statusCode, msg: reply.msg || (reply.code === 0 ? '' : '上传失败，请重试'), statusCode }
}

/** The address for uploads that belong to an enterprise. */
export const spaceAddress = (systemid?: string): string =>
  `${dEnv.BASE_URL}/space/?frontEnd=mobile&systemid=${encodeURIComponent(systemid || platformSystemid)}`
