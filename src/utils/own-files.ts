import { folders, safeFileName, type FolderFile } from '@/shell/files'
import { accountIdOf, type Person } from '@/store/account-storage'

const folderOf = (owner: string): string => `_downloads/appFileManager/${safeFileName(owner, '')}/`

/** Paths of files that are still being written. */
const reserved = new Set<string>()
export const releasePath = (path: string): unknown => reserved.delete(path)

/** Reserves a path with an unused name until its `releasePath`. An incomplete earlier download may be overwritten. */
export async function reservePath(folder: string, name: string): Promise<string> {
  const reservedBefore = new Set(reserved)
  const names = (await folders.list(folder)).map((file) => file.name)
  const isTaken = (other: string) =>
    reservedBefore.has(folder + other) || reserved.has(folder + other) || (names.includes(other) && !names.includes(`${other}lock`))
  let freeName = name
  for (let i = 1; isTaken(freeName); i++) freeName = name.replace(/(\.\w+)?$/, `(${i})$1`)
  reserved.add(folder + freeName)
  return folder + freeName
}

/** Until a download is complete, an empty file with the suffix "lock" is beside it. */
export const isMarker = ({ name, size }: FolderFile): boolean => size === 0 && name.endsWith('lock')

async function moveFiles(from: string, to: string): Promise<void> {
  const files = await folders.list(from)
  const markers = files.filter(isMarker).map(({ name }) => name)
  for (const { name } of files.filter((file) => !isMarker(file))) {
    const path = await reservePath(to, name)
    try {
      if (markers.includes(`${name}lock`)) await folders.write(`${path}lock`, new Blob())
      else await folders.remove(`${path}lock`)
      await folders.move(from + name, path)
      await folders.remove(`${from}${name}lock`)
    } finally {
      releasePath(path)
    }
  }
}

let lastMove: Promise<unknown> = Promise.resolve()

/**
 * The folder with the user's downloads; empty without a login. An older app named it by the phone number: those files move to the first
 * account that logs in with this number.
 */
export async function ownFolder(person: Person): Promise<string> {
  const owner = accountIdOf(person)
  const { phone } = person.vUserInfo.attributes ?? {}
  if (!owner) return ''
  if (phone) lastMove = lastMove.then(() => moveFiles(folderOf(phone), folderOf(owner))).catch(console.error)
  await lastMove
  return folderOf(owner)
}
