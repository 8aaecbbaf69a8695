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
import { addFiles, filesOf, filesValue, mostFiles } from './media'
import { noteQuoted, wasQuoted } from './quotes'
import { fieldKey } from './rights'
import type { ExtParam, FieldValue, SubformColumn } from './types'

/** The component that draws a form. */
export interface FormView extends Pick<ComponentCustomProperties, '$d' | '$page'> {
  extParam: ExtParam
  /** A row between the other rows, not on a page of its own. */
  inline?: boolean
  /** The form that it draws by now. */
  form?: FormModel
  /** Leads the user to a value that does not pass. */
  showFailure(item: AnyElement): unknown
  triggerPenetrate(item: AnyElement): void
}

let forms = 0

/** What stands in the fields of a form, and whether it passes: that of a record, or of one row in a sub-form. */
export abstract class FormModel {
  readonly listMap: Record<string, AnyElement>
  /** The shown value of every field: what the rules test. */
  readonly formData: Record<string, any>
  /** Why a value does not pass, by field. */
  readonly failures = shallowReactive<Record<string, string>>({})
  /** Where the ways of the map above the form lead to. */
  readonly mapEnds = shallowRef<(MapPickupValue | undefined)[]>([])
  /** The quote cards under the fields. */
  readonly cards = new Map<string, QuoteCards>()
  readonly followUps = new FollowUps(this)
  private readonly rules: Record<string, FieldRule[]> = {}
  private readonly inGetLocationMap = shallowReactive<Record<string, boolean>>({})
  private readonly name = `field-${++forms}`

  /** The form of the record: this one, or the one around the row. It does all work with the server. */
  abstract readonly recordForm: RecordForm
  abstract readonly quotes: FormQuotes
  /** Number fields that formulas name. */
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
  /** The id of a field's control; its label has it too. */
  idOf(un: string): string {
    return `${this.name}-${un}`
  }

  pushRules(un: string, rules: FieldRule[]): void {
    this.rules[un] = rules
  }
  /** A value that was stored before may be older than the rules. One that the server has masked nobody has typed. */
  private isEntered(un: string): boolean {
    const { changed, wasChanged, formElements } = (this.listMap[un] ?? {}) as Partial<SubformColumn>
    const isMasked = (value: unknown) => typeof value === 'string' && value.includes('*')
    if (isMasked(formElements?.rv) && !isMasked(formElements!.sv)) return false
    if (changed || wasChanged) return true
    return this.extParam.bpmDraft ? !isMasked(formElements?.rv) : this.isNew()
  }
  /** Without a trigger every rule counts. */
  checkField(un: string, trigger: Trigger | '' = '', forSave = false): string {
    const isEntered = this.isEntered(un)
    const rules = this.rules[un]?.filter(({ isAdvice, isForm }) => !(forSave && isAdvice) && (isEntered || !isForm))
    if (!rules) return ''
    // While a failure shows, any change may have mended it.
    const failure = findFailure(this.failures[un] ? rules : rulesFor(rules, trigger), this.formData[un], this.formData)
    if (failure !== (this.failures[un] ?? '')) this.failures[un] = failure
    return failure
  }
  /** Checks every field and answers the first one that does not pass. */
  findInvalid(): AnyElement | undefined {
    return this.list.filter(({ un }) => this.checkField(un, '', true))[0]
  }
  /** Before a save: every value is current and passes; else the user is told and led to the first that does not. */
  async check(): Promise<boolean> {
    if (!(await this.hasAllEntries()) || !(await this.hasAllResponses())) return false
    const invalid = this.findInvalid()
    if (invalid) await this.view.showFailure(invalid)
    return !invalid
  }
  /** Whether all that was entered has arrived in the form; else the user sees what is missing. */
  private async hasAllEntries(): Promise<boolean> {
    hideKeyboard()
    await this.recordForm.tasks.retrySearches()
    if (this.hasMapInGetLocation()) toast('地图正在定位中，请稍等。')
    else return checkUploads(this.view.$page) && this.hasChosenSearchResults()
    return false
  }
  /** What is on its way may bring what is missing. */
  protected abstract hasAllResponses(): Promise<boolean>
  /** Whether nothing is left to choose of what texts may mean; else the user is asked. */
  hasChosenSearchResults(): boolean {
    const { tasks } = this.recordForm
    tasks.offeredSearch = this.list.map((item) => tasks.findAnsweredSearch(item)).find(Boolean)
    return !tasks.offeredSearch
  }

