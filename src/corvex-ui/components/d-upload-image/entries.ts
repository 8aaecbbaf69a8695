import type { SpaceUploadReply } from '@/utils/space'

/** A picture that the caller knows as stored. */
export interface StoredPicture {
  url: string
  name?: string
  id?: string
}

/** One tile: a stored picture, or one chosen on the device on its way there. */
export interface PictureEntry {
  key: number
  /** The address of a stored picture. */
  url: string
  /** The address of a chosen one on the device. */
  path: string
  name: string
  id: string
  /** 100 as soon as it is stored. */
  progress: number
  error: boolean
  response?: SpaceUploadReply
  file?: File
  /** Ends a running upload. */
  stop?: () => void
}

let nextKey = 1

export const newEntry = (file: File, path: string): PictureEntry => ({
  key: nextKey++,
  url: '',
  path,
  name: file.name,
  id: '',
  progress: 0,
  error: false,
  file,
})

export const isStored = ({ progress, error }: PictureEntry): boolean => progress === 100 && !error

const isSame = (entry: PictureEntry, { id, url }: StoredPicture): boolean =>
  id ? entry.id === id || !!entry.response?.data.some((file) => file.id === id || file.fileRefId === id) : !!url && entry.url === url

/** What the caller names takes the place of all stored pictures; those on their way, or refused, stay where they are. */
export function withStored(entries: PictureEntry[], pictures: StoredPicture[]): PictureEntry[] {
  const stored = pictures.map(
    (picture) =>
      entries.find((entry) => isSame(entry, picture)) ?? {
        key: nextKey++,
        url: picture.url,
        path: '',
        name: picture.name ?? '',
        id: picture.id ?? '',
        progress: 100,
        error: false,
      },
  )
  entries.forEach((entry, place) => isStored(entry) || stored.splice(place, 0, entry))
  return stored
}
