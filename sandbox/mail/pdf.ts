/*
 * Writes an attachment, as a PDF or as text with a byte order mark, and stores it in the world's
 * files. The PDF is assembled as a string: page content first, then numbered objects, then the
 * table of their positions. Chinese text goes in as big-endian UTF-16 in hex, so the whole PDF
 * stays ASCII and string lengths equal byte counts.
 */
import { storeFile } from '../files'
import type { World } from '../core'

/** ASCII text in one font, everything else in one that the PDF reader provides. */
const toTextOperators = (line: string): string =>
  (line.match(/[ -~]+|[^ -~]+/g) ?? [])
    .map((part) =>
      /[ -~]/.test(part)
        ? `/F1 16 Tf (${part.replace(/[()\\]/g, '')}) Tj`
        : `/F2 16 Tf <${Buffer.from(part, 'utf16le').swap16().toString('hex')}> Tj`,
    )
    .join(' ')

/** A one-page PDF with a few lines. */
function pdf(lines: string[]): string {
  const stream = `BT 24 TL 60 770 Td ${lines.map((line) => `${toTextOperators(line)} T*`).join(' ')} ET`
  // Objects refer to each other by number, which is their place in this list plus one; inserting
  // one in the middle breaks the references.
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 8 0 R /F2 5 0 R >> >> >>',
    `<< /Length ${stream.length} >>\nstream\n${stream}\nendstream`,
    '<< /Type /Font /Subtype /Type0 /BaseFont /STSong-Light /Encoding /UniGB-UCS2-H /DescendantFonts [6 0 R] >>',
    '<< /Type /Font /Subtype /CIDFontType0 /BaseFont /STSong-Light /CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 2 >> /FontDescriptor 7 0 R >>',
    '<< /Type /FontDescriptor /FontName /STSong-Light /Flags 4 /FontBBox [-25 -254 1000 880] /ItalicAngle 0 /Ascent 880 /Descent -120 /CapHeight 880 /StemV 93 >>',
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>',
  ]
  let file = '%PDF-1.4\n'
  // Each entry must be exactly 20 bytes long, hence the padding and the space before the line
  // break.
  const offsets = objects.map((object, i) => {
    const offset = file.length
    file += `${i + 1} 0 obj\n${object}\nendobj\n`
    return `${String(offset).padStart(10, '0')} 00000 n \n`
  })
  // The table also counts the free entry 0: 8 objects give 9.
  const size = objects.length + 1
  return `${file}xref\n0 ${size}\n0000000000 65535 f \n${offsets.join('')}trailer\n<< /Size ${size} /Root 1 0 R >>\nstartxref\n${file.length}\n%%EOF`
}

/** Stores an attachment and returns its file id. */
export function createPdf(world: World, name: string, lines: string[]): string {
  const isPdf = name.endsWith('.pdf')
  const text = isPdf ? pdf(lines) : `\ufeff${lines.join('\r\n')}`
  return storeFile(world, name, isPdf ? 'application/pdf' : 'text/plain', new TextEncoder().encode(text)).id
}
