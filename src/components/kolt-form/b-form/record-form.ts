import { shallowReactive, shallowRef, type ComponentCustomProperties } from 'vue'
import type { SubformTable } from '@/components/kolt-form/b-subform/subform-table'
import type { BuiltForm } from '@/components/kolt-form/build'
import { collectForm, collectSubform, isEmpty, type CollectMode, type CollectOptions } from '@/components/kolt-form/collected-values'
import { FormModel, type FormView } from '@/components/kolt-form/form-model'
import { linkNumbers } from '@/components/kolt-form/formula'
import { InputLog, rowOf, type Cause } from '@/components/kolt-form/input-log'
import type { AnyElement, RequestContext, Scanner, SentRow } from '@/components/kolt-form/form-types'
import type { OptionLists } from '@/components/kolt-form/optionLists'
import type { PayOffers } from '@/components/kolt-form/payment'
import { fieldKey } from '@/components/kolt-form/rights'
import { FormTasks, type TaskOwner, type Task } from '@/components/kolt-form/tasks'
import type {
  FormDataRecord,
  FormDefinition,
  FormElementRecord,
  FunctionRecord,
  SavedFormRecord,
  SubformColumn,
} from '@/components/kolt-form/types'
import { dialog } from '@/shell/notices'
import { interactions } from '@/shell/interactions'
import { AutoQuotes } from './auto-quotes'
import { ChosenQuotes } from './chosen-quotes'
import { Computations } from './computations'
import type { FormStates } from './form-states'
import { RemoteChanges } from './remote-changes'

export interface RecordView extends FormView, Pick<ComponentCustomProperties, 'vJWT'> {
  form?: RecordForm
  states: FormStates
  formDefinition: Partial<FormDefinition>
  functionData: Partial<FunctionRecord>
  readStored?: () => Promise<FormDataRecord | undefined>
  $emit(event: 'gone'): void
}

/** The form of an open record. It makes all requests, also for its rows. Each record has its own. */
export class RecordForm extends FormModel implements TaskOwner {
  declare readonly view: RecordView
  readonly recordForm = this
  /** When the user has entered which value; replaced when an earlier state is restored. */
  inputLog = new InputLog()
  /** `InputLog.logicalTime` when the values of a copied record were logged as input; later input is the user's. */
  copiedAt = 0
  readonly tasks = new FormTasks(this)
  readonly tables = new Map<string, SubformTable>()
  readonly scanners = new Map<string, Scanner>()
  readonly autoQuotes = new AutoQuotes(this)
  readonly computations = new Computations(this)
  readonly quotes = new ChosenQuotes(this)
  readonly remoteChanges = new RemoteChanges(this)
  readonly payOffers: PayOffers = new Map()
  readonly qfPayOffers: PayOffers = new Map()
  /** The elements that stay visible while codes are scanned into them. */
  readonly visibleWhileScanning = shallowRef<string[]>()
  readonly calculateArray: FormElementRecord[]
  readonly numberElements: AnyElement[]
  readonly hasLogin: boolean
  /** An open confirmation whose result changes the form. */
  pendingConfirmation?: Promise<unknown>

  constructor(
    view: RecordView,
    { list, calculateArray }: BuiltForm,
    readonly options: OptionLists,
    readonly formId: string | undefined,
    /** The saved record on which the values are based. */
    public record: Partial<FormDataRecord>,
  ) {
    super(
      view,
      list.map((item) => shallowReactive(item)),
    )
    this.calculateArray = calculateArray
    this.numberElements = linkNumbers(this.list, '主表', calculateArray)
    this.hasLogin = Boolean(view.vJWT)
  }

  /** All fields are rendered: starts what depends on default values. */
  begin(): void {
    const { followUps } = this
    followUps.calculateFromDefaults(this.isNew(), this.isNew() && !this.record.formElements?.length)
    if (this.isNew() && !this.extParam.bpmDraft) {
      for (const item of this.list) if (item.quoteInfo?.type === 'Auto' && !isEmpty(item.formElements.sv)) this.addQuote(item)
    }
    followUps.protectCopiedValues()
    if (this.extParam.isCopy) this.copiedAt = this.inputLog.logicalTime
  }
  /** From now on, pending responses are ignored. */
  close(): void {
    this.inputLog = new InputLog()
    this.tasks.close()
  }

