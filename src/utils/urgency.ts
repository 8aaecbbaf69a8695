import type { EnumPair } from '@/http/groups/others'

const levels = [
  { text: '一般', type: 'success' },
  { text: '重要', type: 'warning' },
  { text: '紧急', type: 'error' },
] as const

export type Urgency = (typeof levels)[number]
export type Level = EnumPair<number | string> | number | string | null | undefined

/** 1 normal, 2 important, 3 urgent; the server sends the number, or a pair with it as `key`. */
export const urgencyCode = (level: Level): number => Number((typeof level === 'object' ? level?.key : level) || 1)

export const urgencyOf = (level: Level): Urgency => levels[urgencyCode(level) - 1] ?? levels[2]
