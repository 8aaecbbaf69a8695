import { markRaw, nextTick, shallowReactive, shallowRef, type ComponentCustomProperties } from 'vue'
import { findFailure, rulesFor, type Trigger } from '@/corvex-ui/components/d-form/rules'
import { hideKeyboard } from '@/shell/device'
import { toast } from '@/shell/notices'
import type { MapPickupValue } from '@/utils/map-service'
import { checkUploads } from '@/utils/uploads'
import type { RecordForm } from './b-form/record-form'
import { findWritableChanges } from './changes'
import { isEmpty } from './collected-values'
import { noteFilled } from './filled-fields'
import { FollowUps } from './follow-ups'
import { sameFieldValue, sameValue } from './formUtils'
import { rowOf, positionKey } from './input-log'
import type { AnyElement, FieldRule, FillingQuote, FormQuotes, QuoteCards, RequestContext, WriteExtra, WriteOrigin } from './form-types'
import { addFiles, filesOf, filesValue, maxFilesOf } from './media'
import { noteQuoted, wasQuoted } from './quotes'
import { fieldKey } from './rights'
import type { ExtParam, FieldValue, SubformColumn } from './types'

export interface FormView extends Pick<ComponentCustomProperties, '$d' | '$page'> {
  extParam: ExtParam
  /** A row that is open inside the form, not on its own page. */
  inline?: boolean
  form?: FormModel
  /** Shows the user an invalid value. */
  showFailure(item: AnyElement): unknown
  triggerPenetrate(item: AnyElement): void
}

let forms = 0

/** The values of a form and their validation: for a record, or for one row of a sub-form. */
export abstract class FormModel {
  readonly listMap: Record<string, AnyElement>
  /** The displayed value of every field, which the rules check. */
  readonly formData: Record<string, any>
  /** The validation messages by field. */
  readonly failures = shallowReactive<Record<string, string>>({})
  /** The destinations of the routes on the map above the form. */
  readonly mapEnds = shallowRef<(MapPickupValue | undefined)[]>([])
  /** The quote cards under the fields. */
  readonly cards = new Map<string, QuoteCards>()
  readonly followUps = new FollowUps(this)
  private readonly rules: Record<string, FieldRule[]> = {}
  private readonly inGetLocationMap = shallowReactive<Record<string, boolean>>({})
  /** The phone has been located for this form; its address may still be loading. */
  hasPosition = false
  private readonly name = `field-${++forms}`

  /** The record's form: this one, or the one that contains the row. It makes all requests. */
  abstract readonly recordForm: RecordForm
  abstract readonly quotes: FormQuotes
  /** Number fields that are used in formulas. */
  abstract readonly numberElements: AnyElement[]

  constructor(
    readonly view: FormView,
    readonly list: AnyElement[],
  ) {
    markRaw(this)
    this.listMap = Object.fromEntries(list.map((item) => [item.un, item]))
    this.formData = shallowReactive(Object.fromEntries(list.map(({ un, formElements }) => [un, formElements.rv])))
  }

  get extParam(): ExtParam {
    return this.view.extParam
  }
  isNew(): boolean {
    return this.extParam.isEdit === 'New'
  }
  isUpdate(): boolean {
    return this.extParam.isEdit === 'Update'
  }
  isShow(): boolean {
    return this.extParam.isEdit === 'Show'
  }
  /** The DOM id of a field's control, to which the label refers. */
  idOf(un: string): string {
    return `${this.name}-${un}`
  }

