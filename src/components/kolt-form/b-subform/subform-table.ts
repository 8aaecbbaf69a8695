import { shallowReactive } from 'vue'
import { dialog, toast } from '@/shell/notices'
import { findWritableChanges } from '../changes'
import type { RecordForm } from '../b-form/record-form'
import type { RowForm } from '../b-subform-row/row-form'
import { collectSubform, isEmpty, type CollectOptions } from '../collected-values'
import { recalculateValues } from '../formula'
import { positionKey } from '../input-log'
import type {
  ResponseRows,
  AnyElement,
  FillingQuote,
  OverwrittenValue,
  SentRow,
  SerializedRows,
  WriteExtra,
  WriteOrigin,
} from '../form-types'
import { noteFilled } from '../filled-fields'
import { noteQuoted, wasQuoted } from '../quotes'
import { valueOf } from '../record-values'
import { fieldKey } from '../rights'
import type { FieldValue, FormElementRecord, SubformRow, SubformRowValue, SubformValue } from '../types'
import { keysOf, matchQuotedRows } from './response-rows'
import { namesOfDeletedRows, replacedCells, assignIds, mergeNewer } from './newer-rows'
import type { InlineTable } from './inline-table'
import { calculateRow, startCellFollowUps, startRowFollowUps } from './row-follow-ups'
import { keyOf, numberRows, valuesOf, withColumns, withValues } from './subform-rows'
import { TableRows } from './table-rows'

export interface OpenRow {
  key: string
  /** Missing while the page is opening. */
  form?: RowForm
  /** Leaving its page without saving removes the row. */
  isNew?: boolean
}

/** A sub-form: how responses, other users and the user change its rows. */
export class SubformTable {
  readonly rows: TableRows
  /** The row that is open, or about to open. */
  openRow?: OpenRow
  /** For scanning on a handheld terminal. */
  inline?: InlineTable
  /** What quotes started by the user have written into a row, by the keys of the row and the quote. */
  valuesByQuote = new Map<string, FieldValue[]>()
  /**
   * The quote that has created a row, by row key. It is '' after the user has changed the row, and for quotes inside the sub-form: they
   * replace no rows.
   */
  creatingQuotes = new Map<string, string | undefined>()

  constructor(
    readonly item: FormElementRecord,
    readonly form: RecordForm,
  ) {
    this.rows = shallowReactive(new TableRows(item, form))
  }

  /** The form of a row, as long as it is open. */
  formOf(key: string): RowForm | undefined {
    return this.openRow?.key === key ? this.openRow.form : undefined
  }
  /** Includes the input in the open row. */
  currentRows(): SubformRow[] {
    const { openRow, rows } = this
    return rows.list.map((row) => (openRow?.form && keyOf(row) === openRow.key ? withValues(row, openRow.form.values()).row : row))
  }
  sentRows(): SentRow[] {
    return this.currentRows().map((row, i) => ({ key: keyOf(row), number: this.rows.numberAt(i), values: valuesOf(row) }))
  }
  getRowNoByRowNoId(key?: string): number | undefined {
    const index = this.rows.indexOf(key)
    return index < 0 ? undefined : this.rows.numberAt(index)
  }
  getFormData(options: CollectOptions): SubformValue {
    const deleted = this.rows.deleted.map((id) => ({ formElements: [{ un: 'id', sv: id }] }))
    return collectSubform(this.item, this.currentRows(), deleted, options)
  }

