const longest = 155

/** The size at which a picture is drawn; nothing as long as its own is not known. */
export function boxOf(width: number, height: number): { width: string; height: string } | undefined {
  if (!width || !height) return undefined
  const scale = longest / Math.max(width, height)
  return { width: `${width * scale}px`, height: `${height * scale}px` }
}

const kinds: [picture: string, endings: string[]][] = [
  ['pdf', ['pdf']],
  ['word', ['doc', 'docx']],
  ['xls', ['xls', 'xlsx']],
  ['ppt', ['ppt', 'pptx']],
]
export const endingOf = (name: string): string => name.split('.').at(-1)!

/** The picture for a kind of file. */
export function pictureOf(type: unknown): string {
  const ending = String(type).toLowerCase()
  return `/static/img/${kinds.find(([, endings]) => endings.includes(ending))?.[0] ?? 'other'}.svg`
}

/** A file of the file space, as a message names it. */
export interface SpaceFile {
  id?: string
  fileName?: string
  fileType?: string
  fileSize?: number
}