  pushRules(un: string, rules: FieldRule[]): void {
    this.rules[un] = rules
  }
  /** Whether the user has entered the value. A saved value may be older than the rules; a masked one is from the server. */
  private isEntered(un: string): boolean {
    const { changed, wasChanged, formElements } = (this.listMap[un] ?? {}) as Partial<SubformColumn>
    const isMasked = (value: unknown) => typeof value === 'string' && value.includes('*')
    if (isMasked(formElements?.rv) && !isMasked(formElements!.sv)) return false
    if (changed || wasChanged) return true
    return this.extParam.bpmDraft ? !isMasked(formElements?.rv) : this.isNew()
  }
  /** Returns the validation message. Without a trigger, all rules apply. */
  checkField(un: string, trigger: Trigger | '' = '', forSave = false): string {
    const isEntered = this.isEntered(un)
    const rules = this.rules[un]?.filter(({ isHint, isFormat }) => !(forSave && isHint) && (isEntered || !isFormat))
    if (!rules) return ''
    // While a message is shown, any change may have corrected the value.
    const failure = findFailure(this.failures[un] ? rules : rulesFor(rules, trigger), this.formData[un], this.formData)
    if (failure !== (this.failures[un] ?? '')) this.failures[un] = failure
    return failure
  }
  /** Validates all fields and returns the first invalid one. */
  findInvalid(): AnyElement | undefined {
    return this.list.filter(({ un }) => this.checkField(un, '', true))[0]
  }
  /** Before a save: whether all values are up to date and valid. If not, shows the user the problem. */
  async check(): Promise<boolean> {
    if (!(await this.hasAllEntries()) || !(await this.hasAllResponses())) return false
    const invalid = this.findInvalid()
    if (invalid) await this.view.showFailure(invalid)
    return !invalid
  }
  /** Whether all input has been processed. If not, shows the user what is missing. */
  private async hasAllEntries(): Promise<boolean> {
    hideKeyboard()
    await this.recordForm.tasks.retrySearches()
    if (this.isLocatingMap()) toast('地图正在定位中，请稍等。')
    else return checkUploads(this.view.$page) && this.hasChosenSearchResults()
    return false
  }
  /** Waits for responses that may still fill fields. */
  protected abstract hasAllResponses(): Promise<boolean>
  /** Whether the user has selected a result of each search. If not, offers the results. */
  hasChosenSearchResults(): boolean {
    const { tasks } = this.recordForm
    tasks.offeredSearch = this.list.map((item) => tasks.findAnsweredSearch(item)).find(Boolean)
    return !tasks.offeredSearch
  }

  isLocatingMap(): boolean {
    return Object.values(this.inGetLocationMap).some(Boolean)
  }
  setLocating(un: string, loading: boolean): void {
    this.inGetLocationMap[un] = loading
  }

  /** Records that the user enters a value, or is about to. */
  logInput(item: AnyElement): void {
    this.recordForm.inputLog.note(positionKey(item.un, rowOf(item)))
  }
  /** A field's new value, entered by the user. */
  input(value: FieldValue, un: string): void {
    const item = this.listMap[un]
    if (!item) return
    if (!sameFieldValue(value, item.formElements)) item.changed = true
    item.formElements = value
    this.logInput(item)
    this.formData[un] = value.rv
    this.checkField(un, 'change')
  }
  /** Writes a value that the user hasn't typed, and starts what depends on it. */
  updateVal(un: string, sv: any, rv: any, origin?: WriteOrigin, extra: WriteExtra = {}): void {
    const item = this.listMap[un]
    if (!item) return
    if (item.elementName === 'subform') return this.recordForm.tables.get(un)?.applyRows(rv, extra)
    const value = { un, sv, rv }
    const changed = !sameFieldValue(value, item.formElements)
    const readsAsBefore = sameValue(rv, item.formElements.rv)
    if (changed) item.formElements = value
    this.formData[un] = rv
    if (changed) this.selectOpen(un)
    // Scanned codes count as input, too.
    if (origin === 'pda') this.logInput(item)
    if (origin === 'fireComputed' && changed) this.recordForm.inputLog.noteRecalculated([positionKey(un, rowOf(item))], true)
    if (!changed && origin !== 'fuzzyQuote') return
    item.changed = true
    if (extra.quote && !item.elementConfig?.el) noteFilled(extra.quote.functionId, fieldKey(item as SubformColumn))
    if (this.failures[un]) this.checkField(un)
    // A computation may format an equal value differently each time; the field's quote would then overwrite newer input.
    if (origin === 'computed' && readsAsBefore) this.followUps.checkForChange(item)
    else this.followUps.startAfterWrite(item, origin, extra)
  }
  /** Selects the new text if the field has the focus, so that typing replaces it. */
  private selectOpen(un: string): void {
    const field = document.activeElement
    if (field?.id === this.idOf(un)) void nextTick(() => (field as HTMLTextAreaElement).select?.())
  }