  hasMapInGetLocation(): boolean {
    return Object.values(this.inGetLocationMap).some(Boolean)
  }
  mapGetLocation(un: string, loading: boolean): void {
    this.inGetLocationMap[un] = loading
  }

  /** Somebody gives a field its value, or is about to. */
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
  /** Writes a value that did not come from the user's hand and lets the field go on from there. */
  updateVal(un: string, sv: any, rv: any, origin?: WriteOrigin, extra: WriteExtra = {}): void {
    const item = this.listMap[un]
    if (!item) return
    if (item.elementName === 'subform') return this.recordForm.tables.get(un)?.reRenderSubform(rv, extra)
    const value = { un, sv, rv }
    const changed = !sameFieldValue(value, item.formElements)
    const readsAsBefore = sameValue(rv, item.formElements.rv)
    if (changed) item.formElements = value
    this.formData[un] = rv
    if (changed) this.selectOpen(un)
    // A scanned code is given, too.
    if (origin === 'pda') this.logInput(item)
    if (!changed && origin !== 'fuzzyQuote') return
    item.changed = true
    if (extra.quote && !item.elementConfig?.el) noteFilled(extra.quote.functionId, fieldKey(item as SubformColumn))
    if (this.failures[un]) this.checkField(un)
    // A computation may write the same record in other words each time; its quote would undo what was typed since.
    if (origin === 'computed' && readsAsBefore) this.followUps.hasValChange(item)
    else this.followUps.continueQuoteComputed(item, origin, extra)
  }
  /** Whoever is about to type where something has come by itself replaces it. */
  private selectOpen(un: string): void {
    const field = document.activeElement
    if (field?.id === this.idOf(un)) void nextTick(() => (field as HTMLTextAreaElement).select?.())
  }

  /** The form as an answer will speak of it. */
  requestContext(): RequestContext {
    return { ...this.recordForm.inputLog.cause, values: this.values() }
  }
  values(): FieldValue[] {
    return this.list.map(({ formElements }) => formElements)
  }
  /** Writes what an answer changes. */
  applyResponse(answer: FieldValue[], origin?: WriteOrigin, extra: WriteExtra = {}): void {
    const { requestContext, quote } = extra
    const { inputLog } = this.recordForm
    const row = rowOf(this.list[0]!)
    const own = answer.filter(({ un }) => un in this.listMap)
    const values = quote?.byHand?.addsFiles ? own.map((value) => this.withFiles(value, quote)) : own
    const tables = values.filter(({ un }) => this.listMap[un]!.elementName === 'subform')
    const single = values.filter((value) => !tables.includes(value))
    const { changes, mayFill } = findWritableChanges(single, this.listMap, { fields: this.listMap, inputLog, row }, requestContext)
    const isKept = (un: string) => inputLog.hasEntrySince(un, requestContext?.since ?? Infinity)
    inputLog.runAsResponseTo(requestContext, () => {
      for (const { un, sv, rv } of changes) this.updateVal(un, sv, rv, origin, { mayFill, ...extra })
      for (const { un, rv } of tables) if (!isKept(un)) this.updateVal(un, null, rv, origin, extra)
    })
    if (origin !== 'quote') return
    for (const value of values) {
      const { formElements } = this.listMap[value.un]!
      if (!isEmpty(value.sv) && sameFieldValue(value, formElements)) noteQuoted(formElements)
    }
  }
  /** What a quote brings for its own field of files, beside those that this holds. */
  private withFiles(value: FieldValue, { fireUn }: FillingQuote): FieldValue {
    const item = this.listMap[value.un]
    if (!item || fireUn !== fieldKey(item as SubformColumn)) return value
    const { sv, rv } = item.formElements
    const own = filesOf(sv, rv)
    const most = mostFiles(item)
    const { files, left } = addFiles(own, filesOf(value.sv, value.rv), most)
    if (left.length) toast(`最多${most}个文件，没有加入：${left.map(({ name }) => name).join('、')}`)
    return files.length > own.length ? { un: value.un, ...filesValue(files) } : item.formElements
  }
  /** Whether a field holds what a quote has brought, now or before the record was stored. */
  isQuoted(un: string): boolean {
    const item = this.listMap[un]
    if (!item || wasQuoted(item.formElements)) return Boolean(item)
    const isStored = this.isUpdate() && !item.changed && !(item as SubformColumn).wasChanged
    return isStored && !isEmpty(item.formElements.sv)
  }
}
