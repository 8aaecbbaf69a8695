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
  widest: number
}

/** A column is as wide as its widest cell so far. */
export class ColumnWidths {
  private widths: number[] = []
  private rows: ReportRow[] = []
  /** Number of measured rows. */
  private known = 0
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
    columns.forEach(({ columnName }, place) => {
      this.add(place, columnName, true)
      if (place < levels) this.add(place, '查看更多')
    })
  }

  add(place: number, text: string, isMarked = place < this.levels): void {
    const beside = this.room.padding + (isMarked ? this.room.mark : 0)
    // No character is wider than a Chinese one.
    if (text.length * this.em + beside <= this.widths[place]!) return
    const width = Math.ceil(Math.min(this.measure(text), this.room.widest) + beside)
    if (!(width <= this.widths[place]!)) this.widths[place] = width
  }

  /** Measures the rows added to the list. */
  fit(rows: ReportRow[]): void {
    if (rows !== this.rows) this.known = 0
    this.rows = rows
    for (; this.known < rows.length; this.known++) {
      const { rowData } = rows[this.known]!
      for (let place = 0; place < rowData.length; place++) {
        const cell = rowData[place]
        if (cell) this.fitValue(place, cell.columnValue)
      }
    }
  }

  private fitValue(place: number, value: string | null): void {
    const format = this.formats[place]
    if (!format) return this.add(place, String(value ?? '-'))
    // Some servers send numbers instead of texts.
    const text = String(value ?? '')
    // An exponent hides how many digits there are.
    if (!setsDecimals(format) || /e/i.test(text)) return this.add(place, shownText(value, format))
    const known = this.digits[place] ?? 0
    if (text.length <= known) return
    const point = text.indexOf('.')
    const digits = point < 0 ? text.length : point
    if (digits <= known) return
    this.digits[place] = digits
    this.add(place, shownText(value, format))
  }

  /** Returns `known` itself unless a column has grown. */
  list(known: number[]): number[] {
    return this.widths.length === known.length && this.widths.every((width, place) => width === known[place]) ? known : [...this.widths]
  }
}
