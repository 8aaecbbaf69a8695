import { readFileSync } from 'node:fs'
import type { StoredFile } from '../src/http/groups/others'
import { perWorld, type World } from './core'
import { drawPicture } from './pictures'

export interface ServerFile {
  id: string
  name: string
  type: string
  bytes: Uint8Array<ArrayBuffer>
}

const stored = perWorld(() => new Map<string, ServerFile>())

export function storeFile(world: World, name: string, type: string, bytes: ArrayBuffer | Uint8Array<ArrayBuffer>): ServerFile {
  const file = { id: world.newId('f'), name, type: type || 'application/octet-stream', bytes: new Uint8Array(bytes) }
  stored(world).set(file.id, file)
  return file
}

/** The file id of a sample video; all of them have the same content. */
export const sampleVideoId = (about: string): string => `video_${Buffer.from(about).toString('base64url')}`
export const isSampleVideo = (id: string): boolean => id.startsWith('video_')

/** An uploaded file, or a picture or video of the sample records. */
export function findFile(world: World, id: string): ServerFile | undefined {
  const svg = drawPicture(id)
  if (svg) return { id, name: `${id}.svg`, type: 'image/svg+xml', bytes: new TextEncoder().encode(svg) }
  if (isSampleVideo(id))
    return { id, name: `${id}.webm`, type: 'video/webm', bytes: new Uint8Array(readFileSync('sandbox/web/machine.webm')) }
  return stored(world).get(id)
}

export const asStoredFile = ({ id, name, bytes }: ServerFile): StoredFile => ({
  id,
  fileRefId: id,
  fileName: name,
  fileType: name.split('.').at(-1)!,
  fileSize: bytes.length,
})

/** Responds with a file; the headers keep uploaded scripts from running in the app's origin. */
export function sendFile(file: ServerFile | undefined, asDownload = false): Response {
  if (!file) return new Response('', { status: 404 })
  return new Response(file.bytes, {
    headers: {
      'content-type': file.type,
      'content-security-policy': "sandbox; default-src 'none'; style-src 'unsafe-inline'",
      'x-content-type-options': 'nosniff',
      'cache-control': 'max-age=3600',
      ...(asDownload && { 'content-disposition': `attachment; filename*=UTF-8''${encodeURIComponent(file.name)}` }),
    },
  })
}
