import type { OilRegion } from '@/http/groups/wasteOil'

const none = { text: '请选择', value: '' }
const all = Array.from({ length: 11 }, (_, i) => ({ text: `${i * 10}%`, value: String(i * 10) }))

/** The end must be above the start. */
export const levelColumns = (start: string) => [
  [none, ...all],
  start ? all.filter(({ value }) => Number(value) > Number(start)) : [none, ...all],
]

/** Preselects the enterprise's first region; it applies once confirmed. */
export const presetRegion = ([first]: readonly OilRegion[]): string[] => [first?.id ?? '', first?.children?.[0]?.id ?? '', '']
