import type { CSSProperties } from 'vue'

export type CellValue = string | number | string[] | false | null | undefined

/** The props of a cell that depend on its content. */
export interface CellField {
  label: string
  text?: CellValue
  /** "image" and "file": `text` holds market file ids. */
  type?: string
  hideMaohao?: boolean
  hideForNull?: boolean
  labelCustomStyle?: CSSProperties
}

/** 0 isn't empty. */
export const isEmpty = (value: CellValue): boolean => (Array.isArray(value) ? !value.length : !value && value !== 0)

/** A single id becomes a list; the server may send ids as numbers. */
export const idsOf = (value: unknown): string[] =>
  [value].flat().flatMap((id) => ((typeof id === 'string' || typeof id === 'number') && id ? [String(id)] : []))
