import type { CSSProperties } from 'vue'

export type CellValue = string | number | string[] | false | null | undefined

/** What a cell is given, besides its looks. */
export interface CellField {
  label: string
  text?: CellValue
  /** "image" and "file": `text` holds market file ids. */
  type?: string
  hideMaohao?: boolean
  hideForNull?: boolean
  labelCustomStyle?: CSSProperties
}

/** 0 is a value. */
export const isEmpty = (value: CellValue): boolean => (Array.isArray(value) ? !value.length : !value && value !== 0)

/** One id is a list of one; the server may send them as numbers. */
export const idsOf = (value: unknown): string[] =>
  [value].flat().flatMap((id) => ((typeof id === 'string' || typeof id === 'number') && id ? [String(id)] : []))
