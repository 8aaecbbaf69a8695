import { shallowReactive } from 'vue'
import { hideLoading, showLoading } from '@/shell/notices'
import { interactions, type Interaction } from '@/shell/interactions'
import { trackLatest } from '@/utils/track-latest'
import { filledFields } from './filled-fields'
import { positionKeyOfField, type Cause, type InputLog } from './input-log'
import { fieldKey } from './rights'
import type { FieldValue } from './types'

/** What the server has still to say about a field of the form, or of one row in a sub-form. */
export interface Task extends Cause {
  /** What the text means that somebody has typed, which records belong to it, or what is worked out from it. */
  kind: 'search' | 'quote' | 'sum'
  /** Key of the field. */
  field: string
  subformId?: string
  /** Key of the row. */
  row?: string
  /** What is being asked has left the list. `answered`: somebody has to decide. */
  state: 'waits' | 'failed' | 'answered'
  /** Of a search or a quote. */
  functionId?: string
  /** Of a search: the text, what the user did then, and what it may mean. */
  text?: string
  wish?: Interaction
  found?: string[]
  /** Of a quote that has found nothing: the fields that hold what another one has brought. */
  left?: string[]
  /** Of a quote: the user knows that it has failed. */
  isRepeated?: true
  /** Of a sum: rows are gone. */
  rowsDeleted?: true
  /** Of a sum: the user saves without it, if it has to be. */
  isAccepted?: true
}

/** A field as its tasks know it. */
interface Field {
  un: string
  parentWidgetId?: string
  rowNoId?: string
  formElements?: FieldValue
  elementConfig?: { el?: unknown }
}

/** The form that asks. */
export interface TaskOwner {
  inputLog: InputLog
  titleOf(key: string): string
  /** Something else must end first, such as a map field that is locating. */
  hasMapInGetLocation(): boolean
  /**
   * Asks about all rows of one field, or for all sums, and writes what is answered. What is left to do comes back; rejects when the server
   * gave no answer.
   */
  request(tasks: Task[], byTap: boolean): Promise<Task[]>
  /** What is meant by a text. */
  applySearchText(task: Task, text: string): void
}

const tick = 300

/** A search and a quote are two steps of one thing. */
const slotOf = ({ kind, field, row = '' }: Pick<Task, 'kind' | 'field' | 'row'>): string => `${kind === 'sum'} ${row} ${field}`
const searchSlot = (item: Field): string => slotOf({ kind: 'search', field: fieldKey(item), row: item.rowNoId })

/** The fields that it should fill, as far as they are known. */
const fieldsOf = ({ field, functionId = '', left }: Task): string[] => left ?? filledFields(functionId).filter((key) => key !== field)

/** What was changed in a row changes no other row; only the server knows more. */
const isAbout = ({ subformId, row }: Task, { parentWidgetId, rowNoId }: Field) =>
  !subformId || subformId !== parentWidgetId || row === rowNoId

/** What takes the place of another one is asked for it, too. */
const mergeTasks = (older: Task | undefined, task: Task): Task =>
  older ? { ...task, round: Math.min(older.round, task.round), rowsDeleted: task.rowsDeleted ?? older.rowsDeleted } : task

/**
 * What a form has still to hear from the server while it is filled in: one request at a time, quotes before sums, all sums of a moment in
 * one, and then what the user has tapped. Only searches go out at once. It sleeps while there is nothing to do.
 */
export class FormTasks {
  private list: Task[] = []
  private inFlight = new Set<Task>()
  private readonly searches = new Map<string, Promise<unknown>>()
  private readonly shown = shallowReactive({ unresolved: [] as Task[], offeredSearch: undefined as Task | undefined })
  private running = false
  private closed = false
  private hasLoadingOverlay = false
  private timer?: ReturnType<typeof setTimeout>
  private idleCallbacks: (() => void)[] = []

  constructor(private readonly form: TaskOwner) {}

  get isBusy(): boolean {
    return this.running || this.list.some(({ state }) => state === 'waits')
  }
  /** What has no answer, or one that leaves something to decide: the fields speak of it. */
  get unresolved(): readonly Task[] {
    return this.shown.unresolved
  }
  /** The search whose texts are offered in a sheet. */
  get offeredSearch(): Task | undefined {
    return this.shown.offeredSearch
  }
  set offeredSearch(task) {
    this.shown.offeredSearch = task
  }
  /** All of it, as plain data. */
  get openTasks(): Task[] {
    return [...this.inFlight, ...this.list].map((task) => ({ ...task, wish: undefined }))
  }

