/*
 * While a stored flag is set, copies console output into a reactive list, newest first; the flag
 * also turns the copying on again when this module loads.
 */
import { shallowReactive } from 'vue'
import { storage } from './storage'

export interface LogLine {
  level: 'log' | 'info' | 'warn' | 'error'
  time: Date
  text: string
}

const key = 'storage_vQDdebugging'
const levels = ['log', 'info', 'warn', 'error'] as const
/**
 * Taken before `show` replaces them, so a repeated `show` nests no wrappers and `hide` can restore
 * them.
 */
const originalMethods = Object.fromEntries(levels.map((level) => [level, console[level]]))

/** The app's log, for phones without a computer at hand: only the texts, never the logged records. */
export const log = {
  state: shallowReactive({ shown: false }),
  lines: shallowReactive<LogLine[]>([]),
  show(): void {
    storage.set(key, '1')
    log.state.shown = true
    for (const level of levels) {
      console[level] = (...parts: unknown[]) => {
        originalMethods[level]!(...parts)
        // `console.warn('a', {}, new TypeError('b'))` gives 'a TypeError': an error's message is
        // left out too.
        const texts = parts.map((part) => (part instanceof Error ? part.name : part)).filter((part) => typeof part === 'string')
        log.lines.unshift({ level, time: new Date(), text: texts.join(' ') })
        // Keeps indexes 0 to 299, so the oldest line drops out.
        log.lines.splice(300)
      }
    }
  },
  hide(): void {
    storage.remove(key)
    log.state.shown = false
    log.lines.splice(0)
    Object.assign(console, originalMethods)
  },
  toggle(): void {
    if (storage.get(key) === undefined) log.show()
    else log.hide()
  },
}

if (storage.get(key) !== undefined) log.show()
