/** "2.0KB", above 1024 KB "1.0M"; nothing is smaller than "0.1KB". */
export function shortSize(bytes: number | string | undefined): string {
  const kilobytes = Math.trunc(Number(bytes ?? 0)) / 1024
  if (kilobytes > 1024) return `${(kilobytes / 1024).toFixed(1)}M`
  return `${Math.max(0.1, Number(kilobytes.toFixed(1))).toFixed(1)}KB`
}

export const noHandlerText = '没有可选的处理人，请联系管理员'
