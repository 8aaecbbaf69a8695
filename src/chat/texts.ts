import { reactiveNow } from '@/shell/clock'
import type { Contents, Message } from './records'

const typeTexts: Partial<Record<Message['type'], string>> = { image: '[图片]', video: '[视频]', audio: '[语音]', file: '[文件]' }

/** Parses JSON from other people; an empty record if it isn't valid. */
export function readRecord<T extends object>(text = ''): Partial<T> {
  try {
    return Object(JSON.parse(text || '{}'))
  } catch {
    return {}
  }
}

function customText({ data, description = '' }: Contents['custom']): string {
  return data === 'kolt-file' ? `[文件] ${description}` : (readRecord<{ title: string }>(data).title ?? '[消息]')
}

/** The text instead of a recalled message. */
export const revokedText = ({ from, nick }: Message, userID: string): string => `${from === userID ? '你' : nick}撤回了一条消息`

/** A message on one line. */
export function summaryOf(message: Message | undefined, userID: string): string {
  if (!message) return ''
  if (message.isRevoked) return revokedText(message, userID)
  if (message.type === 'text' || message.type === 'tip') return message.payload.text ?? ''
  return message.type === 'custom' ? customText(message.payload) : (typeTexts[message.type] ?? '[消息]')
}

/** Shown for a person without a picture. */
export function initialsOf(name: string): string {
  const text = name || '暂无'
  return /^\p{Script=Han}/u.test(text) ? [...text].slice(-2).join('') : [...text][0]!
}

const days = '日一二三四五六'
const toTwoDigits = (value: number) => String(value).padStart(2, '0')
const startOfDay = (time: number) => new Date(time).setHours(0, 0, 0, 0)

/** "09:05", "昨天", "周三", "3月5日" or "2025年3月5日": as short as possible. */
export function dayOf(time: number, now = reactiveNow()): string {
  const date = new Date(time)
  const daysAgo = Math.round((startOfDay(now) - startOfDay(time)) / 86_400_000)
  if (daysAgo <= 0) return timeTextOf(time)
  if (daysAgo === 1) return '昨天'
  if (daysAgo < 7) return `周${days[date.getDay()]}`
  const day = `${date.getMonth() + 1}月${date.getDate()}日`
  return date.getFullYear() === new Date(now).getFullYear() ? day : `${date.getFullYear()}年${day}`
}

const timeTextOf = (time: number) => `${toTwoDigits(new Date(time).getHours())}:${toTwoDigits(new Date(time).getMinutes())}`

/** The time above a message; empty less than 5 minutes after the previous one. */
export function separatorOf(time: number, before = 0, now = reactiveNow()): string {
  if (time - before < 5 * 60_000) return ''
  return startOfDay(time) === startOfDay(now) ? timeTextOf(time) : `${dayOf(time, now)} ${timeTextOf(time)}`
}
