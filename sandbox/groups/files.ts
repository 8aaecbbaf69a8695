/*
 * Stores uploads in the world of the call and serves them again as content, details or logos.
 * Uploads come as attached files or as one Base64 field, and pass `requiringLogin`, which looks
 * for the caller's token among the world's sessions. The content routes go through `serveFile`,
 * which asks for a login only once the `guardFiles` control has switched on the world's `guard`.
 */
import { settings } from '../../settings'
import { asStoredFile, findFile, storeFile, sendFile, type ServerFile } from '../files'
import { ensureFound, perWorld, refuse, type Handlers, type Controls, type PublicCall } from '../core'
import { findEnterprise } from '../market/catalogue'
import { people } from '../people'

/**
 * The limit holds for a single file, not for the batch. A file of exactly 52,428,800 bytes passes.
 */
const maxBytes = 50 * 1024 * 1024

/**
 * Both checks come before the first `storeFile`, so a batch with one oversized file stores
 * nothing. `Promise.all` keeps the results in the order of the files.
 */
async function storeUploads({ world, files }: PublicCall): Promise<ServerFile[]> {
  if (!files.length) refuse('请选择文件')
  if (files.some(({ size }) => size > maxBytes)) refuse('文件不能超过50M')
  return Promise.all(files.map(async (file) => storeFile(world, file.name, file.type, await file.arrayBuffer())))
}

/** Stores a file that was sent as a data URL or as plain Base64 text. */
function storeBase64({ world, fields }: PublicCall): ServerFile {
  // The prefix is optional: `data:image/jpeg;base64,AAAA` gives the type `image/jpeg`, plain
  // `AAAA` falls back to `image/png`. The `s` flag lets the text contain line breaks.
  const [, type = 'image/png', text = ''] = fields.base64Content!.match(/^(?:data:([\w/+.-]+);base64,)?(.*)$/s) ?? []
  const extension = type.split('/')[1]!.replace('jpeg', 'jpg').replace('svg+xml', 'svg')
  return storeFile(world, `${fields.base64FileName || 'file'}.${extension}`, type, Uint8Array.from(Buffer.from(text, 'base64')))
}

const marketRecord = ({ id, name, bytes }: ServerFile) => ({
  id,
  fileOriginalName: name,
  fileExtName: name.split('.').at(-1),
  fileSize: bytes.length,
})

/**
 * Base64 content takes precedence over attached files. The result is a list even for a single
 * file.
 */
const upload = async (call: PublicCall) => (call.fields.base64Content ? [storeBase64(call)] : await storeUploads(call)).map(asStoredFile)

/** Allows a request only for logged-in users. */
const requiringLogin =
  <T>(handler: (call: PublicCall) => T) =>
  (call: PublicCall) => {
    // The cookie wins; the field serves requests that carry the token as a parameter.
    const ownToken = call.cookies.JWT || call.fields.JWT
    return people(call.world).sessions.some(({ token }) => token === ownToken) ? handler(call) : new Response('', { status: 401 })
  }
/** If on, reading files needs a login, as on a production server. */
const guard = perWorld(() => ({ isOn: false }))
/**
 * An explicit `isDownload` overrides the `action` field, as the download route does by passing
 * true.
 */
const serveFile = (call: PublicCall, isDownload = call.fields.action === 'download') => {
  const send = ({ world, path: [id] }: PublicCall) => sendFile(findFile(world, id!), isDownload)
  return (guard(call.world).isOn ? requiringLogin(send) : send)(call)
}

export const controls = {
  guardFiles: (world) => void (guard(world).isOn = true),
} satisfies Controls

// Reading files needs no login, unless `guard` is on.
export const publicHandlers = {
  'GET /space/{0}': (call) => serveFile(call),
  'POST /space': requiringLogin(upload),
  'POST /space/formats': requiringLogin(upload),
  'GET /org/orgunits/{0}/logo': ({ world, path: [id] }) =>
    sendFile(findFile(world, (people(world).units.find((unit) => unit.id === id) ?? findEnterprise(world, id!)).logo)),
  'GET /org/orgidentities/{0}/logo': ({ world, path: [id] }) => {
    const { persons, memberships } = people(world)
    const membership = memberships.find((it) => it.id === id)
    // The id may be a person's `identityId` or the id of a membership, which leads to its person.
    const person = ensureFound(persons.find((it) => it.identityId === id || it.id === membership?.person))
    return sendFile(findFile(world, person.logo))
  },
  'GET /logo/logo/default': () => new Response(null, { status: 302, headers: { location: `/static/img/${settings.edition}/logo.svg` } }),
  'POST /market/file/upload/batch/file': requiringLogin(async (call) => (await storeUploads(call)).map(marketRecord)),
  'GET /market/file/{0}': (call) => serveFile(call),
  'GET /market/file/download/{0}': (call) => serveFile(call, true),
  'GET /market/file/info/list': ({ world, fields }) =>
    (fields.fileIds ?? '')
      .split(',')
      .map((id) => findFile(world, id))
      .filter((file) => file !== undefined)
      .map(marketRecord),
} satisfies Handlers<PublicCall>
