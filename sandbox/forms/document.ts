import type { Field, FormRecord, Values } from './fields'
import type { Form } from './form'
import { fieldsOf, isSubform } from './records'

const escape = (text: string) => text.replace(/[&<>"]/g, (char) => `&#${char.charCodeAt(0)};`)
/** Chinese characters are twice as wide as others. */
const widthOf = (text: string) => [...text].reduce((sum, char) => sum + (char > '\u2e80' ? 2 : 1), 0)
function cut(text: string, width: number): string {
  let kept = text
  while (widthOf(kept) > width) kept = kept.slice(0, -1)
  return kept === text ? text : `${kept.slice(0, -1)}…`
}

const plain = new Set(['picture_upload', 'annex_upload', 'video_play', 'segment_line', 'statictext', 'static_picture'])
const isPrinted = ({ elementName }: Field) => !plain.has(elementName) && !elementName.endsWith('_plugin')

export function drawDocument(form: Form, record: FormRecord, company: string, shows: (key: string) => boolean): string {
  let y = 170
  const parts: string[] = []
  const put = (x: number, text: string, more = '') => parts.push(`<text x="${x}" y="${y}" ${more}>${escape(text)}</text>`)
  const line = () => parts.push(`<path d="M60 ${y + 14}H940"/>`)
  const shownAt = (values: Values, { un }: Field) => String(values[un]?.rv ?? '')

  const own = fieldsOf(form.fields).filter((field) => isPrinted(field) && !isSubform(field) && shows(field.un))
  for (let i = 0; i < own.length; i += 2) {
    for (const [place, field] of own.slice(i, i + 2).entries()) {
      put(70 + place * 440, cut(field.title, 16), 'fill="#797b88"')
      put(220 + place * 440, cut(shownAt(record.values, field), 28))
    }
    line()
    y += 46
  }
  for (const rows of fieldsOf(form.fields).filter(isSubform)) {
    const columns = fieldsOf(rows.fields)
      .filter((field) => isPrinted(field) && shows(`${rows.un}.${field.un}`))
      .slice(0, 7)
    const step = 870 / (columns.length || 1)
    y += 24
    put(60, rows.title, 'font-weight="600"')
    y += 44
    columns.forEach((field, i) => put(70 + i * step, cut(field.title, step / 12), 'fill="#797b88"'))
    line()
    for (const { values } of record.rows[rows.un]!) {
      y += 42
      columns.forEach((field, i) => put(70 + i * step, cut(shownAt(values, field), step / 12)))
      line()
    }
    y += 46
  }
  const height = y + 60
  return `<svg xmlns="http://www.w3.org/2000/svg" width="1000" height="${height}" viewBox="0 0 1000 ${height}" font-size="20" fill="#242530" stroke-width="1" font-family="PingFang SC,Noto Sans CJK SC,Source Han Sans SC,Microsoft YaHei,sans-serif">
<rect width="1000" height="${height}" fill="#fff"/><g text-anchor="middle"><text x="500" y="66" font-size="22">${escape(company)}</text>
<text x="500" y="112" font-size="32" font-weight="600">${escape(form.title)}</text></g><g stroke="none">${parts.filter((part) => part.startsWith('<text')).join('')}</g>
<g stroke="#d8dae2">${parts.filter((part) => part.startsWith('<path')).join('')}</g></svg>`
}
