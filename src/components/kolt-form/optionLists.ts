import { markRaw } from 'vue'
import { typesWithValue } from './elementTypes'
import type { FormElementRecord } from './types'

type Call = 'getEnumBatch' | 'getCascadeBatch'

const typesOf: Record<Call, string[]> = { getEnumBatch: typesWithValue('choice'), getCascadeBatch: typesWithValue('path') }

/** Gives the choice fields of a form their options, with one request for all lists of a kind. */
export class OptionLists {
  /** Grows with every load, so that the fields look again. */
  loads = 0
  /** Some lists did not come: their fields keep what they hold. */
  missing = false
  private items: FormElementRecord[]

  constructor(
    list: FormElementRecord[],
    private ask: (call: Call, ids: string) => Promise<Record<string, unknown>>,
  ) {
    this.items = markRaw(list.flatMap((item) => [item, ...(item.childWidget ?? [])]))
  }

  /** Asks for what is not there yet; tells whether everything is. */
  async load(): Promise<boolean> {
    const came = await Promise.all([this.loadKind('getEnumBatch'), this.loadKind('getCascadeBatch')])
    this.missing = came.includes(false)
    this.loads++
    return !this.missing
  }

  private async loadKind(call: Call): Promise<boolean> {
    const configs = this.items
      .filter(({ elementName }) => typesOf[call].includes(elementName))
      .map(({ elementConfig }) => elementConfig)
      .filter((config) => config.options_value?.enumId && !config.metaData)
    if (!configs.length) return true
    try {
      const lists = await this.ask(call, [...new Set(configs.map((config) => config.options_value.enumId))].join())
      for (const config of configs) config.metaData = lists[config.options_value.enumId] ?? {}
      return true
    } catch {
      return false
    }
  }
}
