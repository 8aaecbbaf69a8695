import { settings } from '../../settings'
import { asStoredFile, findFile, keepFile, sendFile, type SpaceFile } from '../files'
import { found, perWorld, refuse, type Answers, type Controls, type OpenCall } from '../frame'
import { findEnterprise } from '../market/catalogue'
import { people } from '../people'

const most = 50 * 1024 * 1024

async function keepUploads({ world, files }: OpenCall): Promise<SpaceFile[]> {
  if (!files.length) refuse('请选择文件')
  if (files.some(({ size }) => size > most)) refuse('文件不能超过50M')
  return Promise.all(files.map(async (file) => keepFile(world, file.name, file.type, await file.arrayBuffer())))
}

/** A file given as a data address or as bare Base64 text. */
function keepText({ world, fields }: OpenCall): SpaceFile {
  const [, type = 'image/png', text = ''] = fields.base64Content!.match(/^(?:data:([\w/+.-]+);base64,)?(.*)$/s) ?? []
  const ending = type.split('/')[1]!.replace('jpeg', 'jpg').replace('svg+xml', 'svg')
  return keepFile(world, `${fields.base64FileName || 'file'}.${ending}`, type, Uint8Array.from(Buffer.from(text, 'base64')))
}

const marketRecord = ({ id, name, bytes }: SpaceFile) => ({
  id,
  fileOriginalName: name,
  fileExtName: name.split('.').at(-1),
  fileSize: bytes.length,
})

const upload = async (call: OpenCall) => (call.fields.base64Content ? [keepText(call)] : await keepUploads(call)).map(asStoredFile)

/** Only for people who are logged in. */
const guarded =
  <T>(answer: (call: OpenCall) => T) =>
  (call: OpenCall) => {
    const own = call.cookies.JWT || call.fields.JWT
    return people(call.world).sessions.some(({ token }) => token === own) ? answer(call) : new Response('', { status: 401 })
  }
/** A server in use keeps what is stored to them, too. */
const guard = perWorld(() => ({ isOn: false }))
const show = (call: OpenCall, isDownload = call.fields.action === 'download') => {
  const send = ({ world, path: [id] }: OpenCall) => sendFile(findFile(world, id!), isDownload)
  return (guard(call.world).isOn ? guarded(send) : send)(call)
}

export const controls = {
  /** From now on nobody else sees a file. */
  guardFiles: (world) => void (guard(world).isOn = true),
} satisfies Controls

// Pictures are shown without a login.
export const open = {
  'GET /space/{0}': (call) => show(call),
  'POST /space': guarded(upload),
  'POST /space/formats': guarded(upload),
  'GET /org/orgunits/{0}/logo': ({ world, path: [id] }) =>
    sendFile(findFile(world, (people(world).units.find((unit) => unit.id === id) ?? findEnterprise(world, id!)).logo)),
  'GET /org/orgidentities/{0}/logo': ({ world, path: [id] }) => {
    const { persons, seats } = people(world)
    const seat = seats.find((it) => it.id === id)
    const person = found(persons.find((it) => it.identityId === id || it.id === seat?.person))
    return sendFile(findFile(world, person.logo))
  },
  'GET /logo/logo/default': () => new Response(null, { status: 302, headers: { location: `/static/img/${settings.edition}/logo.svg` } }),
  'POST /market/file/upload/batch/file': guarded(async (call) => (await keepUploads(call)).map(marketRecord)),
  'GET /market/file/{0}': (call) => show(call),
  'GET /market/file/download/{0}': (call) => show(call, true),
  'GET /market/file/info/list': ({ world, fields }) =>
    (fields.fileIds ?? '')
      .split(',')
      .map((id) => findFile(world, id))
      .filter((file) => file !== undefined)
      .map(marketRecord),
} satisfies Answers<OpenCall>
