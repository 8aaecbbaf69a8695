import { isEmpty } from './collected-values'
import { linkedValues } from './formula'
import { sameValue } from './formUtils'
import type { FormModel } from './form-model'
import { rowOf, positionKey } from './input-log'
import type { AnyElement, FillingQuote, WriteExtra, WriteOrigin } from './form-types'
import { requestsCausedBy } from './origins'

const textOf = (sv: unknown): unknown => (sv !== null && typeof sv === 'object' ? JSON.stringify(sv) : sv || '')

/** Starts what depends on a changed value: searches, quotes, computations and formulas. */
export class FollowUps {
  /** The stored values at the last check, as texts. */
  private readonly lastCheckedValues = new Map<string, unknown>()

  constructor(private readonly form: FormModel) {}

  /**
   * In a new form or row, runs the formulas for default values; they fill only empty fields. If nothing was saved or copied (`isFresh`), a
   * default also replaces a 0 that the user hasn't entered. A 0 itself starts no formula: it may be an amount without a price.
   */
  calculateFromDefaults(isNew: boolean, isFresh: boolean): void {
    const { form } = this
    const { inputLog } = form.recordForm
    const isZero = (value: unknown) => Number(value) === 0
    for (const item of form.list) {
      const { sv } = item.formElements
      if (isEmpty(sv)) continue
      this.lastCheckedValues.set(item.un, textOf(sv))
      const isInitialZero = (un: string) => isZero(form.formData[un]) && !inputLog.hasUserEntrySince(positionKey(un, rowOf(item)), 0)
      if (isNew && !isZero(sv)) this.calculate(item, (un) => isEmpty(form.formData[un]) || (isFresh && isInitialZero(un)))
    }
  }
  /** Copied values count as input, so that quotes don't overwrite them; only computed fields change. */
  protectCopiedValues(): void {
    const { form } = this
    const isFilled = ({ formElements, rowCache, elementConfig }: AnyElement) =>
      !elementConfig.el && (!isEmpty(formElements.sv) || Boolean(rowCache?.length))
    if (form.extParam.isCopy) form.recordForm.inputLog.note(form.list.filter(isFilled).map((item) => positionKey(item.un, rowOf(item))))
  }
  /** Whether the stored value has changed since the last call. */
  checkForChange(item: AnyElement): boolean {
    const isChanged = this.hasChanged(item)
    this.lastCheckedValues.set(item.un, textOf(item.formElements.sv))
    return isChanged
  }
  private hasChanged({ un, formElements }: AnyElement): boolean {
    return textOf(formElements.sv) !== (this.lastCheckedValues.get(un) ?? '')
  }
  /** Names of the changed fields whose follow-ups haven't run yet: the user is still typing. */
  pendingFields(): string[] {
    return this.form.list.filter((item) => item.changed && this.hasChanged(item)).map(({ un }) => un)
  }
  /** Runs the follow-ups of a field even if its value hasn't changed. */
  run(item: AnyElement): void {
    this.lastCheckedValues.set(item.un, NaN)
    this.fieldLeft(item)
  }

  /** The user has left the field or selected a value. */
  fieldLeft(item: AnyElement): void {
    const { form } = this
    const { recordForm } = form
    form.checkField(item.un, 'blur')
    const { quoteInfo, formElements } = item
    const before = this.lastCheckedValues.get(item.un)
    const isChanged = this.checkForChange(item)
    if (isChanged) {
      // The search only accepts a text, whose `sv` and `rv` are equal.
      const isText = !isEmpty(formElements.sv) && sameValue(formElements.sv, formElements.rv)
      if (quoteInfo?.type === 'Auto' && quoteInfo.fuzzyQuery && isText) return recordForm.addSearch(item)
      if (quoteInfo?.type === 'Auto') recordForm.addQuote(item)
      this.startDependents(item)
    }
    // Formulas run even if the user has entered the same number again, but not if an empty number was only confirmed.
    if (!isChanged && isEmpty(formElements.sv)) return
    for (const un of this.calculate(item)) recordForm.inputLog.note(positionKey(un, rowOf(item)), true)
    // Confirming a number may only have formatted it.
    if (isChanged && Number(before || NaN) !== Number(formElements.sv)) this.recalculateRows(item)
  }
  private startDependents(item: AnyElement, quote?: FillingQuote): void {
    if (item.needComputed) this.form.recordForm.pageComputed(item)
    if (item.triOtherWigQ) this.form.quotes.resetQuotes(item.triOtherWigQ, quote)
  }
  /** After the app has written a value: starts what depends on it, as far as its origin allows, to prevent endless loops. */
  startAfterWrite(item: AnyElement, origin?: WriteOrigin, { quote, mayFill }: WriteExtra = {}): void {
    if (this.form.isShow()) return
    this.checkForChange(item)
    const requests = requestsCausedBy(origin, item, quote)
    if (requests.quote) this.form.recordForm.addQuote(item)
    if (requests.dependents) this.startDependents(item, quote)
    this.calculate(item, mayFill)
    this.recalculateRows(item)
  }
  /**
   * Fills the number fields of the same form or row that a formula links with this one. They start computations on the server, but no further
   * formulas.
   */
  calculate(item: AnyElement, mayFill = (_un: string): boolean => true): string[] {
    const { form } = this
    const filled: string[] = []
    for (const { target, text } of linkedValues(item, form.numberElements)) {
      if (!mayFill(target.un)) continue
      form.updateVal(target.un, text, text, 'fireComputed', { mayFill: () => false })
      filled.push(target.un)
    }
    return filled
  }
  /** After a number of the main form has changed, recalculates the sub-form rows that depend on it. */
  recalculateRows(item: AnyElement): void {
    const { form } = this
    if (form === form.recordForm) for (const table of form.recordForm.tables.values()) table.recalculateRows(item)
  }
}
