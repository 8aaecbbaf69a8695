import { defineComponent, markRaw } from 'vue'
import { changesIn } from '../changes'
import { linkedValues } from '../formula'
import { spotOf } from '../giving'
import type { AnyElement, FillingQuote, SentRow, StandingRows, WriteExtra, WriteOrigin } from '../host'
import { noteFilled } from '../missed'
import { isEmpty } from '../collected-values'
import { noteQuoted } from '../quotes'
import { fieldKey } from '../rights'
import type { FieldValue, SubformColumn, SubformRow, SubformValue } from '../types'
import { keyOf, newRow, numbered, valuesOf, withValues } from './subform-rows'
import { tableRows } from './tableRows'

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
      for (const un of unfollowed?.columns ?? []) this.followCell(this.subform.childWidgetMap![un]!, unfollowed!.key, 'quote')
    },
    reRenderSubform(value: SentValue | null | undefined, origin?: WriteOrigin, extra: WriteExtra = {}) {
      // A list without rows may come as `null`.
      const lists: SentValue = Object.fromEntries(Object.entries(value ?? {}).filter(([, rows]) => rows))
      if (extra.quote) this.takeQuote(lists, extra.quote, extra)
      else this.takeComputed(lists, extra)
    },
    isOutside({ fireUn }: FillingQuote): boolean {
      return fireUn.split('.')[0] !== this.item.un
    },
    ownRows(quote: FillingQuote): number {
      const isOwn = (row: SubformRow) => !this.broughtBy.has(keyOf(row)) || this.broughtBy.get(keyOf(row)) !== quote.functionId
      return this.isOutside(quote) ? this.rowCache.filter(isOwn).length : 0
    },
    sentTo({ question }: WriteExtra): SentRow[] {
      return question?.rows?.[this.item.un] ?? this.sentRows()
    },
    /** Rows tell by their numbers which they are. */
    takeComputed({ insertDatas = [], updateDatas = [], selectDatas = [] }: SentValue, extra: WriteExtra) {
      const sent = new Map(this.sentTo(extra).map(({ number, key }) => [number, key]))
      const answers = [...insertDatas, ...updateDatas, ...selectDatas].flatMap(({ formElements }): [string, FieldValue[]][] => {
        const key = sent.get(Number(formElements.find(({ un }) => un === 'row_no')?.rv))
        return key ? [[key, formElements]] : []
      })
      this.writeRows(new Map(answers), 'computed', extra)
    },
    /** A quote from outside this sub-form puts its rows in place of all others; one of a row fills it and adds further ones. */
    takeQuote({ selectDatas = [], deleteDatas = [] }: SentValue, quote: FillingQuote, extra: WriteExtra) {
      const { un } = this.item
      const { functionId, byHand } = quote
      this.forget(deleteDatas.map(({ id }) => id))
      const isInside = !this.isOutside(quote)
      if (!isInside) noteFilled(functionId, un)
      const inserted = quote.insertSubDatas?.[un] ?? []
      const sent = isInside ? this.sentTo(extra).map(({ key }) => key) : []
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
        if (!isInside) this.broughtBy.set(keyOf(row), functionId)
        if (byHand && isInside) this.cacheQuote.set(`${keyOf(row)} ${functionId}`, values)
      }
      this.setRows(numbered(rows))

      const updated = (quote.updateSubDatas?.[un] ?? []).flatMap((place): [string, FieldValue[]][] => {
        const values = selectDatas[place]?.formElements
        return values && keys[place] ? [[keys[place], values]] : []
      })
      if (byHand?.row && updated[0]) this.cacheQuote.set(`${byHand.row} ${functionId}`, updated[0][1])
      for (const row of added) this.followRow(row, extra)
      this.writeRows(new Map(updated), 'quote', extra)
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
    /** What an answer changes in rows. The open one changes in its form and comes back from there. */
    writeRows(answers: Map<string, FieldValue[]>, origin: WriteOrigin, extra: WriteExtra = {}) {
      const { openRow } = this
      const { question, quote } = extra
      const { giving } = this.parent
      const sent = new Map(question?.rows?.[this.item.un]?.map(({ key, values }) => [key, values]))
      const sinceOf = (key: string) => question?.since(key) ?? Infinity
      const changes = new Map<string, FieldValue[]>()
      for (const row of this.rowCache) {
        const key = keyOf(row)
        const answer = answers.get(key)
        if (!answer) continue
        if (openRow?.form && key === openRow.key) {
          openRow.form.takeAnswer(answer, origin, { ...extra, question: question && { ...question, values: sent.get(key) } })
          continue
        }
        const asked = {
          fields: this.subform.childWidgetMap!,
          sent: sent.get(key),
          isKept: (un: string) => giving.isSince(spotOf(un, key), sinceOf(key)),
        }
        changes.set(key, changesIn(answer, row, asked))
      }
      const changed = this.writeValues(changes)
      const brought = new Set(changed.map(([{ un }, key]) => `${key} ${un}`))
      for (const [column, key] of changed) {
        if (quote) {
          noteQuoted(this.rowCache[this.rowAt(key)]![column.un]!.formElements)
          if (!column.elementConfig.el) noteFilled(quote.functionId, fieldKey(column))
        }
        const mayFill = (un: string) => !brought.has(`${key} ${un}`) && !giving.isOwnSince(spotOf(un, key), sinceOf(key))
        if (column.quoteInfo || column.needComputed || column.calculate) this.followCell(column, key, origin, { ...extra, mayFill })
      }
    },
    /** Everything that the cells of a new row set off. With what every row starts with, a formula fills only empty ones. */
    followRow(row: SubformRow, extra: WriteExtra) {
      const columns = this.subform.childWidgetMap!
      const start = Object.fromEntries(this.columns.map(({ un, default: it }) => [un, { formElements: { un, sv: null, rv: null, ...it } }]))
      const brought = new Set(changesIn(valuesOf(row), start, { fields: columns }).map(({ un }) => un))
      const isBlank = (un: string) => isEmpty(row[un]?.formElements.sv)
      for (const { un, sv } of valuesOf(row)) {
        const column = columns[un]
        if (brought.has(un)) noteQuoted(row[un]!.formElements)
        const mayFill = (target: string) => isBlank(target) || (brought.has(un) && !brought.has(target))
        if (column && (!isEmpty(sv) || un === 'row_no')) this.followCell(column, keyOf(row), 'quote', { ...extra, mayFill })
      }
    },
    followCell(column: SubformColumn, key: string, origin: WriteOrigin, { question, quote, mayFill }: WriteExtra = {}) {
      if (column.quoteInfo?.type === 'Auto') {
        if (quote?.fireUn === fieldKey(column)) return
        this.parent.addQuote(column, key, question?.since(key))
      }
      if (origin === 'quote' && column.needComputed) this.parent.pageComputed(column, key, false, question?.since(key))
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
