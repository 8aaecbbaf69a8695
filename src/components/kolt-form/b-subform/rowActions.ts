import { defineComponent, markRaw } from 'vue'
import { openRow as openRowPage } from '@/pages/enterprise/subform/open'
import type { Access } from '@/shell/page'
import type { TableRow } from '@/static/mixins/table'
import { sameFieldValue, sameValue } from '../formUtils'
import { spotOf } from '../giving'
import type { FormBefore, FormHost } from '../host'
import { filledFields } from '../missed'
import { fieldKey } from '../rights'
import type { ExtParam, FieldValue, SubformColumn, SubformRow } from '../types'
import { rowAnswers } from './rowAnswers'
import { keyOf, numbered, valuesOf } from './subform-rows'
import type { OpenRow } from './tableRows'

interface RowAction {
  text: string
  color?: string
  run: () => unknown
}

/** What the page that edits a row is given. */
export interface SubformEditorParam {
  actionType: 'update' | 'show'
  /** "add" for a new or copied row. */
  actionFrom: 'add' | 'update'
  /** The columns with the row's values. */
  detailChildWidget: SubformColumn[]
  detailExtParam: ExtParam
  title: string
  /** The form that the row belongs to: it does all work with the server. */
  parent: FormHost
  /** What the calls of its page ask with. */
  access: Access
}

const notCarried = ['picture_upload', 'annex_upload', 'video_play', 'auto_number']

