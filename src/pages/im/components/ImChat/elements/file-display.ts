const maxImageSize = 155

/** The size at which an image is shown; undefined while its own size is unknown. */
export function fitImage(width: number, height: number): { width: string; height: string } | undefined {
  if (!width || !height) return undefined
  const scale = maxImageSize / Math.max(width, height)
  return { width: `${width * scale}px`, height: `${height * scale}px` }
}

const fileIcons: [picture: string, extensions: string[]][] = [
  ['pdf', ['pdf']],
  ['word', ['doc', 'docx']],
  ['xls', ['xls', 'xlsx']],
  ['ppt', ['ppt', 'pptx']],
]
export const extensionOf = (name: string): string => name.split('.').at(-1)!

/** The icon for a file type. */
export function fileIconOf(type: unknown): string {
  const extension = String(type).toLowerCase()
  return `/static/img/${fileIcons.find(([, extensions]) => extensions.includes(extension))?.[0] ?? 'other'}.svg`
}

/** A file of the file space, as described in a message. */
export interface SpaceFile {
  id?: string
  fileName?: string
  fileType?: string
  fileSize?: number
}
