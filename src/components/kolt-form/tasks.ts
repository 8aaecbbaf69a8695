import { shallowReactive } from 'vue'
import { hideLoading, showLoading } from '@/shell/notices'
import { interactions, type Interaction } from '@/shell/interactions'
import { trackLatest } from '@/utils/track-latest'
import { filledFields } from './filled-fields'
import { positionKeyOfField, type Cause, type InputLog } from './input-log'
import { fieldKey } from './rights'
import type { FieldValue } from './types'

/** An open request about a field of the form, or of a sub-form row. */
export interface Task extends Cause {
  /** Finds texts that match the input, fills fields from another record, or computes values. */
  kind: 'search' | 'quote' | 'sum'
  /** Key of the field. */
  field: string
  subformId?: string
  /** Key of the row. */
  row?: string
  /** Tasks in flight aren't in the list. `answered`: the user has to decide. */
  state: 'waits' | 'failed' | 'answered'
  /** For a search or a quote. */
  functionId?: string
  /** For a search: the text, the user's interaction at that time, and the texts that were found. */
  text?: string
  wish?: Interaction
  found?: string[]
  /** For a quote without a result: the fields that still contain data of a previous one. */
  left?: string[]
  /** For a quote: the user already knows that it has failed. */
  isRepeated?: true
  /** For a computation: rows were deleted. */
  rowsDeleted?: true
  /** For a computation: the user has agreed to save without it. */
  isAccepted?: true
}

/** The properties of a field that tasks need. */
interface Field {
  un: string
  parentWidgetId?: string
  rowNoId?: string
  formElements?: FieldValue
  elementConfig?: { el?: unknown }
}

/** The form that makes the requests. */
export interface TaskOwner {
  inputLog: InputLog
  titleOf(key: string): string
  /** Requests wait while a map field is being located. */
  isLocatingMap(): boolean
  /**
   * Makes one request for all rows of a field, or for all computations, and writes the response. Returns the remaining tasks; rejects
   * without a response.
   */
  request(tasks: Task[], byTap: boolean): Promise<Task[]>
  /** Writes the result of a search. */
  applySearchText(task: Task, text: string): void
}

const tick = 300

/** A search and the quote after it replace each other. */
const slotOf = ({ kind, field, row = '' }: Pick<Task, 'kind' | 'field' | 'row'>): string => `${kind === 'sum'} ${row} ${field}`
const searchSlot = (item: Field): string => slotOf({ kind: 'search', field: fieldKey(item), row: item.rowNoId })

/** The fields that the task should fill, as far as they are known. */
const fieldsOf = ({ field, functionId = '', left }: Task): string[] => left ?? filledFields(functionId).filter((key) => key !== field)

/** Whether a computation may change the field: not from another row of the same sub-form. Only the server knows more. */
const mayChange = ({ subformId, row }: Task, { parentWidgetId, rowNoId }: Field) =>
  !subformId || subformId !== parentWidgetId || row === rowNoId

/** A task that replaces another one also does the other's work. */
const mergeTasks = (older: Task | undefined, task: Task): Task =>
  older ? { ...task, round: Math.min(older.round, task.round), rowsDeleted: task.rowsDeleted ?? older.rowsDeleted } : task

/**
 * The requests that a form needs while the user fills it in. One at a time: quotes, then all computations together, then what the user has
 * started. Only searches are sent at once. No timer runs while there are no tasks.
 */
export class FormTasks {
  private list: Task[] = []
  private inFlight = new Set<Task>()
  private readonly searches = new Map<string, Promise<unknown>>()
  private readonly reactiveState = shallowReactive({ unresolved: [] as Task[], offeredSearch: undefined as Task | undefined })
  private running = false
  private closed = false
  private hasLoadingOverlay = false
  private timer?: ReturnType<typeof setTimeout>
  private idleCallbacks: (() => void)[] = []

  constructor(private readonly form: TaskOwner) {}

  get isBusy(): boolean {
    return this.running || this.list.some(({ state }) => state === 'waits')
  }
  /** Tasks that have failed or need a decision: their fields show a note. */
  get unresolved(): readonly Task[] {
    return this.reactiveState.unresolved
  }
  /** The search whose results are shown in an action sheet. */
  get offeredSearch(): Task | undefined {
    return this.reactiveState.offeredSearch
  }
  set offeredSearch(task) {
    this.reactiveState.offeredSearch = task
  }
  /** All tasks, including those in flight, as plain data. */
  get openTasks(): Task[] {
    return [...this.inFlight, ...this.list].map((task) => ({ ...task, wish: undefined }))
  }

  /** Continues with the tasks of a saved state; the current ones are dropped. */
  replaceTasks(tasks: Task[]): void {
    this.list = []
    this.inFlight = new Set()
    this.searches.clear()
    this.offeredSearch = undefined
    this.updateUnresolved()
    for (const task of tasks) this.add(task)
    if (!this.running) this.finishIfIdle()
  }

