import { wishes } from '@/shell/wishes'
import type { Cause } from './giving'

/** Something to ask about a field of the form, or of one row in a sub-form. */
export interface RowTask extends Cause {
  subformId?: string
  /** Key of the row. */
  row?: string
}

/** A field from which the server computes other fields. */
export interface ComputeTask extends RowTask {
  un: string
  rowsDeleted?: true
}

/** Records of another form that the server takes over into this one. */
export interface AutoQuoteTask extends RowTask {
  functionId: string
  /** Key of the field that sets it off. */
  triggerUn: string
  /** Somebody else tells the user when it fails. */
  isQuiet?: boolean
}

export interface QueueWork {
  /** Both reject when the server gave no answer. */
  compute(tasks: ComputeTask[]): Promise<void>
  /** Of one field, in one row or in several. */
  autoQuote(tasks: AutoQuoteTask[], byTap: boolean): Promise<void>
  quoteMissed(task: AutoQuoteTask): void
  /** Hears after every computation which ones have no answer. */
  uncomputed(tasks: ComputeTask[]): void
  /** Something else must end first, such as a map field that is locating. */
  isHeld(): boolean
  busy(busy: boolean): void
}

/** What a form has still to hear from the server. */
export interface OpenTasks {
  quotes: AutoQuoteTask[]
  computations: ComputeTask[]
}

/** Older apps have kept one task for several rows, with the moment of each. */
interface OlderTask {
  rows?: string[]
  since?: number | Record<string, number>
}

const rowByRow = <Task extends RowTask>(tasks: Task[]): Task[] =>
  tasks.flatMap((task) => {
    const { rows, since, ...rest } = task as OlderTask
    if (!rows) return task
    const sinceIn = (row = '') => (typeof since === 'object' ? since[row] : since) ?? 0
    return (rows.length ? rows : [undefined]).map((row) => ({ round: 0, ...rest, row, since: sinceIn(row) }) as unknown as Task)
  })

const tick = 300

/**
 * What a form asks of the server while it is filled in: one request at a time, quotes before computations,
 * all computations of a moment in one. It sleeps while there is nothing to do.
 */
export class FormQueue {
  private computing: ComputeTask[] = []
  private quoting: AutoQuoteTask[] = []
  /** Computations that failed: the values that depend on them are old, maybe in other rows than a later one has worked out. */
  private unanswered: ComputeTask[] = []
  /** What is being asked, and the quotes that the user has tapped. */
  private asked = { quotes: new Set<AutoQuoteTask>(), computations: [] as ComputeTask[] }
  private running = false
  private closed = false
  private timer?: ReturnType<typeof setTimeout>
  private waiting: (() => void)[] = []

  constructor(private work: QueueWork) {}

  get isBusy(): boolean {
    return this.running || this.quoting.length + this.computing.length > 0
  }

  get open(): OpenTasks {
    const { asked } = this
    return {
      quotes: [...asked.quotes, ...this.quoting],
      computations: [...asked.computations, ...this.unanswered, ...this.computing],
    }
  }

  /** Goes on where another queue has ended, or this one was before: whatever else it had to ask counts no more. */
  takeOver({ quotes, computations }: OpenTasks): void {
    this.quoting = rowByRow(quotes)
    this.computing = rowByRow(computations)
    this.unanswered = []
    this.asked = { quotes: new Set(), computations: [] }
    this.work.uncomputed([])
    if (!this.running) this.rest()
    this.wake()
  }

  addComputed(task: ComputeTask): void {
    this.add(this.computing, task, ({ un }) => un === task.un)
  }

  addQuote(task: AutoQuoteTask): void {
    this.add(this.quoting, task, ({ triggerUn }) => triggerUn === task.triggerUn)
  }

  /** What is asked anew counts from now on. */
  private add<Task extends RowTask>(tasks: Task[], task: Task, isSameField: (it: Task) => boolean): void {
    const queued = tasks.find((it) => it.row === task.row && isSameField(it))
    if (queued) tasks[tasks.indexOf(queued)] = { ...queued, ...task, round: Math.min(queued.round, task.round) }
    else tasks.push(task)
    this.wake()
  }

  /** The user wants this quote now. */
  quoteNow(task: AutoQuoteTask): Promise<void> {
    this.asked.quotes.add(task)
    return this.runAlone(() => this.quote([task], true))
  }

  /** Runs a request of the user's own as soon as nothing else is under way; nothing starts beside it. */
  async runAlone(request: () => Promise<void>): Promise<void> {
    while (this.isBusy && !this.closed) await this.pause()
    if (!this.closed) await this.run(request)
  }

  /** Waits until nothing is queued or under way; `false`: the form has been closed. */
  async idle(): Promise<boolean> {
    while (this.isBusy && !this.closed) await this.pause()
    return !this.closed
  }

  /** Before a save: waits for every computation, asks once more for those without an answer, and answers those that have none even then. */
  async settle(): Promise<ComputeTask[]> {
    await this.idle()
    this.retry()
    await this.idle()
    return this.unanswered
  }

  /** Asks once more for the computations without an answer. */
  retry(): void {
    for (const task of this.unanswered.splice(0)) this.addComputed(task)
  }

  /** Looks for work after a while; changes of a moment go together. */
  wake(): void {
    if (this.closed || this.timer || this.running || !this.isBusy) return
    this.timer = setTimeout(() => {
      this.timer = undefined
      void this.next()
    }, tick)
  }

  close(): void {
    this.closed = true
    clearTimeout(this.timer)
    this.computing = []
    this.quoting = []
    if (this.running) this.work.busy(false)
    this.waiting.splice(0).forEach((done) => done())
  }

  private pause(): Promise<void> {
    return wishes.during(new Promise<void>((done) => this.waiting.push(done)))
  }

  private async next(): Promise<void> {
    if (this.running || this.work.isHeld()) return this.wake()
    const [first] = this.quoting
    if (first) {
      const quotes = this.quoting.filter(({ triggerUn }) => triggerUn === first.triggerUn)
      this.quoting = this.quoting.filter(({ triggerUn }) => triggerUn !== first.triggerUn)
      return this.run(() => this.quote(quotes, false))
    }
    if (!this.computing.length) return
    this.retry()
    const tasks = (this.asked.computations = this.computing.splice(0))
    await this.run(async () => {
      try {
        await this.work.compute(tasks)
      } catch (failure) {
        if (this.asked.computations === tasks) this.unanswered.push(...tasks)
        throw failure
      } finally {
        this.asked.computations = []
        if (!this.closed) this.work.uncomputed([...this.unanswered])
      }
    })
  }

  private async quote(tasks: AutoQuoteTask[], byTap: boolean): Promise<void> {
    const { quotes } = this.asked
    for (const task of tasks) quotes.add(task)
    try {
      await this.work.autoQuote(tasks, byTap)
    } catch (failure) {
      if (quotes === this.asked.quotes && !this.closed) for (const task of tasks) this.work.quoteMissed(task)
      throw failure
    } finally {
      for (const task of tasks) quotes.delete(task)
    }
  }

  private async run(request: () => Promise<void>): Promise<void> {
    this.running = true
    this.work.busy(true)
    try {
      await request()
    } catch (failure) {
      // The call has told the user; the form keeps its values and goes on.
      console.warn('form queue:', failure)
    } finally {
      this.running = false
      this.rest()
      this.wake()
    }
  }

  private rest(): void {
    if (this.isBusy || this.closed) return
    this.work.busy(false)
    this.waiting.splice(0).forEach((done) => done())
  }
}