  serialize(): SerializedRows {
    const { openRow, rows } = this
    const unfollowed = openRow?.form?.followUps.pendingFields().map((un): [un: string, key: string] => [un, openRow.key]) ?? []
    // The same condition decides whether the page of the row is restored.
    const untouched = openRow?.isNew && !openRow.form?.view.$page.hasUnsaved ? openRow.key : undefined
    const currentRows = this.currentRows()
    return {
      rows: currentRows,
      quoted: currentRows.map((row) => valuesOf(row).flatMap((value) => (wasQuoted(value) ? value.un : []))),
      deleted: rows.deleted,
      broughtBy: [...this.creatingQuotes],
      unfollowed,
      untouched,
    }
  }
  deserialize({ rows, quoted = [], deleted, broughtBy }: SerializedRows): void {
    this.rows.deleted = deleted
    this.creatingQuotes = new Map(broughtBy)
    quoted.forEach((columns, i) => columns.forEach((un) => noteQuoted(rows[i]![un]!.formElements)))
    this.rows.set(rows.map((row) => withColumns(row, this.rows.columns)))
  }
  /** For a cell whose row was closed before its follow-ups could run. */
  runFollowUps(un: string, key: string): void {
    const column = this.rows.columnMap[un]
    if (column && this.rows.find(key)) startCellFollowUps(this.rows, column, key, 'quote')
  }

  insert(row: SubformRow, at: number): void {
    const { rows, form } = this
    rows.set(numberRows(rows.list.toSpliced(at, 0, row), at))
    const rowNumber = rows.columnMap.row_no
    if (rowNumber?.needComputed) for (const moved of rows.list.slice(at + 1)) form.pageComputed(rowNumber, keyOf(moved))
  }
  keyBelow(key: string): string | undefined {
    const row = this.rows.list[this.rows.indexOf(key) + 1]
    return row && keyOf(row)
  }
  /** Adds a row above another one, or at the end, for a quote to fill, and returns its key. */
  addAbove(key = ''): string | undefined {
    const at = this.rows.indexOf(key)
    const row = this.rows.make()
    if (row) this.insert(row, at < 0 ? this.rows.list.length : at)
    return row && keyOf(row)
  }
  /** Writes the values from the form of a row into the table. */
  takeRow(key: string, values: FieldValue[]): void {
    if (!this.rows.find(key)) return toast('数据获取错误')
    if (this.rows.write(new Map([[key, values]])).length) this.noteRowChange(key)
  }
  noteRowChange(key: string): void {
    if (this.creatingQuotes.has(key)) this.creatingQuotes.set(key, '')
  }
  deleteRows(keys: string[]): void {
    const { rows, form, item } = this
    const isDeleted = (row: SubformRow) => keys.includes(keyOf(row))
    const first = rows.list.findIndex(isDeleted)
    if (first < 0) return
    // New rows of a copied record may still have the ids of the original ones.
    rows.markDeleted(rows.list.filter((row) => isDeleted(row) && !row.id?.isNew).map((row) => row.id?.formElements.sv))
    const remaining = rows.list.filter((row) => !isDeleted(row))
    rows.set(numberRows(remaining, first))
    if (rows.isComputed) form.pageComputed(item, undefined, true)
  }
  /** Clears a cell; without a key, deletes all rows. */
  empty(key?: string, column = ''): void {
    if (key) this.writeRows(new Map([[key, [{ un: column, sv: null, rv: null }]]]), 'quote')
    else this.deleteRows(this.rows.list.map(keyOf))
  }

