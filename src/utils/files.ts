const kinds = { pdf: 'pdf', ppt: 'ppt', doc: 'word', xls: 'xls' }

/** The part of a file name after the last "."; without one, the whole name. */
export const getSuffixName = (name: string): string => name.split(/\\+/).at(-1)!.split('.').at(-1)!

/** The icon for a file's type. */
export function getImageByName(name?: string | null): string {
  const suffix = getSuffixName(name ?? '').toLowerCase()
  const kind = Object.entries(kinds).find(([part]) => suffix.includes(part))?.[1] ?? 'other'
  return `/static/img/${kind}.svg`
}

/** 1536 as "1.50KB"; a missing size counts as 0. */
export function sizeText(bytes: unknown): string {
  const size = (Number(bytes) || 0) / 1024
  return size < 1024 ? `${size.toFixed(2)}KB` : `${(size / 1024).toFixed(2)}MB`
}

/** 1536 as "1.50KB", 512 as "512B"; empty without a size. */
export function getFileSize(bytes: number | string | null | undefined, decimals = 2): string {
  let size = Number(bytes ?? 0)
  if (!size) return ''
  if (size < 1024) return `${size}B`
  const units = ['KB', 'MB', 'G', 'T']
  let unit = -1
  while (size >= 1024 && unit < units.length - 1) {
    size /= 1024
    unit++
  }
  return size.toFixed(decimals || 2) + units[unit]
}
