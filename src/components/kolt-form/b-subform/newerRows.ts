/*
 * A mixin that brings saved ids and other users' changes into the rows held by the component.
 * Server rows pass through `asRows` before they are compared with the component's own. `takeNewer`
 * first replaces the rows, then starts the formulas and computations that depend on the changed
 * cells, and last handles rows that have disappeared.
 */
import { defineComponent, markRaw } from 'vue'
import { rowRecord } from '../build'
import { spotOf } from '../giving'
import type { SubformRow, SubformRowValue } from '../types'
import { inlineRow } from './inlineRow'
import { mergeRows, rowsLost } from './merged-rows'
import { keyOf, numbered } from './subform-rows'

/** What others have made of the rows since they were read. */
export const newerRows = defineComponent({
  mixins: [inlineRow],
  methods: {
    asRows(values: SubformRowValue[]): SubformRow[] {
      return values.map((row) => rowRecord(this.subform, row))
    },
    /** New rows that are stored by now, by their keys. */
    takeIds(ids: Map<string, string>) {
      const withId = (row: SubformRow): SubformRow => {
        const id = ids.get(keyOf(row))
        // A row whose key has no id in the map stays the same object.
        return id ? { ...row, id: { ...row.id!, isNew: false, formElements: { un: 'id', sv: id, rv: id } } } : row
      }
      this.setRows(this.rowCache.map(withId))
    },
    rowsLost(newer: SubformRowValue[], before: SubformRowValue[]): string[] {
      const rows = this.currentRows()
      const lost = rowsLost(rows, this.asRows(newer), this.asRows(before), this.subform.childWidgetMap!)
      const name = this.columns.find(({ un, hide }) => un !== 'row_no' && !hide)?.un ?? ''
      // The position is looked up in `rows`, the list that was compared, not in `lost`, where a
      // row's index would say nothing about its place in the table.
      return lost.map((row) => String(row[name]?.formElements.rv || `第 ${this.numberAt(rows.indexOf(row))} 行`))
    },
    takeNewer(newer: SubformRowValue[], before: SubformRowValue[]) {
      const columns = this.subform.childWidgetMap!
      const { rows, news, deleted } = mergeRows(this.rowCache, this.asRows(newer), this.asRows(before), columns)
      // Kept from before `setRows`, because `follows` needs the `changed` flags as they were
      // before the merge. A key missing here makes `follows` false, so formulas fill nothing in a
      // row that has just arrived.
      const stood = new Map(this.rowCache.map((row) => [keyOf(row), row]))
      this.ids2Del = markRaw(deleted)
      // Has to come before the loop: `calculateRow` skips a key that it can't find among the
      // current rows.
      this.setRows(numbered(rows))
      for (const [key, names] of news) {
        // What a formula has made of his entries follows them; what he has given himself stays.
        const follows = (un: string) =>
          Boolean(stood.get(key)?.[un]?.changed) && !names.includes(un) && !this.parent.giving.isOwnSince(spotOf(un, key), 0)
        for (const column of names.map((un) => columns[un]!)) {
          this.calculateRow(column, key, follows)
          if (column.needComputed) this.parent.pageComputed(column, key)
        }
      }
      const left = new Set(rows.map(keyOf))
      // Compares keys from before and after; a single missing one is enough to request a
      // computation for the whole sub-form, as no cell of a removed row can start it.
      if (this.isComputed && [...stood.keys()].some((key) => !left.has(key))) this.parent.pageComputed(this.item, undefined, true)
    },
  },
})