  applyRows(value: ResponseRows | null | undefined, extra: WriteExtra = {}): void {
    // Empty lists may be `null`.
    const lists: ResponseRows = Object.fromEntries(Object.entries(value ?? {}).filter(([, rows]) => rows))
    if (extra.quote) this.takeQuote(lists, extra.quote, extra)
    else this.takeComputed(lists, extra)
  }
  isOutside({ fireUn }: FillingQuote): boolean {
    return fireUn.split('.')[0] !== this.item.un
  }
  /** The number of rows that this quote, from outside the sub-form, would replace, without unchanged ones that it has created itself. */
  countReplacedRows(quote: FillingQuote): number {
    const isOwn = (row: SubformRow) => !this.creatingQuotes.has(keyOf(row)) || this.creatingQuotes.get(keyOf(row)) !== quote.functionId
    // Codes scanned into the open row aren't in the table yet.
    const isScanned = (row: SubformRow) =>
      keyOf(row) === this.inline?.openKey && withValues(row, this.formOf(keyOf(row))?.values() ?? []).changed.length > 0
    return this.isOutside(quote) ? this.rows.list.filter((row) => isOwn(row) || isScanned(row)).length : 0
  }
  /** The rows as they were sent. */
  getSentRows({ requestContext }: WriteExtra): SentRow[] {
    return requestContext?.rows?.[this.item.un] ?? this.sentRows()
  }
  takeComputed({ insertDatas = [], updateDatas = [], selectDatas = [] }: ResponseRows, extra: WriteExtra): void {
    const responseRows = [...insertDatas, ...updateDatas, ...selectDatas]
    const numbers = responseRows.map(({ formElements }) => Number(valueOf(formElements, 'row_no')?.rv))
    const keys = keysOf(responseRows, numbers, new Map(this.getSentRows(extra).map((row) => [row.number, row])))
    const valuesByRow = responseRows.flatMap(({ formElements }, i): [string, FieldValue[]][] => (keys[i] ? [[keys[i], formElements]] : []))
    this.writeRows(new Map(valuesByRow), 'computed', extra)
  }
  /** A quote outside this sub-form replaces all rows; one inside it fills its row and may add others. */
  takeQuote({ selectDatas = [], deleteDatas = [] }: ResponseRows, quote: FillingQuote, extra: WriteExtra): void {
    const { rows, item } = this
    const { functionId, byHand } = quote
    rows.markDeleted(deleteDatas.map(({ id }) => id))
    const isInside = !this.isOutside(quote)
    if (!isInside) noteFilled(functionId, item.un)
    const inserted = quote.insertSubDatas?.[item.un] ?? []
    // The new rows get their keys below.
    const { keys } = matchQuotedRows(selectDatas, quote, item.un, isInside ? this.getSentRows(extra) : [])

    let list = isInside ? rows.list : []
    const added: SubformRow[] = []
    for (const place of inserted) {
      const values = selectDatas[place]?.formElements
      const row = values && rows.make(values, { among: list })
      if (!row) continue
      const before = keys.slice(0, place).findLast((key) => list.some((it) => keyOf(it) === key))
      const at = before ? list.findIndex((it) => keyOf(it) === before) + 1 : 0
      list = list.toSpliced(at, 0, row)
      keys[place] = keyOf(row)
      added.push(row)
      this.creatingQuotes.set(keyOf(row), isInside ? '' : functionId)
      if (byHand && isInside) this.valuesByQuote.set(`${keyOf(row)} ${functionId}`, values)
    }
    rows.set(numberRows(list))

    const updated = (quote.updateSubDatas?.[item.un] ?? []).flatMap((place): [string, FieldValue[]][] => {
      const values = selectDatas[place]?.formElements
      return values && keys[place] ? [[keys[place], values]] : []
    })
    if (byHand?.row && updated[0]) this.valuesByQuote.set(`${byHand.row} ${functionId}`, updated[0][1])
    for (const row of added) startRowFollowUps(rows, row, extra)
    this.writeRows(new Map(updated), 'quote', extra)
    if (!rows.list.length && rows.isComputed) this.form.pageComputed(item)
  }
  /** Writes a response into rows. The open row changes in its own form, which is saved later. */
  writeRows(valuesByRow: Map<string, FieldValue[]>, origin: WriteOrigin, extra: WriteExtra = {}): void {
    const { openRow, rows } = this
    const { requestContext, quote } = extra
    const { inputLog } = this.form
    const sent = new Map(requestContext?.rows?.[this.item.un]?.map(({ key, values }) => [key, values]))
    const requestContextIn = (key: string) =>
      requestContext && { ...requestContext, since: requestContext.sinceByRow?.get(key) ?? requestContext.since, values: sent.get(key) }
    const written = new Map<string, ReturnType<typeof findWritableChanges>>()
    for (const row of rows.list) {
      const key = keyOf(row)
      const response = valuesByRow.get(key)
      if (!response) continue
      if (openRow?.form && key === openRow.key)
        openRow.form.applyResponse(response, origin, { ...extra, requestContext: requestContextIn(key) })
      else
        written.set(key, findWritableChanges(response, row, { fields: rows.columnMap, inputLog, row: key }, requestContextIn(key), quote))
    }
    const changedCells = rows.write(new Map([...written].map(([key, { changes }]) => [key, changes])))
    for (const [column, key] of changedCells) {
      if (quote) {
        noteQuoted(rows.find(key)![column.un]!.formElements)
        if (!column.elementConfig.el) noteFilled(quote.functionId, fieldKey(column))
      }
      if (column.quoteInfo || column.needComputed || column.calculate)
        inputLog.runAsResponseTo(requestContextIn(key), () =>
          startCellFollowUps(rows, column, key, origin, { mayFill: written.get(key)!.mayFill, ...extra }),
        )
    }
    // In rows with a changed number, the formulas of later input run again, as in `applyResponse` of an open row.
    for (const key of new Set(changedCells.flatMap(([{ calculate }, it]) => (calculate ? it : [])))) {
      const context = requestContextIn(key)
      inputLog.runAsResponseTo(context, () => {
        const row = rows.find(key)!
        const filledColumns = rows.columns.filter(({ un }) => !isEmpty(row[un]?.formElements.rv))
        for (const { item, mayFill } of inputLog.enteredSince(context?.since ?? Infinity, filledColumns, key))
          for (const un of calculateRow(rows, item, key, mayFill)) inputLog.note(positionKey(un, key), true)
      })
    }
  }