  /** Replaces an open task of the same field. */
  add(newTask: Task): void {
    if (this.closed) return
    const slot = slotOf(newTask)
    const isNewest = trackLatest(this, slot)
    const task = mergeTasks(this.remove(slot), newTask)
    this.list.push(task)
    if (task.kind === 'search' && task.state === 'waits') {
      const search = this.sendRequest([task], false, isNewest).catch(() => {})
      this.searches.set(slot, search)
      void search.then(() => this.searches.get(slot) === search && this.searches.delete(slot))
    }
    this.updateUnresolved()
    this.scheduleNext()
  }
  private remove(slot: string): Task | undefined {
    const at = this.list.findIndex((it) => slotOf(it) === slot)
    return at < 0 ? undefined : this.list.splice(at, 1)[0]
  }
  private updateUnresolved(): void {
    const unresolved = this.list.filter(({ state }) => state !== 'waits')
    // Assigned only after a change, because every field depends on it.
    if (unresolved.length !== this.unresolved.length || unresolved.some((task, i) => task !== this.unresolved[i]))
      this.reactiveState.unresolved = unresolved
  }

  /** The user has started this quote. */
  quoteNow(task: Task): Promise<void> {
    this.remove(slotOf(task))
    this.updateUnresolved()
    this.inFlight.add(task)
    return this.runAlone(() => this.sendRequest([task], true))
  }
  /** Runs a request of the user as soon as no other is pending; none starts beside it. */
  async runAlone(request: () => Promise<void>): Promise<void> {
    while (this.isBusy && !this.closed) await this.waitForIdleCallback()
    if (!this.closed) await this.run(request)
  }
  /** Waits until no request is queued or in flight; `false`: the form was closed. */
  async waitUntilIdle(): Promise<boolean> {
    while (this.isBusy && !this.closed) await this.waitForIdleCallback()
    return !this.closed
  }
  private waitForIdleCallback(): Promise<void> {
    return interactions.track(new Promise<void>((done) => this.idleCallbacks.push(done)))
  }
  /** Waits for the search of a field, or for all. */
  async waitForSearches(item?: Field): Promise<void> {
    const { searches } = this
    await interactions.track(item ? searches.get(searchSlot(item)) : Promise.all(searches.values()))
  }

  retry(matches = ({ state }: Task): boolean => state === 'failed'): void {
    for (const task of this.list.filter((it) => matches(it) && (it.kind === 'search' || !this.isObsolete(it))))
      this.add({ ...task, state: 'waits', isRepeated: true, wish: undefined, found: undefined, left: undefined })
  }
  async retrySearches(): Promise<void> {
    await this.waitForSearches()
    this.retry(({ kind, state }) => kind === 'search' && state === 'failed')
    await this.waitForSearches()
  }
  /** Before a save: waits for all responses, repeats what has failed or found nothing, and returns what is then still open. */
  async flush(): Promise<Task[]> {
    await this.waitUntilIdle()
    // Failed searches have just been repeated.
    this.retry(({ kind, state }) => kind !== 'search' || state === 'answered')
    await this.waitForSearches()
    await this.waitUntilIdle()
    return this.list.filter((task) => !this.isObsolete(task))
  }
  /** The user has decided; returns the tasks that were still open. */
  discard(tasks: Task[]): Task[] {
    const discarded = tasks.filter((task) => this.list.includes(task))
    this.list = this.list.filter((task) => !tasks.includes(task))
    this.updateUnresolved()
    return discarded
  }
  /** Without a selection, the entered text stays. */
  choose(task: Task, text = task.text!): void {
    this.discard([task])
    this.offeredSearch = undefined
    this.form.applySearchText(task, text)
  }

