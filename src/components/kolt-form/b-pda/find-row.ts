/**
 * The current scan field, with its value in the open row. A field of the form itself counts as a later field of a row that is always open.
 */
export interface Cell {
  title: string
  /** Each code can be in one row only. */
  isUnique: boolean
  /** The first scan field of a sub-form; the others are later fields. */
  isFirstField: boolean
  hasNextField: boolean
  /** 追加 was on at the scan, and the user may add rows to this sub-form. */
  appends: boolean
  /** The codes of all rows in this field. */
  codes: string[]
  /** The index of the open row, or -1. */
  openRow: number
  /** The value is empty, or neither entered by the user nor one of the expected goods. */
  isFree: boolean
  /** The user has selected the value, or each code replaces the previous one. */
  isReplaceable: boolean
}

export const newRow = -1

/** The index of the row for a scanned code, or `newRow`; a message if the code is refused. The first line that fits decides. */
export function findRowFor(code: string, cell: Cell): number | string {
  const { title, isUnique, isFirstField, hasNextField, appends, codes, openRow, isFree, isReplaceable } = cell
  const isRowOpen = openRow >= 0
  const isInOpenRow = codes[openRow] === code
  const rowWithCode = codes.indexOf(code)
  const startsRow = isFirstField || !isRowOpen
  const advice = hasNextField ? '请点下一个' : isFirstField ? '请换一行或打开追加' : '已经是最后一个'

  if (isUnique && isInOpenRow) return openRow
  if (isUnique && rowWithCode >= 0) return isRowOpen && !isFirstField && isFree ? '列表中已有该数据' : rowWithCode
  if (startsRow && appends) return newRow
  if (startsRow && isUnique) return '列表中没有该数据'
  if (!isRowOpen) return '列表没有数据且未开启追加'
  if (isInOpenRow || isFree || isReplaceable) return openRow
  return `${title}已有内容，${advice}；要更正，先点一下输入框`
}