  /** The state of the form to which a response refers. */
  requestContext(): RequestContext {
    return { ...this.recordForm.inputLog.cause, values: this.values() }
  }
  values(): FieldValue[] {
    return this.list.map(({ formElements }) => formElements)
  }
  applyResponse(response: FieldValue[], origin?: WriteOrigin, extra: WriteExtra = {}): void {
    const { requestContext, quote } = extra
    const { inputLog } = this.recordForm
    const row = rowOf(this.list[0]!)
    const own = response.filter(({ un }) => un in this.listMap)
    const values = quote?.byHand?.addsFiles ? own.map((value) => this.withFiles(value, quote)) : own
    const tables = values.filter(({ un }) => this.listMap[un]!.elementName === 'subform')
    const single = values.filter((value) => !tables.includes(value))
    const { changes, mayFill } = findWritableChanges(single, this.listMap, { fields: this.listMap, inputLog, row }, requestContext, quote)
    const since = requestContext?.since ?? Infinity
    const isKept = (un: string) => inputLog.hasEntrySince(un, since)
    const isShownDifferently = ({ un, rv }: FieldValue) => !this.isShow() && !sameValue(rv, this.listMap[un]!.formElements.rv)
    const changedItems = changes.filter(isShownDifferently).map(({ un }) => this.listMap[un]!)
    inputLog.runAsResponseTo(requestContext, () => {
      for (const { un, sv, rv } of changes) this.updateVal(un, sv, rv, origin, { ...extra, mayFill: () => false })
      // Formulas need all values of the response.
      for (const item of changedItems) this.followUps.calculate(item, extra.mayFill ?? mayFill)
      // If a number has changed, those of later input run again, as if the response had arrived before it. An empty number starts none, or
      // others would become 0. As in `fieldLeft`, the results are noted, so that computed values from earlier requests don't replace them.
      const hasNewNumber = changedItems.some(({ calculate }) => calculate)
      const filledItems = this.list.filter(({ un }) => !isEmpty(this.formData[un]))
      for (const it of hasNewNumber ? inputLog.enteredSince(since, filledItems, row) : [])
        for (const un of this.followUps.calculate(it.item, it.mayFill)) inputLog.note(positionKey(un, row), true)
      for (const { un, rv } of tables) if (!isKept(un)) this.updateVal(un, null, rv, origin, extra)
    })
    if (origin !== 'quote') return
    for (const value of values) {
      const { formElements } = this.listMap[value.un]!
      if (!isEmpty(value.sv) && sameFieldValue(value, formElements)) noteQuoted(formElements)
    }
  }
  /** A file field keeps its files when its own quote adds some. */
  private withFiles(value: FieldValue, { fireUn }: FillingQuote): FieldValue {
    const item = this.listMap[value.un]
    if (!item || fireUn !== fieldKey(item as SubformColumn)) return value
    const { sv, rv } = item.formElements
    const own = filesOf(sv, rv)
    const maxFiles = maxFilesOf(item)
    const { files, left } = addFiles(own, filesOf(value.sv, value.rv), maxFiles)
    if (left.length) toast(`最多${maxFiles}个文件，没有加入：${left.map(({ name }) => name).join('、')}`)
    return files.length > own.length ? { un: value.un, ...filesValue(files) } : item.formElements
  }
  /** Whether a quote has filled the field. A saved value that is unchanged counts as well, because it may be from a quote. */
  isQuoted(un: string): boolean {
    const item = this.listMap[un]
    if (!item || wasQuoted(item.formElements)) return Boolean(item)
    const isStored = this.isUpdate() && !item.changed && !(item as SubformColumn).wasChanged
    return isStored && !isEmpty(item.formElements.sv)
  }
}
