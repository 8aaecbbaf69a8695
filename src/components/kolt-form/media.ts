import type { PictureEntry } from '@/corvex-ui/components/d-upload-image/entries'
import { valueKindOf, typesWithValue } from './elementTypes'
import type { AnyElement, FieldRule } from './form-types'

export const MB = 1024 * 1024

/** Lists are joined by ",", so a name can't contain one. */
const safeName = (name = ''): string => name.replaceAll(',', '，')

export interface FileName {
  id: string
  name: string
}

/**
 * Splits `rv` into `count` names. File names that were saved elsewhere may contain commas, so these are split after the file extensions.
 */
export function namesOf(rv: unknown, count: number): string[] {
  const text = String(rv ?? '')
  if (count === 1) return [text]
  const files = text.split(/(?<=\.\w?[a-z]\w*),/i)
  return files.length === count ? files : text.split(',')
}

export function filesOf(sv: unknown, rv: unknown): FileName[] {
  const ids = String(sv ?? '').split(',')
  const names = namesOf(rv, ids.length)
  return ids.flatMap((id, i) => (id ? [{ id, name: names[i] ?? '' }] : []))
}

export const filesValue = (files: FileName[]): { sv: string; rv: string } => ({
  sv: files.map(({ id }) => id).join(),
  rv: files.map(({ name }) => safeName(name)).join(),
})

const fileTypes = typesWithValue('pictures', 'files')
export const holdsFiles = ({ elementName }: Pick<AnyElement, 'elementName'>): boolean => fileTypes.includes(elementName)

/** Whether a picture field is a grid, in which every cell has its own picture. */
export const isGrid = ({ elementName, elementConfig }: Pick<AnyElement, 'elementName' | 'elementConfig'>): boolean =>
  valueKindOf(elementName) === 'pictures' && elementConfig.show_type === '九宫格模式'

export const maxFilesOf = ({ elementName, elementConfig }: Pick<AnyElement, 'elementName' | 'elementConfig'>): number =>
  Number(elementConfig.max_number) || (valueKindOf(elementName) === 'pictures' ? 9 : 999)

/** Adds the files that a field doesn't contain yet; `left` are those beyond the limit. */
export function addFiles(own: FileName[], more: FileName[], maxFiles: number): { files: FileName[]; left: FileName[] } {
  const newFiles = more.filter(({ id }) => !own.some((file) => file.id === id))
  const room = Math.max(0, maxFiles - own.length)
  return { files: [...own, ...newFiles.slice(0, room)], left: newFiles.slice(room) }
}

/** The uploaded pictures, without failed and pending ones. */
export const storedPictures = (entries: PictureEntry[], key: 'fileRefId' | 'id' = 'fileRefId'): FileName[] =>
  entries.flatMap(({ response, id, name, error, progress }) => {
    const file = response?.code === 0 ? response.data[0] : undefined
    if (file) return [{ id: file[key], name: file.fileName }]
    return id && !error && progress === 100 ? [{ id, name }] : []
  })

export const requiredRule = (message: string, isValid?: (value: unknown) => boolean): FieldRule => ({
  required: !isValid,
  message,
  trigger: ['change', 'blur'],
  ...(isValid && { validator: (_: unknown, value: unknown) => isValid(value) }),
})
