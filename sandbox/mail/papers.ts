/*
 * Turns a few lines into a file and stores it under the given name: a small handwritten PDF for
 * ".pdf", otherwise UTF-8 text with a byte order mark. The PDF's lengths and offsets count
 * characters, which equal bytes only while the lines are ASCII.
 */
import { keepFile } from '../files'
import type { World } from '../frame'

/** A one-page PDF with a few lines of plain letters. */
function pdf(lines: string[]): string {
  const text = lines.map((line) => `(${line.replace(/[()\\]/g, '')}) Tj T*`).join(' ')
  const stream = `BT /F1 16 Tf 24 TL 60 770 Td ${text} ET`
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R >> >> >>',
    `<< /Length ${stream.length} >>\nstream\n${stream}\nendstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
  ]
  let file = '%PDF-1.4\n'
  // The cross-reference table needs the position of each object, so it is noted before the object
  // is appended. The first one starts at 9, right after the header.
  const places = objects.map((object, i) => {
    const place = file.length
    file += `${i + 1} 0 obj\n${object}\nendobj\n`
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  return `${file}xref\n0 6\n0000000000 65535 f \n${places.join('')}trailer\n<< /Size 6 /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF`
}

/** Puts an attachment into the file space; the answer is its id. */
export function paper(world: World, name: string, lines: string[]): string {
  const isPdf = name.endsWith('.pdf')
  const text = isPdf ? pdf(lines) : `\ufeff${lines.join('\r\n')}`
  return keepFile(world, name, isPdf ? 'application/pdf' : 'text/plain', new TextEncoder().encode(text)).id
}
