/*
 * Draws a record as an SVG page: heading, main fields in two columns, then a table for each
 * sub-form. One running `y`, the baseline of the current line, is shared by the helpers, so the
 * drawing steps must run from top to bottom. The markup is assembled last, when the final `y`
 * gives the height.
 */
import type { Field, FormRecord, Values } from './fields'
import type { Form } from './form'
import { fieldsOf, isSubform } from './records'

const escape = (text: string) => text.replace(/[&<>"]/g, (char) => `&#${char.charCodeAt(0)};`)
/** Chinese characters are twice as wide as others. */
const widthOf = (text: string) => [...text].reduce((sum, char) => sum + (char > '\u2e80' ? 2 : 1), 0)
/**
 * Cuts until the text fits, then gives up one more character for the ellipsis. Ten Chinese
 * characters at width 16 are cut to eight, and the result is seven and "…".
 */
function truncate(text: string, width: number): string {
  let shortened = text
  while (widthOf(shortened) > width) shortened = shortened.slice(0, -1)
  return shortened === text ? text : `${shortened.slice(0, -1)}…`
}

const unprintedElements = new Set(['picture_upload', 'annex_upload', 'video_play', 'segment_line', 'statictext', 'static_picture'])
const isPrinted = ({ elementName }: Field) => !unprintedElements.has(elementName) && !elementName.endsWith('_plugin')

export function drawDocument(form: Form, record: FormRecord, company: string, shows: (key: string) => boolean): string {
  let y = 170
  const svgElements: string[] = []
  const addText = (x: number, text: string, more = '') => svgElements.push(`<text x="${x}" y="${y}" ${more}>${escape(text)}</text>`)
  const addLine = () => svgElements.push(`<path d="M60 ${y + 14}H940"/>`)
  const displayedText = (values: Values, { un }: Field) => String(values[un]?.rv ?? '')

  // Filtering comes before pairing, so hidden fields leave no gaps in the two columns.
  const mainFields = fieldsOf(form.fields).filter((field) => isPrinted(field) && !isSubform(field) && shows(field.un))
  for (let i = 0; i < mainFields.length; i += 2) {
    for (const [column, field] of mainFields.slice(i, i + 2).entries()) {
      addText(70 + column * 440, truncate(field.title, 16), 'fill="#797b88"')
      addText(220 + column * 440, truncate(displayedText(record.values, field), 28))
    }
    addLine()
    y += 46
  }
  for (const rows of fieldsOf(form.fields).filter(isSubform)) {
    // Columns after the seventh are dropped to keep the rest readable.
    const columns = fieldsOf(rows.fields)
      .filter((field) => isPrinted(field) && shows(`${rows.un}.${field.un}`))
      .slice(0, 7)
    // The columns share 870 units evenly; `|| 1` avoids a division by zero. Seven columns are
    // about 124 wide, and `step / 12` then allows a text width of 10, or five Chinese characters.
    const step = 870 / (columns.length || 1)
    y += 24
    addText(60, rows.title, 'font-weight="600"')
    y += 44
    columns.forEach((field, i) => addText(70 + i * step, truncate(field.title, step / 12), 'fill="#797b88"'))
    addLine()
    // Each sub-form needs an entry in `record.rows`, even an empty list; a missing one throws.
    for (const { values } of record.rows[rows.un]!) {
      y += 42
      columns.forEach((field, i) => addText(70 + i * step, truncate(displayedText(values, field), step / 12)))
      addLine()
    }
    y += 46
  }
  // Leaves a margin of 60 below the last position.
  const height = y + 60
  // Texts and lines are told apart by how their strings begin, because only the lines' group has a
  // stroke.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="1000" height="${height}" viewBox="0 0 1000 ${height}" font-size="20" fill="#242530" stroke-width="1" font-family="PingFang SC,Noto Sans CJK SC,Source Han Sans SC,Microsoft YaHei,sans-serif">
<rect width="1000" height="${height}" fill="#fff"/><g text-anchor="middle"><text x="500" y="66" font-size="22">${escape(company)}</text>
<text x="500" y="112" font-size="32" font-weight="600">${escape(form.title)}</text></g><g stroke="none">${svgElements.filter((part) => part.startsWith('<text')).join('')}</g>
<g stroke="#d8dae2">${svgElements.filter((part) => part.startsWith('<path')).join('')}</g></svg>`
}
