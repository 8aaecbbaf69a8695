import { settings } from '../../settings'
import { asStoredFile, findFile, storeFile, sendFile, type SpaceFile } from '../files'
import { ensureFound, perWorld, refuse, type Handlers, type Controls, type PublicCall } from '../core'
import { findEnterprise } from '../market/catalogue'
import { people } from '../people'

const most = 50 * 1024 * 1024

async function keepUploads({ world, files }: PublicCall): Promise<SpaceFile[]> {
  if (!files.length) refuse('请选择文件')
  if (files.some(({ size }) => size > most)) refuse('文件不能超过50M')
  return Promise.all(files.map(async (file) => storeFile(world, file.name, file.type, await file.arrayBuffer())))
}

/** Stores a file that was sent as a data URL or as plain Base64 text. */
function keepText({ world, fields }: PublicCall): SpaceFile {
  const [, type = 'image/png', text = ''] = fields.base64Content!.match(/^(?:data:([\w/+.-]+);base64,)?(.*)$/s) ?? []
  const ending = type.split('/')[1]!.replace('jpeg', 'jpg').replace('svg+xml', 'svg')
  return storeFile(world, `${fields.base64FileName || 'file'}.${ending}`, type, Uint8Array.from(Buffer.from(text, 'base64')))
}

const marketRecord = ({ id, name, bytes }: SpaceFile) => ({
  id,
  fileOriginalName: name,
  fileExtName: name.split('.').at(-1),
  fileSize: bytes.length,
})

const upload = async (call: PublicCall) => (call.fields.base64Content ? [keepText(call)] : await keepUploads(call)).map(asStoredFile)

/** Allows a request only for logged-in users. */
const requiringLogin =
  <T>(answer: (call: PublicCall) => T) =>
  (call: PublicCall) => {
    const own = call.cookies.JWT || call.fields.JWT
    return people(call.world).sessions.some(({ token }) => token === own) ? answer(call) : new Response('', { status: 401 })
  }
/** If on, reading files needs a login, as on a production server. */
const guard = perWorld(() => ({ isOn: false }))
const show = (call: PublicCall, isDownload = call.fields.action === 'download') => {
  const send = ({ world, path: [id] }: PublicCall) => sendFile(findFile(world, id!), isDownload)
  return (guard(call.world).isOn ? requiringLogin(send) : send)(call)
}

export const controls = {
  guardFiles: (world) => void (guard(world).isOn = true),
} satisfies Controls

// Reading files needs no login, unless `guard` is on.
export const publicHandlers = {
  'GET /space/{0}': (call) => show(call),
  'POST /space': requiringLogin(upload),
  'POST /space/formats': requiringLogin(upload),
  'GET /org/orgunits/{0}/logo': ({ world, path: [id] }) =>
    sendFile(findFile(world, (people(world).units.find((unit) => unit.id === id) ?? findEnterprise(world, id!)).logo)),
  'GET /org/orgidentities/{0}/logo': ({ world, path: [id] }) => {
    const { persons, memberships } = people(world)
    const membership = memberships.find((it) => it.id === id)
    const person = ensureFound(persons.find((it) => it.identityId === id || it.id === membership?.person))
    return sendFile(findFile(world, person.logo))
  },
  'GET /logo/logo/default': () => new Response(null, { status: 302, headers: { location: `/static/img/${settings.edition}/logo.svg` } }),
  'POST /market/file/upload/batch/file': requiringLogin(async (call) => (await keepUploads(call)).map(marketRecord)),
  'GET /market/file/{0}': (call) => show(call),
  'GET /market/file/download/{0}': (call) => show(call, true),
  'GET /market/file/info/list': ({ world, fields }) =>
    (fields.fileIds ?? '')
      .split(',')
      .map((id) => findFile(world, id))
      .filter((file) => file !== undefined)
      .map(marketRecord),
} satisfies Handlers<PublicCall>
