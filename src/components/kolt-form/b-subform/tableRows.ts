import { defineComponent, markRaw } from 'vue'
import type { Page } from '@/shell/page'
import { elementMixin } from '@/static/mixins/elementMixin'
import { placeOf } from '@/components/kolt-form/places'
import { linkNumbers } from '../formula'
import { notFormSysFields } from '../formUtils'
import type { AnyElement, SentRow, WriteExtra, WriteOrigin } from '../host'
import { collectSubform, isEmpty, type CollectOptions } from '../collected-values'
import type { FieldValue, FormElementRecord, SubformColumn, SubformRow, SubformValue } from '../types'
import { keyOf, repeated, valuesOf, withValues } from './subform-rows'

/** The form in which a row is open on a page of its own. */
export interface RowForm extends Pick<Page, 'uploads'> {
  values(): FieldValue[]
  isQuoted(un: string): boolean
  unfollowed(): string[]
  takeAnswer(values: FieldValue[], origin?: WriteOrigin, extra?: WriteExtra): void
}

export interface OpenRow {
  key: string
  /** Missing while the page is on its way. */
  form?: RowForm
}

/** The rows of a sub-form. They are never changed in place, so that an older state can be brought back. */
export const tableRows = defineComponent({
  mixins: [elementMixin],
  data() {
    return {
      rowCache: markRaw((this.item as FormElementRecord).rowCache ?? []) as SubformRow[],
      /** Ids of stored rows that the next save deletes. */
      ids2Del: markRaw([]) as string[],
      openRow: undefined as OpenRow | undefined,
      /** The number fields that formulas may name in a row. */
      numberElements: [] as AnyElement[],
    }
  },
  computed: {
    subform(): FormElementRecord {
      return this.item as FormElementRecord
    },
    columns(): SubformColumn[] {
      return this.subform.childWidget ?? []
    },
    /** Something is computed from the rows. */
    isComputed(): boolean {
      return this.columns.some(({ un, needComputed }) => needComputed && notFormSysFields(un))
    },
  },
  created() {
    const { parent, subform, columns } = this
    this.numberElements = markRaw([...parent.numberElements, ...linkNumbers(columns, subform.showName, parent.calculateArray)])
    parent.fields.set(subform.un, this)
    this.setRows(this.rowCache)
  },
  beforeUnmount() {
    if (this.parent.fields.get(this.item.un) === this) this.parent.fields.delete(this.item.un)
  },
  methods: {
    setRules() {
      if (!this.item.funcInfo.notNull) return
      const message = `${this.item.title}必须包含至少一条数据`
      this.parent.pushRules(this.item.un, [{ message, trigger: ['blur'], validator: () => this.rowCache.length > 0 }])
    },
    setRows(rows: SubformRow[]) {
      const colours = repeated(rows, this.columns)
      for (const row of rows) Object.assign(row, { rowColor: colours.get(keyOf(row)) })
      this.rowCache = markRaw(rows)
      const { miniMapBind } = this.subform
      if (miniMapBind) this.parent.mapEnds = rows.map((row) => placeOf(row[miniMapBind]?.formElements.sv))
      if (this.parent.failures[this.item.un]) this.parent.checkField(this.item.un)
    },
    rowAt(key: string): number {
      return this.rowCache.findIndex((row) => keyOf(row) === key)
    },
    numberAt(index: number): number {
      return Number(this.rowCache[index]?.row_no?.formElements.rv) || index + 1
    },
    getRowNoByRowNoId(key: string): number | undefined {
      const index = this.rowAt(key)
      return index < 0 ? undefined : this.numberAt(index)
    },
    sentRows(): SentRow[] {
      return this.currentRows().map((row, i) => ({ key: keyOf(row), number: this.numberAt(i), values: valuesOf(row) }))
    },
    /** With what is being typed into the open one. */
    currentRows(): SubformRow[] {
      const { openRow } = this
      return this.rowCache.map((row) => (openRow?.form && keyOf(row) === openRow.key ? withValues(row, openRow.form.values()).row : row))
    },
    /** The ids of stored rows that are gone, each once. */
    forget(ids: unknown[]) {
      this.ids2Del = markRaw([...new Set([...this.ids2Del, ...ids.filter((id) => !isEmpty(id)).map(String)])])
    },
    getFormData(options: CollectOptions): SubformValue {
      const deleted = this.ids2Del.map((id) => ({ formElements: [{ un: 'id', sv: id }] }))
      return collectSubform(this.subform, this.currentRows(), deleted, options)
    },
  },
})
