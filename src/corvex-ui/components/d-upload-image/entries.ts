import type { SpaceUploadReply } from '@/utils/space'

/** A stored picture, as the caller passes it. */
export interface StoredPicture {
  url: string
  name?: string
  id?: string
}

/** One tile: a stored picture, or one selected on the device. */
export interface PictureEntry {
  key: number
  /** The address of a stored picture. */
  url: string
  /** The address of a selected one on the device. */
  path: string
  name: string
  id: string
  /** 100 once it is stored. */
  progress: number
  error: boolean
  response?: SpaceUploadReply
  file?: File
  /** Cancels a running upload. */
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

/** Replaces all stored pictures by the caller's. Pending and failed uploads keep their places. */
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
  entries.forEach((entry, index) => isStored(entry) || stored.splice(index, 0, entry))
  return stored
}
