/** 1536 as "1.50KB". */
export function sizeText(bytes: number): string {
  // 2097152 bytes are 2048 KB, hence "2.00MB"; larger sizes stay in MB.
  const size = bytes / 1024
  return size < 1024 ? `${size.toFixed(2)}KB` : `${(size / 1024).toFixed(2)}MB`
}