/** What the user does with the rows. */
export const rowActions = defineComponent({
  mixins: [rowAnswers],
  data: () => ({
    actionShow: false,
    actionList: [] as RowAction[],
    checkedKeys: [] as string[],
    /** The row that has just been added: its defaults set off what typed values would. */
    newRow: { key: '', isCopy: false },
  }),
  methods: {
    showAction({ row, col }: { row: TableRow; col: { un?: string } }) {
      if (this.openRow) return
      const { canEdit, canNEW, canCOPY, canDELETE } = this.item.funcInfo
      const key = keyOf(row as SubformRow)
      const column = this.subform.childWidgetMap![col.un ?? '']
      const list: (RowAction | false | undefined)[] = [
        canEdit && this.canCarry(column, key) && { text: '复用', color: '#3270ff', run: () => this.multiplex(column!, key) },
        { text: canEdit ? '编辑行' : '查看', run: () => this.editRow(key) },
        canNEW && { text: '新增行', run: () => this.addLine(key) },
        canCOPY && { text: '复制行', run: () => this.addLine(key, true) },
        canDELETE && { text: '删除行', color: '#FF5323', run: () => this.deleteRows([key]) },
      ]
      this.actionList = list.filter((action) => Boolean(action)) as RowAction[]
      if (this.actionList.length > 1) this.actionShow = true
      else void this.actionList[0]!.run()
    },
    /** A column's value can be carried down when the user may write it, or has one quote to fill it with. */
    canCarry(column: SubformColumn | undefined, key: string): boolean {
      if (!column || column.un === 'row_no' || notCarried.includes(column.elementName)) return false
      const isLast = this.rowAt(key) === this.rowCache.length - 1
      const { type, quoteArr = [] } = column.quoteInfo ?? {}
      return !isLast && (column.funcInfo.canEdit || (type === 'Manual' && quoteArr.length === 1))
    },

    /** A new row behind the given one, or at the end; it takes over the given one's values when it is a copy. */
    async addLine(behind?: string, isCopy = false) {
      if (this.openRow) return
      const before = await this.parent.snapshot()
      const source = behind === undefined ? -1 : this.rowAt(behind)
      if (!before || (behind !== undefined && source < 0)) return
      const row = isCopy ? this.makeRow(this.rowCache, valuesOf(this.rowCache[source]!), true) : this.makeRow(this.rowCache)
      if (!row) return
      this.insertRow(row, behind === undefined ? this.rowCache.length : source + 1)
      this.newRow = { key: keyOf(row), isCopy }
      await this.openPage(keyOf(row), before)
    },
    insertRow(row: SubformRow, at: number) {
      this.setRows(numbered(this.rowCache.toSpliced(at, 0, row), at))
      const rowNumber = this.subform.childWidgetMap!.row_no
      if (rowNumber?.needComputed) for (const moved of this.rowCache.slice(at + 1)) this.parent.pageComputed(rowNumber, keyOf(moved))
    },
    rowBelow(key: string): string | undefined {
      const row = this.rowCache[this.rowAt(key) + 1]
      return row && keyOf(row)
    },
    /** Puts a new row above another one, or at the end, for something to be taken over into it, and answers its key. */
    addAbove(key = ''): string | undefined {
      const at = this.rowAt(key)
      const row = this.makeRow(this.rowCache)
      if (row) this.insertRow(row, at < 0 ? this.rowCache.length : at)
      return row && keyOf(row)
    },
    editorParam(row: SubformRow, actionFrom: 'add' | 'update', isCopy = false): SubformEditorParam {
      const { subform, parent } = this
      const { canEdit } = subform.funcInfo
      const isKept = canEdit || actionFrom === 'add'
      return {
        actionType: isKept ? 'update' : 'show',
        actionFrom,
        title: subform.title,
        detailExtParam: { ...parent.extParam, isCopy, isEdit: isKept ? parent.extParam.isEdit : 'Show' },
        detailChildWidget: this.columns.map((column) => ({
          ...column,
          ...(!isKept && { funcInfo: { ...column.funcInfo, canEdit: false, canShowQuote: false } }),
          formElements: row[column.un]?.formElements ?? { un: column.un, sv: null, rv: null },
          changed: false,
          wasChanged: row[column.un]?.changed,
          rowNoId: keyOf(row),
        })),
        parent,
        access: this.$page.access,
      }
    },
    async editRow(key: string) {
      this.actionShow = false
      if (this.openRow) return
      const { canEdit } = this.item.funcInfo
      const before = canEdit ? await this.parent.snapshot() : undefined
      if (before || !canEdit) await this.openPage(key, before)
    },
    /** Opens a row on a page of its own. Left without saving, everything is as it was before. */
    async openPage(key: string, before?: FormBefore) {
      const row = this.rowCache[this.rowAt(key)]
      if (!row || this.openRow) return
      const { newRow } = this
      const param = key === newRow.key ? this.editorParam(row, 'add', newRow.isCopy) : this.editorParam(row, 'update')
      this.newRow = { key: '', isCopy: false }
      const openRow: OpenRow = markRaw({ key })
      this.openRow = openRow
      const quoted = new Map(this.cacheQuote)
      const goBack = () => {
        if (!this.closeRow(openRow) || !before) return
        this.parent.restore(before)
        this.cacheQuote = markRaw(quoted)
      }
      try {
        await openRowPage(param, {
          ready: (form) => {
            openRow.form = form
            // What has been worked out while the page was on its way.
            form.takeAnswer(valuesOf(this.rowCache[this.rowAt(key)] ?? {}))
          },
          confirm: (values) => {
            openRow.form = undefined
            this.takeRow(key, values)
            this.closeRow(openRow)
          },
          back: goBack,
        })
      } catch {
        goBack()
      }
    },
    closeRow(row: OpenRow): boolean {
      const isOpen = this.openRow === row
      if (isOpen) this.openRow = undefined
      return isOpen
    },
    takeRow(key: string, values: FieldValue[]) {
      if (this.rowAt(key) < 0) return this.$page.frame?.toast('数据获取错误')
      if (this.writeValues(new Map([[key, values]])).length) this.broughtBy.delete(key)
    },

    deleteRows(keys: string[]) {
      const isGone = (row: SubformRow) => keys.includes(keyOf(row))
      const first = this.rowCache.findIndex(isGone)
      if (first < 0) return
      // The rows of a copy may still have the ids of those that they were copied from.
      this.forget(this.rowCache.filter((row) => isGone(row) && !row.id?.isNew).map((row) => row.id?.formElements.sv))
      this.setRows(
        numbered(
          this.rowCache.filter((row) => !isGone(row)),
          first,
        ),
      )
      this.checkedKeys = this.checkedKeys.filter((key) => !keys.includes(key))
      if (this.isComputed) this.parent.pageComputed(this.item, undefined, true)
    },
    empty(key?: string, column = '') {
      if (key) this.writeRows(new Map([[key, [{ un: column, sv: null, rv: null }]]]), 'quote')
      else this.deleteRows(this.rowCache.map(keyOf))
    },
    askToDelete() {
      // A quote may have put others in their place.
      const keys = this.checkedKeys.filter((key) => this.rowAt(key) >= 0)
      if (!keys.length) return this.$page.frame?.toast('没有选择数据')
      this.$page.frame?.showConfirm({
        content: `确认批量删除${keys.length}条明细表数据吗?`,
        confirmText: '确认',
        cancelText: '取消',
        confirm: () => this.deleteRows(keys),
      })
    },

    /** Carries the tapped value into all rows below. */
    multiplex(column: SubformColumn, key: string) {
      const at = this.rowAt(key)
      if (at < 0) return this.$page.frame?.toast('数据获取错误')
      const below = this.rowCache.slice(at + 1).map(keyOf)
      if (column.quoteInfo?.type === 'Manual') return this.multiplexQuote(column, key, below)
      const { un, sv, rv } = this.rowCache[at]![column.un]!.formElements
      const address = (place: unknown) => (place as { address?: string } | null)?.address
      const differs = (row: SubformRow) => {
        const old = row[un]!.formElements.sv
        const isPlace = address(old) !== undefined && address(sv) !== undefined
        return isPlace ? address(old) !== address(sv) : !sameValue(old, sv)
      }
      const targets = this.rowCache.filter((row) => below.includes(keyOf(row)) && differs(row)).map(keyOf)
      this.carryDown([{ un, sv, rv }], targets)
    },
    /** What a quote has filled is carried down whole; the other values of its row stay there. */
    multiplexQuote(column: SubformColumn, key: string, below: string[]) {
      const functionId = column.quoteInfo?.quoteArr?.[0]?.functionId ?? ''
      const quoted = this.cacheQuote.get(`${key} ${functionId}`)
      const own = quoted?.find(({ un }) => un === column.un)
      // Something else may stand there by now.
      const isOutdated = own && !sameFieldValue(own, this.rowCache[this.rowAt(key)]![column.un]!.formElements)
      if (!quoted?.length || isOutdated) return this.$page.frame?.toast('该字段已绑定引用功能，请先引用后再使用复用操作')
      const filled = [fieldKey(column), ...filledFields(functionId)]
      const values = quoted.filter(({ un }) => filled.includes(`${this.item.un}.${un}`))
      for (const target of below) this.cacheQuote.set(`${target} ${functionId}`, values)
      this.carryDown(values, below)
    },
    carryDown(values: FieldValue[], targets: string[]) {
      for (const target of targets) {
        this.broughtBy.delete(target)
        for (const { un } of values) this.parent.giving.note(spotOf(un, target))
      }
      this.writeRows(new Map(targets.map((target) => [target, values])), 'quote')
    },
  },
})