  /** A number of the form has changed. Asks once for all rows before values are replaced that the user may have entered. */
  recalculateRows(item: AnyElement): void {
    const { rows, form } = this
    const { inputLog } = form
    if (!item.calculate || inputLog.hasReachedRoundLimit) return
    const recalculate = (isConfirmed = false) =>
      this.currentRows().flatMap((row) => {
        const key = keyOf(row)
        const valueIn = (field: AnyElement) => ('isChild' in field ? row[field.un] : field)?.formElements.rv
        const quotedRankOf = (un: string) => (row[un] && wasQuoted(row[un].formElements) ? 0.5 : -1)
        const entryOf = (un: string) => Math.max(inputLog.inputRankOf(positionKey(un, key)), quotedRankOf(un))
        return recalculateValues(item, rows.numberElements, valueIn, entryOf, isConfirmed).map((it) => ({ key, ...it }))
      })
    const write = (results: ReturnType<typeof recalculate>) => {
      const valuesByRow = new Map<string, FieldValue[]>()
      for (const { key, target, text } of results)
        valuesByRow.set(key, [...(valuesByRow.get(key) ?? []), { un: target.un, sv: text, rv: text }])
      this.writeRows(valuesByRow, 'fireComputed', { mayFill: () => false })
      // Otherwise, the user would be asked about them after the next number.
      inputLog.noteRecalculated(results.map(({ key, target }) => positionKey(target.un, key)))
    }
    const results = recalculate()
    write(results.filter(({ isCertain }) => isCertain))
    const uncertain = results.filter(({ isCertain }) => !isCertain)
    // A number that only another user has changed already fits their rows.
    if (!uncertain.length || !item.changed) return
    const names = [...new Set(uncertain.map(({ target }) => `「${target.title}」`))].join('、')
    const question = { content: `「${item.title}」已变，是否重新计算各行的${names}？`, confirmText: '重新计算', cancelText: '保持不变' }
    form.pendingConfirmation = dialog(question).then((isWanted) => {
      // A response may have changed the rows meanwhile.
      if (isWanted && inputLog === form.inputLog) write(recalculate(true))
    })
  }

  assignIds(ids: Map<string, string>): void {
    assignIds(this.rows, ids)
  }
  deletedRowNames(newer: SubformRowValue[], before: SubformRowValue[]): string[] {
    return namesOfDeletedRows(this.rows, this.currentRows(), newer, before)
  }
  overwrittenCells(newer: SubformRowValue[], before: SubformRowValue[]): OverwrittenValue[] {
    return replacedCells(this.rows, this.currentRows(), newer, before)
  }
  mergeNewer(newer: SubformRowValue[], before: SubformRowValue[]): void {
    mergeNewer(this.rows, newer, before)
  }
}
