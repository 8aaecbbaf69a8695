import { defineComponent, markRaw } from 'vue'
import { linkedValues } from '../formula'
import type { AnyElement, SentRow, StandingRows, WriteExtra, WriteOrigin } from '../host'
import { noteFilled } from '../missed'
import { isEmpty } from '../collected-values'
import { sameFieldValue } from '../formUtils'
import { noteQuoted } from '../quotes'
import { fieldKey } from '../rights'
import type { FieldValue, SubformColumn, SubformRow, SubformValue } from '../types'
import { keyOf, newRow, numbered, valuesOf, withValues } from './subform-rows'
import { tableRows } from './tableRows'

/** An answer may have whole rows: what comes back as it was sent may have changed since. */
const newsIn = (answer: FieldValue[], sent?: SentRow): FieldValue[] =>
  answer.filter((value) => !sent?.values.some((it) => it.un === value.un && sameFieldValue(it, value)))

type SentValue = Partial<Omit<SubformValue, 'deleteDatas'>> & { deleteDatas?: { id?: string }[] }

/** What computations and quotes of the server make of the rows, and what a changed cell sets off in turn. */
export const rowAnswers = defineComponent({
  mixins: [tableRows],
  data: () => ({
    /** What a quote by hand has written into a row, by the row's key and the quote. */
    cacheQuote: markRaw(new Map<string, FieldValue[]>()),
    /** Rows that stand as a quote from outside has brought them, by their keys. */
    broughtBy: markRaw(new Map<string, string | undefined>()),
  }),
  methods: {
    standing(): StandingRows {
      const { openRow, ids2Del: deleted } = this
      const unfollowed = openRow?.form && { key: openRow.key, columns: openRow.form.unfollowed() }
      return { rows: this.currentRows(), deleted, broughtBy: [...this.broughtBy], unfollowed }
    },
    bringBack({ rows, deleted, broughtBy = [], unfollowed }: StandingRows) {
      this.ids2Del = markRaw(deleted)
      this.broughtBy = markRaw(new Map(broughtBy))
      this.setRows(rows)
      for (const un of unfollowed?.columns ?? []) this.fireQuoteComputed(this.subform.childWidgetMap![un]!, unfollowed!.key, 'quote')
    },
    reRenderSubform(value: SentValue | null | undefined, origin?: WriteOrigin, extra: WriteExtra = {}) {
      // A list without rows may come as `null`.
      const lists: SentValue = Object.fromEntries(Object.entries(value ?? {}).filter(([, rows]) => rows))
      if (origin === 'quote') this.takeQuote(lists, extra)
      else this.takeComputed(lists, extra)
    },
    isOutside({ fireUn }: WriteExtra): boolean {
      return fireUn?.split('.')[0] !== this.item.un
    },
    ownRows(extra: WriteExtra): number {
      const isOwn = (row: SubformRow) => !this.broughtBy.has(keyOf(row)) || this.broughtBy.get(keyOf(row)) !== extra.functionId
      return this.isOutside(extra) ? this.rowCache.filter(isOwn).length : 0
    },
    sentTo({ sentRows }: WriteExtra): SentRow[] {
      return sentRows?.[this.item.un] ?? this.sentRows()
    },
    /** Rows tell by their numbers which they are. */
    takeComputed({ insertDatas = [], updateDatas = [], selectDatas = [] }: SentValue, extra: WriteExtra) {
      const sent = new Map(this.sentTo(extra).map((row) => [row.number, row]))
      const answers = [...insertDatas, ...updateDatas, ...selectDatas].flatMap(({ formElements }): [string, FieldValue[]][] => {
        const row = sent.get(Number(formElements.find(({ un }) => un === 'row_no')?.rv))
        return row ? [[row.key, newsIn(formElements, row)]] : []
      })
      this.writeRows(new Map(answers), 'computed', extra)
    },
    /** A quote from outside this sub-form puts its rows in place of all others; one of a row fills it and adds further ones. */
    takeQuote({ selectDatas = [], deleteDatas = [] }: SentValue, extra: WriteExtra) {
      const { un } = this.item
      this.forget(deleteDatas.map(({ id }) => id))
      const isInside = !this.isOutside(extra)
      if (!isInside && extra.functionId) noteFilled(extra.functionId, un)
      const inserted = extra.insertSubDatas?.[un] ?? []
      const sentRows = this.sentTo(extra)
      const sent = isInside ? sentRows.map(({ key }) => key) : []
      // The key of every row of the answer; the new ones get theirs below.
      const keys = selectDatas.map((_, place) => (inserted.includes(place) ? '' : (sent.shift() ?? '')))

      let rows = isInside ? this.rowCache : []
      const added: SubformRow[] = []
      for (const place of inserted) {
        const values = selectDatas[place]?.formElements
        const row = values && this.makeRow(rows, values)
        if (!row) continue
        const before = keys.slice(0, place).findLast((key) => rows.some((it) => keyOf(it) === key))
        const at = before ? rows.findIndex((it) => keyOf(it) === before) + 1 : 0
        rows = rows.toSpliced(at, 0, row)
        keys[place] = keyOf(row)
        added.push(row)
        if (!isInside) this.broughtBy.set(keyOf(row), extra.functionId)
        if (extra.isManual && isInside) this.cacheQuote.set(`${keyOf(row)} ${extra.functionId}`, values)
      }
      this.setRows(numbered(rows))

      const updated = (extra.updateSubDatas?.[un] ?? []).flatMap((place): [string, FieldValue[]][] => {
        const values = selectDatas[place]?.formElements.filter((value) => !extra.keeps?.includes(`${un}.${value.un}`))
        return values && keys[place] ? [[keys[place], values]] : []
      })
      if (extra.quotedRow && updated[0]) this.cacheQuote.set(`${extra.quotedRow} ${extra.functionId}`, updated[0][1])
      for (const row of added) this.followRow(row, extra)
      const rowOf = (key: string) => sentRows.find((row) => row.key === key)
      const news = updated.map(([key, values]): [string, FieldValue[]] => [key, newsIn(values, rowOf(key))])
      this.writeRows(new Map(news), 'quote', extra)
      if (!this.rowCache.length && this.isComputed) this.parent.pageComputed(this.item)
    },
    /** A row with the given values; the user is told when its number cannot be made. */
    makeRow(rows: SubformRow[], given?: FieldValue[], startsEmpty = false): SubformRow | undefined {
      const { row, refused } = newRow(this.item.un, this.columns, rows, given, startsEmpty)
      if (refused) this.$page.frame?.toast(`${refused.title}: 编号超出最大长度，单据将无法保存 `)
      return row
    },
    /** Writes values into the rows of these keys and answers the cells that differ. */
    writeValues(values: Map<string, FieldValue[]>): [SubformColumn, string][] {
      const changes: [SubformColumn, string][] = []
      const columns = this.subform.childWidgetMap!
      const rows = this.rowCache.map((row) => {
        const key = keyOf(row)
        const own = values.get(key)
        if (!own) return row
        const next = withValues(row, own)
        for (const un of next.changed) changes.push([columns[un]!, key])
        return next.row
      })
      if (changes.length) this.setRows(rows)
      return changes
    },
    /** What the server has made of rows; the open one changes in its form and comes back from there. */
    writeRows(answers: Map<string, FieldValue[]>, origin: WriteOrigin, extra: WriteExtra = {}) {
      const { openRow } = this
      const own = openRow?.form && answers.get(openRow.key)
      if (own) {
        answers.delete(openRow.key)
        openRow.form!.takeAnswer(own, origin, extra)
      }
      const changes = this.writeValues(answers)
      const brought = new Set(changes.map(([{ un }, key]) => `${key} ${un}`))
      for (const [column, key] of changes) {
        if (origin === 'quote' && extra.functionId) {
          noteQuoted(this.rowCache[this.rowAt(key)]![column.un]!.formElements)
          if (!column.elementConfig.el) noteFilled(extra.functionId, fieldKey(column))
        }
        const isFree = (un: string) => !brought.has(`${key} ${un}`)
        if (column.quoteInfo || column.needComputed || column.calculate) this.fireQuoteComputed(column, key, origin, extra.fireUn, isFree)
      }
    },
    /** Everything that the cells of a new row set off. With what every row starts with, a formula fills only empty ones. */
    followRow(row: SubformRow, { fireUn }: WriteExtra) {
      const columns = this.subform.childWidgetMap!
      const isBlank = (un: string) => isEmpty(row[un]?.formElements.sv)
      const isStart = (un: string) => isBlank(un) || sameFieldValue(row[un]!.formElements, columns[un]?.default ?? {})
      for (const { un, sv } of valuesOf(row)) {
        const column = columns[un]
        if (!isStart(un)) noteQuoted(row[un]!.formElements)
        const isFree = (target: string) => isBlank(target) || (isStart(target) && !isStart(un))
        if (column && (!isEmpty(sv) || un === 'row_no')) this.fireQuoteComputed(column, keyOf(row), 'quote', fireUn, isFree)
      }
    },
    fireQuoteComputed(column: SubformColumn, key: string, origin: WriteOrigin, fireUn?: string, mayFill?: (un: string) => boolean) {
      if (column.quoteInfo?.type === 'Auto') {
        if (origin === 'quote' && fireUn === fieldKey(column)) return
        this.parent.addQuote(column, key)
      }
      if (origin === 'quote' && column.needComputed) this.parent.pageComputed(column, key)
      this.calculateRow(column, key, mayFill)
    },
    /** Fills the number columns that a formula links with this one, in the same row. */
    calculateRow(column: SubformColumn, key: string, mayFill = (_un: string): boolean => true) {
      const valueIn = (field: AnyElement) => ('isChild' in field ? this.rowCache[this.rowAt(key)]?.[field.un] : field)?.formElements.rv
      for (const { target, text } of linkedValues(column, this.numberElements, valueIn)) {
        const at = this.rowAt(key)
        if (at < 0 || !mayFill(target.un)) continue
        const { row, changed } = withValues(this.rowCache[at]!, [{ un: target.un, sv: text, rv: text }])
        if (!changed.length) continue
        this.rowCache = markRaw(this.rowCache.with(at, row))
        if (target.needComputed) this.parent.pageComputed(target, key)
      }
    },
  },
})
