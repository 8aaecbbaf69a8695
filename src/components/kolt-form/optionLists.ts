import { markRaw } from 'vue'
import { typesWithValue } from './elementTypes'
import type { FormElementRecord } from './types'

type Call = 'getEnumBatch' | 'getCascadeBatch'

const typesOf: Record<Call, string[]> = { getEnumBatch: typesWithValue('choice'), getCascadeBatch: typesWithValue('path') }

/** Loads the options of a form's choice fields, with one request for all lists of a kind. */
export class OptionLists {
  /** Increases with every load, so that the fields update. */
  loads = 0
  /** Some lists couldn't be loaded: their fields keep their values. */
  missing = false
  private items: FormElementRecord[]

  constructor(
    list: FormElementRecord[],
    private ask: (call: Call, ids: string) => Promise<Record<string, unknown>>,
  ) {
    this.items = markRaw(list.flatMap((item) => [item, ...(item.childWidget ?? [])]))
  }

  /** Loads the missing lists; returns whether none is missing now. */
  async load(): Promise<boolean> {
    const results = await Promise.all([this.loadKind('getEnumBatch'), this.loadKind('getCascadeBatch')])
    this.missing = results.includes(false)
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
