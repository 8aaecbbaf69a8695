/** Formats "2026-03-05 09:30:12" as "2026 年 03 月 05 日 09 时 30 分". */
export function formatLongTime(time = ''): string {
  const parts = time.match(/\d+/g) ?? []
  return ['年', '月', '日', '时', '分'].flatMap((unit, i) => (parts[i] ? [parts[i], unit] : [])).join(' ')
}