  /** Keys of the fields that still contain data for the previous value. */
  findOutdatedFields(task: Task): string[] {
    return fieldsOf(task).filter((key) => !this.form.inputLog.hasEntrySince(positionKeyOfField(key, task.row), task.since))
  }
  /** The user has filled in everything that the task should fill. */
  isObsolete(task: Task): boolean {
    return task.kind !== 'sum' && fieldsOf(task).length > 0 && !this.findOutdatedFields(task).length
  }
  /** The search that has found several matches for the field's text; the user has to select one. */
  findAnsweredSearch(item: Field): Task | undefined {
    const isSearchOfItem = (task: Task) => task.found && task.text === item.formElements?.sv && slotOf(task) === searchSlot(item)
    return this.unresolved.find(isSearchOfItem)
  }
  /** The note at a field that is outdated, or whose quote hasn't updated other fields. */
  getOutdatedNote(item: Field): string {
    const key = fieldKey(item)
    const quotes = this.unresolved.filter(({ kind, row, found }) => kind !== 'sum' && !found && (!row || row === item.rowNoId))
    const source = quotes.find((task) => this.findOutdatedFields(task).includes(key))
    if (source) return `没有随「${this.form.titleOf(source.field)}」更新`
    if (quotes.some((task) => task.field === key && !fieldsOf(task).length)) return '由它带出的内容没有更新'
    const sum = item.elementConfig?.el ? this.unresolved.find((task) => task.kind === 'sum' && mayChange(task, item)) : undefined
    return sum ? `可能没有随「${this.form.titleOf(sum.field)}」更新` : ''
  }
  /** The confirmation before a save with outdated values; `numberOf` returns the row number of a task. */
  confirmationFor(tasks: Task[], numberOf: (task: Task) => number | undefined) {
    const { titleOf } = this.form
    const sums = tasks.filter(({ kind }) => kind === 'sum')
    const summed = [...new Set(sums.map(({ field }) => `「${titleOf(field)}」`))].join('、')
    const lines = tasks.flatMap((task) => {
      if (task.kind === 'sum') return []
      const [title, names] = [titleOf(task.field), this.findOutdatedFields(task).map((key) => `「${titleOf(key)}」`)]
      const prefix = task.subformId ? `${titleOf(task.subformId)}第 ${numberOf(task)} 行：` : ''
      if (!names.length) return `${prefix}由「${title}」带出的内容没有更新，请核对。`
      return `${prefix}${names.join('、')}没有随「${title}」更新，还是原来的内容。`
    })
    if (summed) lines.push(`由${summed}计算的数据没有更新，请核对。`)
    const hasOutdatedFields = tasks.some((task) => this.findOutdatedFields(task).length)
    const [confirmText, cancelText] = hasOutdatedFields ? ['清空并保存', '返回填写'] : ['仍然保存', '返回核对']
    return { content: lines.join('\n'), confirmText, cancelText }
  }

  close(): void {
    this.closed = true
    clearTimeout(this.timer)
    this.setLoadingOverlay(false)
    this.idleCallbacks.splice(0).forEach((done) => done())
  }

  /** Starts the next request after a moment, so that changes in quick succession share one. */
  private scheduleNext(): void {
    if (this.closed || this.timer || this.running || !this.isBusy) return
    this.timer = setTimeout(() => {
      this.timer = undefined
      void this.runNext()
    }, tick)
  }
  private async runNext(): Promise<void> {
    // A search has replaced the waiting task.
    if (!this.isBusy) return this.finishIfIdle()
    if (this.running || this.form.isLocatingMap()) return this.scheduleNext()
    const waiting = this.list.filter(({ state }) => state === 'waits')
    const quote = waiting.find(({ kind }) => kind === 'quote')
    if (quote) await this.run(() => this.sendRequest(waiting.filter(({ kind, field }) => kind === 'quote' && field === quote.field)))
    // Includes failed computations.
    else if (waiting.length) await this.run(() => this.sendRequest(this.list.filter(({ kind }) => kind === 'sum')))
  }
  private async sendRequest(tasks: Task[], byTap = false, isNewest = () => true): Promise<void> {
    const { inFlight } = this
    // Removed first, or tasks that the response triggers would replace it.
    this.list = this.list.filter((task) => !tasks.includes(task))
    this.updateUnresolved()
    for (const task of tasks) inFlight.add(task)
    let remaining: Task[] = []
    try {
      remaining = await this.form.request(tasks, byTap)
    } catch (failure) {
      remaining = tasks.map((task) => ({ ...task, state: 'failed' }))
      throw failure
    } finally {
      for (const task of tasks) inFlight.delete(task)
      if (inFlight === this.inFlight && isNewest()) this.requeue(remaining)
    }
  }
  private requeue(tasks: Task[]): void {
    for (const task of tasks) {
      const queued = this.remove(slotOf(task))
      // A search is put back only if it is the newest for its field.
      if (!queued || task.kind === 'search') this.list.push(task)
      else this.list.push(queued.kind === 'search' ? queued : mergeTasks(task, queued))
      if (task.found && task.wish && !interactions.isStale(task.wish)) this.offeredSearch = task
    }
    this.updateUnresolved()
  }
  private async run(request: () => Promise<void>): Promise<void> {
    this.running = true
    this.setLoadingOverlay(true)
    try {
      await request()
    } catch (failure) {
      // The request has already shown a message; the form keeps its values.
      console.warn('form tasks:', failure)
    } finally {
      this.running = false
      this.finishIfIdle()
      this.scheduleNext()
    }
  }
  private finishIfIdle(): void {
    if (this.isBusy || this.closed) return
    this.setLoadingOverlay(false)
    this.idleCallbacks.splice(0).forEach((done) => done())
  }
  setLoadingOverlay(isVisible: boolean): void {
    if (isVisible) showLoading('努力加载中~', false)
    else if (this.hasLoadingOverlay) hideLoading()
    this.hasLoadingOverlay = isVisible
  }
}
