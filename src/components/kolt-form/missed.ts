import { storage, storedMap } from '@/shell/storage'
import type { AnyElement } from './host'
import type { AutoQuoteTask, RowTask } from './queue'
import { fieldKey } from './rights'

/** A quote without an answer: the fields that it fills still hold what belonged to the value before. */
export interface MissedQuote extends AutoQuoteTask {
  /** Title of the field that sets it off. */
  title: string
  /** Keys of those fields, as far as they are known and hold what belonged to that value. */
  fields: string[]
}

/** A computation without an answer, with the title of the field that sets it off. */
export type MissedComputation = Pick<RowTask, 'subformId' | 'row'> & { title: string }

type Keyed = Pick<AnyElement, 'un'> & { elementConfig?: { el?: unknown }; parentWidgetId?: string; rowNoId?: string }

/** Only the answers of a quote tell which fields it fills; later sessions know it from the start. */
let filledBy: Map<string, string[]> | undefined
const known = () => (filledBy ??= storedMap<string[]>('quotedFields'))

/** Keys of the fields that a quote is known to fill. */
export const filledFields = (functionId: string): string[] => known().get(functionId) ?? []

export function noteFilled(functionId: string, key: string): void {
  const keys = filledFields(functionId)
  if (keys.includes(key)) return
  known().set(functionId, [...keys, key])
  storage.set('quotedFields', [...known()].slice(-200))
}

/** The quotes and computations of a form that have failed since their fields changed. */
export class MissedQuotes {
  list: MissedQuote[] = []
  uncomputed: MissedComputation[] = []

  get isEmpty(): boolean {
    return !this.list.length && !this.uncomputed.length
  }

  add(task: AutoQuoteTask, title: string, isOld: (key: string) => boolean = () => true): void {
    this.drop(task)
    const fields = filledFields(task.functionId).filter((key) => key !== task.triggerUn && isOld(key))
    this.list.push({ ...task, title, fields })
  }

  /** The quote is asked anew. */
  drop({ triggerUn, row }: Pick<AutoQuoteTask, 'triggerUn' | 'row'>): void {
    this.list = this.list.filter((it) => it.triggerUn !== triggerUn || it.row !== row)
  }

  /** What the user has filled in himself stays, whatever the quote brings later. */
  filled(item: Keyed): void {
    const key = fieldKey(item)
    this.list = this.list.flatMap((it) => {
      if (!it.fields.includes(key) || it.row !== item.rowNoId) return it
      const fields = it.fields.filter((field) => field !== key)
      return fields.length ? { ...it, fields } : []
    })
  }

  /** What a field says about itself while its value, or what it should have filled, is out of date. */
  noteOf(item: Keyed): string {
    if (this.isEmpty) return ''
    const key = fieldKey(item)
    const own = this.list.filter(({ row }) => !row || row === item.rowNoId)
    const source = own.find(({ fields }) => fields.includes(key))
    if (source) return `没有随「${source.title}」更新`
    if (own.some(({ triggerUn, fields }) => triggerUn === key && !fields.length)) return '由它带出的内容没有更新'
    const sum = item.elementConfig?.el ? this.uncomputed.find((it) => isAbout(it, item)) : undefined
    return sum ? `可能没有随「${sum.title}」更新` : ''
  }
}

/** What was changed in a row changes no other row; only the server knows more. */
const isAbout = ({ subformId, row }: MissedComputation, { parentWidgetId, rowNoId }: Keyed) =>
  !subformId || subformId !== parentWidgetId || row === rowNoId

/** What the user is asked before a save; `titleOf` names a field, `numberOf` the row of a quote. */
export function questionAbout(
  list: MissedQuote[],
  titleOf: (key: string) => string,
  numberOf: (quote: MissedQuote) => number | undefined,
): { content: string; confirmText: string; cancelText: string } {
  const lines = list.map((quote) => {
    const { title, fields, subformId } = quote
    const place = subformId ? `${titleOf(subformId)}第 ${numberOf(quote)} 行：` : ''
    const names = fields.map((key) => `「${titleOf(key)}」`).join('、')
    return place + (names ? `${names}没有随「${title}」更新，还是原来的内容。` : `由「${title}」带出的内容没有更新，请核对。`)
  })
  const clears = list.some(({ fields }) => fields.length)
  return { content: lines.join('\n'), confirmText: clears ? '清空并保存' : '仍然保存', cancelText: clears ? '返回填写' : '返回核对' }
}
