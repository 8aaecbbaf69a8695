import { defineComponent, markRaw } from 'vue'
import { wishes } from '@/shell/wishes'
import { hasAllFiles } from '@/utils/uploads'
import type { FieldComponent, MainForm } from '../host'
import type { FieldValue, SubformRow } from '../types'
import { rowActions, type SubformEditorParam } from './rowActions'
import { keyOf, numbered, valuesOf } from './subform-rows'
import type { RowForm } from './tableRows'

/** What the scanner of a handheld terminal needs of a sub-form: one row stands open in place of the table. */
export interface InlineTable extends FieldComponent {
  rowCache: SubformRow[]
  /** The place of the open row, or -1. */
  openAt: number
  /** Grows with every row that has been opened. */
  opens: number
  /** Files that are not stored yet would go with the open row: then it stays, and the user hears why. */
  mayLeaveRow(wait?: string): boolean
  /** `false`: the row that was open has stayed. */
  openInline(at: number): Promise<boolean>
  /** Adds a row with these values at the end and opens it; `false` when there is none. */
  appendInline(values: FieldValue[]): Promise<boolean>
  closeInline(): void
  openForm(): RowForm | undefined
  /** The values that a new row starts with. */
  defaultValues(): FieldValue[]
  findRow(un: string, text: string): number
}

export const inlineRow = defineComponent({
  mixins: [rowActions],
  data: () => ({
    inline: undefined as SubformEditorParam | undefined,
    opened: undefined as (() => void) | undefined,
    opens: 0,
    touched: undefined as Touch | undefined,
  }),
  computed: {
    openAt(): number {
      return this.inline && this.openRow ? this.rowAt(this.openRow.key) : -1
    },
  },
  methods: {
    openForm(): RowForm | undefined {
      return this.openRow?.form
    },
    mayLeaveRow(wait?: string): boolean {
      const form = this.openForm()
      return !form || hasAllFiles(form, wait)
    },
    async openInline(at: number, actionFrom: SubformEditorParam['actionFrom'] = 'update'): Promise<boolean> {
      if (at === this.openAt) return true
      const row = this.rowCache[at]
      if (!row || !this.mayLeaveRow()) return false
      this.keepInline()
      this.opened?.()
      this.openRow = markRaw({ key: keyOf(row) })
      this.inline = this.editorParam(row, actionFrom)
      await new Promise<void>((done) => (this.opened = done))
      return true
    },
    inlineReady() {
      const form = this.$refs.inline as RowForm
      const { openRow } = this
      if (openRow) openRow.form = form
      form.takeAnswer(valuesOf(this.rowCache[this.openAt] ?? {}))
      this.opens++
      this.opened?.()
    },
    /** What stands in the open row goes into the table. */
    keepInline() {
      const { openRow } = this
      if (openRow?.form) this.takeRow(openRow.key, openRow.form.values())
    },
    async appendInline(values: FieldValue[]): Promise<boolean> {
      const row = this.mayLeaveRow() && this.makeRow(this.rowCache, values)
      if (!row) return false
      const at = this.rowCache.length
      this.setRows(numbered([...this.rowCache, row], at))
      return this.openInline(at, 'add')
    },
    closeInline() {
      this.keepInline()
      this.openRow = undefined
      this.inline = undefined
    },
    defaultValues(): FieldValue[] {
      const row = this.makeRow(this.rowCache)
      return row ? valuesOf(row) : []
    },
    findRow(un: string, text: string): number {
      this.keepInline()
      return this.rowCache.findIndex((row) => String(row[un]?.formElements.rv ?? '') === text)
    },
    async step(by: 1 | -1) {
      // A count that is typed belongs to the row that stands open.
      await this.parent.fields
        .get((this.parent as MainForm).scanned?.[0] ?? '')
        ?.settle?.()
        .finally(wishes.question())
      // Whoever goes on in the row that he sees is not led away from it.
      if (wishes.isPast()) return
      const at = this.openAt + by
      if (at < 0) this.$page.frame?.toast('当前已经是第一页')
      else if (at >= this.rowCache.length) this.$page.frame?.toast('当前已经是最后一页')
      else if (this.mayLeaveRow()) {
        this.$page.frame?.toast(by > 0 ? '正在显示下一条数据' : '正在显示上一条数据')
        void this.openInline(at)
      }
    },
    /** A swipe turns to the row beside. */
    endTouch({ changedTouches: [end] }: TouchEvent) {
      const { touched } = this
      if (!end || !touched) return
      const [x, y] = [end.clientX - touched.clientX, end.clientY - touched.clientY]
      if (Math.abs(x) > 50 && Math.abs(x) > 2 * Math.abs(y)) this.step(x > 0 ? -1 : 1)
    },
  },
})