  /** Goes on where another list has ended, or this one was before: whatever else it had to ask counts no more. */
  replaceTasks(tasks: Task[]): void {
    this.list = []
    this.inFlight = new Set()
    this.searches.clear()
    this.offeredSearch = undefined
    this.updateUnresolved()
    for (const task of tasks) this.add(task)
    if (!this.running) this.finishIfIdle()
  }

  /** Takes the place of what was still to be asked about the same. */
  add(given: Task): void {
    if (this.closed) return
    const slot = slotOf(given)
    const isNewest = trackLatest(this, slot)
    const task = mergeTasks(this.remove(slot), given)
    this.list.push(task)
    if (task.kind === 'search' && task.state === 'waits') {
      const search = this.sendRequest([task], false, isNewest).catch(() => {})
      this.searches.set(slot, search)
      void search.then(() => this.searches.get(slot) === search && this.searches.delete(slot))
    }
    this.updateUnresolved()
    this.wake()
  }
  private remove(slot: string): Task | undefined {
    const at = this.list.findIndex((it) => slotOf(it) === slot)
    return at < 0 ? undefined : this.list.splice(at, 1)[0]
  }
  private updateUnresolved(): void {
    const unresolved = this.list.filter(({ state }) => state !== 'waits')
    // Every field looks at them.
    if (unresolved.length !== this.unresolved.length || unresolved.some((task, i) => task !== this.unresolved[i]))
      this.shown.unresolved = unresolved
  }

  /** The user wants this quote now. */
  quoteNow(task: Task): Promise<void> {
    this.remove(slotOf(task))
    this.updateUnresolved()
    this.inFlight.add(task)
    return this.runAlone(() => this.sendRequest([task], true))
  }
  /** Runs a request of the user's own as soon as nothing else is under way; nothing starts beside it. */
  async runAlone(request: () => Promise<void>): Promise<void> {
    while (this.isBusy && !this.closed) await this.waitForIdleCallback()
    if (!this.closed) await this.run(request)
  }
  /** Waits until nothing is queued or under way; `false`: the form has been closed. */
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

  /** Asks once more where there was no answer. */
  retry(isMeant = ({ state }: Task): boolean => state === 'failed'): void {
    for (const task of this.list.filter((it) => isMeant(it) && (it.kind === 'search' || !this.isObsolete(it))))
      this.add({ ...task, state: 'waits', isRepeated: true, wish: undefined, found: undefined, left: undefined })
  }
  async retrySearches(): Promise<void> {
    await this.waitForSearches()
    this.retry(({ kind, state }) => kind === 'search' && state === 'failed')
    await this.waitForSearches()
  }
  /** Before a save: waits for every answer, asks once more where there was none or nothing was found, and answers what then is still open. */
  async flush(): Promise<Task[]> {
    await this.waitUntilIdle()
    // Searches without an answer have just been repeated.
    this.retry(({ kind, state }) => kind !== 'search' || state === 'answered')
    await this.waitForSearches()
    await this.waitUntilIdle()
    return this.list.filter((task) => !this.isObsolete(task))
  }
  /** Somebody has decided. */
  drop(tasks: Task[]): Task[] {
    const dropped = tasks.filter((task) => this.list.includes(task))
    this.list = this.list.filter((task) => !tasks.includes(task))
    this.updateUnresolved()
    return dropped
  }
  /** Without a choice the text stays as it was typed. */
  choose(task: Task, text = task.text!): void {
    this.drop([task])
    this.offeredSearch = undefined
    this.form.applySearchText(task, text)
  }