  /** The form's values; `onlyChanged` for the update of a saved record. */
  getFormData(onlyChanged = false, mode?: CollectMode, more?: Pick<CollectOptions, 'subformDefaultData'>): SavedFormRecord {
    const options = { onlyChanged, mode: mode ?? this.extParam.isEdit, ...more }
    return collectForm(
      this.list as FormElementRecord[],
      options,
      this.isNew() ? null : this.record.version,
      (item) => this.tables.get(item.un)?.getFormData(options) ?? collectSubform(item, item.rowCache ?? [], [], options),
    )
  }
  /** The keys of fields that the user can neither edit nor fill by a quote. */
  fixedKeys(): string[] {
    const isFixed = ({ un, funcInfo }: AnyElement) => !funcInfo.canEdit && !funcInfo.canShowQuote && un !== 'id' && un !== 'row_no'
    const all = (this.list as FormElementRecord[]).flatMap((item): AnyElement[] => [item, ...(item.childWidget ?? [])])
    return all.filter(isFixed).map((item) => fieldKey(item as SubformColumn))
  }
  titleOf = (key: string): string => {
    const [un = '', child] = key.split('.')
    const item = this.listMap[un] as FormElementRecord | undefined
    return (child ? item?.childWidgetMap?.[child] : item)?.title ?? ''
  }

  /** The current rows of all sub-forms, for a request. */
  sentRows(): Record<string, SentRow[]> {
    return Object.fromEntries([...this.tables].map(([un, table]) => [un, table.sentRows()]))
  }
  /** The state of the whole form to which a response refers. */
  requestContextFor({ since, round, sinceByRow }: Cause & Pick<RequestContext, 'sinceByRow'>): RequestContext {
    return { ...this.requestContext(), since, round, sinceByRow, rows: this.sentRows() }
  }
  rowNumbers(tasks: Pick<Task, 'subformId' | 'row'>[]): number[] {
    const numbers = tasks.map(({ subformId = '', row }) => this.tables.get(subformId)?.getRowNoByRowNoId(row))
    return [...new Set(numbers)].filter((number) => number !== undefined)
  }

  private task(kind: Task['kind'], item: AnyElement, row = rowOf(item)): Task {
    const { parentWidgetId: subformId } = item as Partial<SubformColumn>
    return { kind, state: 'waits', field: fieldKey(item as SubformColumn), subformId, row, ...this.inputLog.cause }
  }
  quoteTask(item: AnyElement, row?: string, functionId = item.quoteInfo!.functionId): Task {
    return { ...this.task('quote', item, row), functionId }
  }
  addQuote(item: AnyElement, row?: string): void {
    if (!this.inputLog.hasReachedRoundLimit) this.tasks.add(this.quoteTask(item, row))
  }
  /** Searches texts that match the one in a field. */
  addSearch(item: AnyElement): void {
    this.tasks.add({ ...this.quoteTask(item), kind: 'search', text: item.formElements.sv, wish: interactions.current })
  }
  pageComputed(item: AnyElement, row?: string, rowsDeleted?: true): void {
    this.tasks.add({ ...this.task('sum', item, row), rowsDeleted })
  }
  async request(tasks: Task[], byTap: boolean): Promise<Task[]> {
    const { autoQuotes, computations } = this
    const [first] = tasks
    if (first!.kind === 'search') return autoQuotes.search(first!)
    if (first!.kind === 'quote') return autoQuotes.quote(tasks, byTap)
    await computations.requestSums(tasks)
    return []
  }
  applySearchText(task: Task, text: string): void {
    this.autoQuotes.applySearchText(task, text)
  }
  async waitUntilIdle(): Promise<boolean> {
    const { pendingConfirmation } = this
    await pendingConfirmation
    const isIdle = await this.tasks.waitUntilIdle()
    return pendingConfirmation === this.pendingConfirmation ? isIdle : this.waitUntilIdle()
  }

  /** Waits for all responses. If some requests still fail, asks the user whether to save without them. */
  async hasAllResponses(): Promise<boolean> {
    const { tasks, pendingConfirmation } = this
    await pendingConfirmation
    // Tasks of deleted rows no longer matter.
    const open = (await tasks.flush()).filter((task) => !task.isAccepted && (!task.row || this.rowNumbers([task]).length))
    // A response has opened another confirmation.
    if (pendingConfirmation !== this.pendingConfirmation) return this.hasAllResponses()
    if (!this.hasChosenSearchResults()) return false
    // The login has expired: the server refuses this save, which opens the login page. The next save checks again.
    if (this.hasLogin && !this.view.vJWT) return true
    // Changes by other users may be the reason.
    if (open.length && (await this.remoteChanges.mergeNewer().catch(() => false))) return false
    if (!open.length) return true
    const numberOf = (task: Task) => this.rowNumbers([task])[0]
    if (!(await dialog(tasks.confirmationFor(open, numberOf)))) return false
    const isSum = ({ kind }: Task) => kind === 'sum'
    // Computations are requested again at each save.
    for (const sum of open.filter(isSum)) sum.isAccepted = true
    // Some tasks may have been completed since.
    for (const task of tasks.discard(open.filter((it) => !isSum(it)))) this.empty(tasks.findOutdatedFields(task), task.row)
    return this.hasAllResponses()
  }
  private empty(keys: string[], row?: string): void {
    for (const key of keys) {
      const [un = '', child] = key.split('.')
      const table = this.tables.get(un)
      if (table) table.empty(row, child)
      else this.updateVal(un, null, null, 'fireComputed')
    }
  }
}
