import { isEmpty } from './collected-values'
import { linkedValues } from './formula'
import { sameValue } from './formUtils'
import type { FormModel } from './form-model'
import { rowOf, positionKey } from './input-log'
import type { AnyElement, FillingQuote, WriteExtra, WriteOrigin } from './form-types'
import { requestsCausedBy } from './origins'

const textOf = (sv: unknown): unknown => (sv !== null && typeof sv === 'object' ? JSON.stringify(sv) : sv || '')

/** What a changed value sets off: the searches, quotes, computations and calculations that depend on it. */
export class FollowUps {
  /** The stored values at the last check, as texts. */
  private readonly lastCheckedValues = new Map<string, unknown>()

  constructor(private readonly form: FormModel) {}

  /**
   * Defaults set off the same as typed values, but a formula changes none with another. Only where nothing is stored or copied, one other
   * than 0 also fills a 0 that nobody has given.
   */
  followDefaults(isNew: boolean, isFresh: boolean): void {
    const { form } = this
    const isZero = (value: unknown) => Number(value) === 0
    for (const item of form.list) {
      const { sv } = item.formElements
      if (isEmpty(sv)) continue
      this.lastCheckedValues.set(item.un, textOf(sv))
      const isStart = (un: string) => isZero(form.formData[un]) && !form.recordForm.inputLog.inputRankOf(positionKey(un, rowOf(item)))
      if (isNew) this.calculate(item, (un) => isEmpty(form.formData[un]) || (isFresh && !isZero(sv) && isStart(un)))
    }
  }
  /** What a copy begins with stays as it is, though its fields are quoted anew; only sums follow. */
  protectCopiedValues(): void {
    const { form } = this
    const isFilled = ({ formElements, rowCache, elementConfig }: AnyElement) =>
      !elementConfig.el && (!isEmpty(formElements.sv) || Boolean(rowCache?.length))
    if (form.extParam.isCopy) for (const item of form.list.filter(isFilled)) form.logInput(item)
  }
  /** Notes the stored value and tells whether it differs from the one noted before. */
  hasValChange(item: AnyElement): boolean {
    const isChanged = this.isTyped(item)
    this.lastCheckedValues.set(item.un, textOf(item.formElements.sv))
    return isChanged
  }
  private isTyped({ un, formElements }: AnyElement): boolean {
    return textOf(formElements.sv) !== (this.lastCheckedValues.get(un) ?? '')
  }
  /** Names of the fields whose value has set off nothing yet: somebody types into them. */
  pendingFields(): string[] {
    return this.form.list.filter((item) => item.changed && this.isTyped(item)).map(({ un }) => un)
  }
  /** Goes on from such a value, whatever stands there. */
  run(item: AnyElement): void {
    this.lastCheckedValues.set(item.un, NaN)
    this.fieldLeft(item)
  }

  /** The user has finished with the field. */
  fieldLeft(item: AnyElement): void {
    const { form } = this
    const { recordForm } = form
    form.checkField(item.un, 'blur')
    if (this.hasValChange(item)) {
      const { quoteInfo, formElements } = item
      // What is found takes its place as a text.
      const isText = !isEmpty(formElements.sv) && sameValue(formElements.sv, formElements.rv)
      if (quoteInfo?.type === 'Auto' && quoteInfo.fuzzyQuery && isText) return recordForm.addSearch(item)
      if (quoteInfo?.type === 'Auto') recordForm.addQuote(item)
      this.startDependents(item)
    }
    // The same number once more works out what stands beside it, too.
    for (const un of this.calculate(item)) recordForm.inputLog.note(positionKey(un, rowOf(item)), true)
  }
  private startDependents(item: AnyElement, quote?: FillingQuote): void {
    if (item.needComputed) this.form.recordForm.pageComputed(item)
    if (item.triOtherWigQ) this.form.quotes.resetQuotes(item.triOtherWigQ, quote)
  }
  /** After the form has written the value: goes on from there, but never in a circle. */
  continueQuoteComputed(item: AnyElement, origin?: WriteOrigin, { quote, mayFill }: WriteExtra = {}): void {
    if (this.form.isShow()) return
    this.hasValChange(item)
    const setOff = requestsCausedBy(origin, item, quote)
    if (setOff.quote) this.form.recordForm.addQuote(item)
    if (setOff.dependents) this.startDependents(item, quote)
    this.calculate(item, mayFill)
  }
  /**
   * Fills the number fields that a formula links with this one: they set off what is computed from them, but no further formula
   * beside them. Rows follow every number of the form.
   */
  calculate(item: AnyElement, mayFill = (_un: string): boolean => true): string[] {
    const { form } = this
    const filled: string[] = []
    for (const { target, text } of linkedValues(item, form.numberElements)) {
      if (!mayFill(target.un)) continue
      form.updateVal(target.un, text, text, 'fireComputed', { mayFill: () => false })
      filled.push(target.un)
    }
    if (form === form.recordForm) for (const table of form.recordForm.tables.values()) table.recalculateRows(item)
    return filled
  }
}
