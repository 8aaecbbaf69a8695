import type { NumberFormat, ReportColumn } from '@/http/groups/report'
import { setsDecimals, shownText } from './cells'
import type { ReportRow } from './rows'

/** Measures a text by adding up the widths of its characters: ten thousand cells take a few milliseconds. All digits are as wide as 0. */
function textMeasure(font: string): (text: string) => number {
  const pen = document.createElement('canvas').getContext('2d')
  const widths = new Float32Array(0x10000)
  if (pen) pen.font = font
  return (text) => {
    let sum = 0
    for (let i = 0; i < text.length; i++) {
      const code = text.charCodeAt(i)
      sum += widths[code] ||= pen?.measureText(text[i]!.replace(/\d/, '0')).width ?? 0
    }
    return sum
  }
}

export interface Room {
  font: string
  /** Left and right together. */
  padding: number
  /** Room for the icon beside the text. */
  mark: number
  /** Longer texts are cut off. */
  maxWidth: number
}

/** A column is as wide as its widest cell so far. */
export class ColumnWidths {
  private widths: number[] = []
  private rows: ReportRow[] = []
  /** Number of measured rows. */
  private measuredRowCount = 0
  private measure: (text: string) => number
  private em: number
  /** Maximum digits before the decimal point, by column. */
  private digits: number[] = []
  private formats: (NumberFormat | undefined)[]

  constructor(
    private room: Room,
    columns: ReportColumn[],
    private levels: number,
    formats: Partial<Record<string, NumberFormat>>,
  ) {
    this.measure = textMeasure(room.font)
    this.em = this.measure('国')
    this.formats = columns.map(({ columnName }) => formats[columnName])
    columns.forEach(({ columnName }, index) => {
      this.add(index, columnName, true)
      if (index < levels) this.add(index, '查看更多')
    })
  }

  add(index: number, text: string, isMarked = index < this.levels): void {
    const extraWidth = this.room.padding + (isMarked ? this.room.mark : 0)
    // No character is wider than a Chinese one.
    if (text.length * this.em + extraWidth <= this.widths[index]!) return
    const width = Math.ceil(Math.min(this.measure(text), this.room.maxWidth) + extraWidth)
    if (!(width <= this.widths[index]!)) this.widths[index] = width
  }

  /** Measures the rows added to the list. */
  measureRows(rows: ReportRow[]): void {
    if (rows !== this.rows) this.measuredRowCount = 0
    this.rows = rows
    for (; this.measuredRowCount < rows.length; this.measuredRowCount++) {
      const { rowData } = rows[this.measuredRowCount]!
      for (let index = 0; index < rowData.length; index++) {
        const cell = rowData[index]
        if (cell) this.measureValue(index, cell.columnValue)
      }
    }
  }

  private measureValue(index: number, value: string | null): void {
    const format = this.formats[index]
    if (!format) return this.add(index, String(value ?? '-'))
    // Some servers send numbers instead of texts.
    const text = String(value ?? '')
    // With a sign or an exponent, the length isn't the number of digits.
    if (!setsDecimals(format) || /^-|e/i.test(text)) return this.add(index, shownText(value, format))
    const maxDigits = this.digits[index] ?? 0
    if (text.length <= maxDigits) return
    const point = text.indexOf('.')
    const digits = point < 0 ? text.length : point
    if (digits <= maxDigits) return
    this.digits[index] = digits
    this.add(index, shownText(value, format))
  }

  /** Returns `known` itself unless a column has grown. */
  list(known: number[]): number[] {
    return this.widths.length === known.length && this.widths.every((width, index) => width === known[index]) ? known : [...this.widths]
  }
}