  /** Keys of the fields that still hold what belonged to the value before. */
  findOutdatedFields(task: Task): string[] {
    return fieldsOf(task).filter((key) => !this.form.inputLog.hasEntrySince(positionKeyOfField(key, task.row), task.since))
  }
  /** Somebody has filled in himself what it should have brought. */
  isObsolete(task: Task): boolean {
    return task.kind !== 'sum' && fieldsOf(task).length > 0 && !this.findOutdatedFields(task).length
  }
  /** The search whose finds the text of a field may mean. */
  findAnsweredSearch(item: Field): Task | undefined {
    const isIt = (task: Task) => task.found && task.text === item.formElements?.sv && slotOf(task) === searchSlot(item)
    return this.unresolved.find(isIt)
  }
  /** What a field says about itself while its value, or what it should have filled, is out of date. */
  getOutdatedNote(item: Field): string {
    const key = fieldKey(item)
    const quotes = this.unresolved.filter(({ kind, row, found }) => kind !== 'sum' && !found && (!row || row === item.rowNoId))
    const source = quotes.find((task) => this.findOutdatedFields(task).includes(key))
    if (source) return `没有随「${this.form.titleOf(source.field)}」更新`
    if (quotes.some((task) => task.field === key && !fieldsOf(task).length)) return '由它带出的内容没有更新'
    const sum = item.elementConfig?.el ? this.unresolved.find((task) => task.kind === 'sum' && isAbout(task, item)) : undefined
    return sum ? `可能没有随「${this.form.titleOf(sum.field)}」更新` : ''
  }
  /** What the user is asked before a save; `numberOf` tells the number of a task's row. */
  confirmationFor(tasks: Task[], numberOf: (task: Task) => number | undefined) {
    const { titleOf } = this.form
    const sums = tasks.filter(({ kind }) => kind === 'sum')
    const summed = [...new Set(sums.map(({ field }) => `「${titleOf(field)}」`))].join('、')
    const lines = tasks.flatMap((task) => {
      if (task.kind === 'sum') return []
      const [title, names] = [titleOf(task.field), this.findOutdatedFields(task).map((key) => `「${titleOf(key)}」`)]
      const place = task.subformId ? `${titleOf(task.subformId)}第 ${numberOf(task)} 行：` : ''
      if (!names.length) return `${place}由「${title}」带出的内容没有更新，请核对。`
      return `${place}${names.join('、')}没有随「${title}」更新，还是原来的内容。`
    })
    if (summed) lines.push(`由${summed}计算的数据没有更新，请核对。`)
    const clears = tasks.some((task) => this.findOutdatedFields(task).length)
    const [confirmText, cancelText] = clears ? ['清空并保存', '返回填写'] : ['仍然保存', '返回核对']
    return { content: lines.join('\n'), confirmText, cancelText }
  }

  close(): void {
    this.closed = true
    clearTimeout(this.timer)
    this.setLoadingOverlay(false)
    this.idleCallbacks.splice(0).forEach((done) => done())
  }

  /** Looks for work after a while; changes of a moment go together. */
  private wake(): void {
    if (this.closed || this.timer || this.running || !this.isBusy) return
    this.timer = setTimeout(() => {
      this.timer = undefined
      void this.next()
    }, tick)
  }
  private async next(): Promise<void> {
    // A search has taken the place of what was waiting.
    if (!this.isBusy) return this.finishIfIdle()
    if (this.running || this.form.hasMapInGetLocation()) return this.wake()
    const waiting = this.list.filter(({ state }) => state === 'waits')
    const quote = waiting.find(({ kind }) => kind === 'quote')
    if (quote) await this.run(() => this.sendRequest(waiting.filter(({ kind, field }) => kind === 'quote' && field === quote.field)))
    // Those that have failed go along.
    else if (waiting.length) await this.run(() => this.sendRequest(this.list.filter(({ kind }) => kind === 'sum')))
  }
  private async sendRequest(tasks: Task[], byTap = false, isNewest = () => true): Promise<void> {
    const { inFlight } = this
    // What the answer sets off must not take the place of the question.
    this.list = this.list.filter((task) => !tasks.includes(task))
    this.updateUnresolved()
    for (const task of tasks) inFlight.add(task)
    let left: Task[] = []
    try {
      left = await this.form.request(tasks, byTap)
    } catch (failure) {
      left = tasks.map((task) => ({ ...task, state: 'failed' }))
      throw failure
    } finally {
      for (const task of tasks) inFlight.delete(task)
      if (inFlight === this.inFlight && isNewest()) this.putBack(left)
    }
  }
  private putBack(tasks: Task[]): void {
    for (const task of tasks) {
      const other = this.remove(slotOf(task))
      // A search comes back only if nothing newer was asked about its field.
      if (!other || task.kind === 'search') this.list.push(task)
      else this.list.push(other.kind === 'search' ? other : mergeTasks(task, other))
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
      // The call has told the user; the form keeps its values and goes on.
      console.warn('form tasks:', failure)
    } finally {
      this.running = false
      this.finishIfIdle()
      this.wake()
    }
  }
  private finishIfIdle(): void {
    if (this.isBusy || this.closed) return
    this.setLoadingOverlay(false)
    this.idleCallbacks.splice(0).forEach((done) => done())
  }
  setLoadingOverlay(isUp: boolean): void {
    if (isUp) showLoading('努力加载中~', false)
    else if (this.hasLoadingOverlay) hideLoading()
    this.hasLoadingOverlay = isUp
  }
}
