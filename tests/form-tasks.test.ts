// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { noteFilled } from '../src/components/kolt-form/filled-fields'
import { InputLog, positionKey } from '../src/components/kolt-form/input-log'
import { FormTasks, type TaskOwner, type Task } from '../src/components/kolt-form/tasks'
import { notices, showLoading } from '../src/shell/notices'
import { interactions } from '../src/shell/interactions'
import { openForm } from './record-form'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const createTask = (kind: Task['kind'], field: string, row?: string): Task => {
  // `wish` is the interaction that is current when the task is created. A test that depends on it
  // has to call `interactions.begin` before it creates the search.
  const more = kind === 'search' ? { text: '恒泰', wish: interactions.current } : {}
  return { kind, field, row, subformId: row && 's', functionId: 'q', state: 'waits', since: 0, round: 0, ...more }
}
/**
 * `map` returns an array without a fixed length, so the three functions may be undefined for the
 * type checker; hence the `!` at each use.
 */
const [sumTask, quoteTask, searchTask] = (['sum', 'quote', 'search'] as const).map(
  (kind) => (field: string, row?: string) => createTask(kind, field, row),
)

/** Logs requests as "quote s.coder1,s.coder3". `owner` supplies responses; by default nothing is left to do. */
function openTasks(owner: Partial<Pick<TaskOwner, 'request' | 'isLocatingMap'>> = {}) {
  vi.spyOn(console, 'warn').mockReturnValue()
  const log: string[] = []
  const inputLog = new InputLog()
  const applyText = vi.fn()
  const tasks = new FormTasks({
    inputLog,
    titleOf: (key) => key,
    isLocatingMap: () => false,
    applySearchText: applyText,
    ...owner,
    // Stands after `...owner` on purpose: it replaces `owner.request` in the object, logs the
    // request and then calls the replaced function itself. In the other order, a test with its own
    // `request` would have an empty log.
    async request(requestedTasks, byTap) {
      const fields = requestedTasks.map(({ field, row = '' }) => field + row)
      log.push(`${requestedTasks[0]!.kind} ${fields.join()}`)
      return owner.request?.(requestedTasks, byTap) ?? []
    },
  })
  // Moves the fake clock and hands over the log, leaving it empty. Each expectation thus covers
  // just the requests since the previous call.
  const advanceTime = async (ms = 1000) => {
    await vi.advanceTimersByTimeAsync(ms)
    return log.splice(0)
  }
  return { tasks, log, advanceTime, inputLog, applyText }
}
const failOffline = async () => {
  throw new Error('offline')
}

test('a form sends searches at once, then one quote request for each field, and then one request for all calculations', async () => {
  const { tasks, advanceTime } = openTasks()
  tasks.add(sumTask!('price'))
  tasks.add(sumTask!('s.count', 'r1'))
  tasks.add(quoteTask!('s.code', 'r1'))
  tasks.add(quoteTask!('name'))
  tasks.add(quoteTask!('s.code', 'r3'))
  tasks.add(sumTask!('s.count', 'r3'))
  tasks.add(sumTask!('price'))
  tasks.add(searchTask!('customer'))
  expect(await advanceTime(299)).toEqual(['search customer'])
  // Rows of the same field share a quote request, whereas all sums go together. `price` was added
  // first and again last: it is sent once, at its later place.
  expect(await advanceTime(601)).toEqual(['quote s.coder1,s.coder3', 'quote name', 'sum s.countr1,s.countr3,price'])
  expect(await advanceTime(5000)).toEqual([])
})

test('a search replaces a waiting quote of the same field, and waiting calculations of the same field are merged', async () => {
  // While a map is being located, sums and quotes stay in the list, so that the merged tasks can
  // be inspected.
  const { tasks, advanceTime } = openTasks({ isLocatingMap: () => true })
  tasks.add({ ...sumTask!('s', undefined), rowsDeleted: true, round: 0, since: 1 })
  tasks.add({ ...sumTask!('s', undefined), round: 3, since: 4 })
  tasks.add(quoteTask!('s'))
  await advanceTime()
  // The merged sum has the later `since` 4, the lower `round` 0, and `rowsDeleted` from the first
  // task. The quote has the same field but another kind, so it isn't merged with them.
  expect(tasks.openTasks.map(({ kind, since, round, rowsDeleted }) => [kind, since, round, rowsDeleted])).toEqual([
    ['sum', 4, 0, true],
    ['quote', 0, 0, undefined],
  ])
  tasks.add(searchTask!('s'))
  await advanceTime()
  // The search has displaced the quote, but a sum for the same field is independent of it and
  // stays.
  expect(tasks.openTasks.map(({ kind }) => kind)).toEqual(['sum'])
})

test('the response to a calculation can lead to another calculation of the same field', async () => {
  // Declared separately, because `request` needs `tasks` while `openTasks` needs `request`. It is
  // assigned before the first task is added, so no request runs without it.
  let tasks: FormTasks
  const request = async ([task]: Task[]) => {
    // Rounds 0, 1 and 2 each add a successor and round 3 doesn't, which makes four requests. The
    // new task arrives while its predecessor is still running and must neither be merged into it
    // nor vanish when that one ends.
    if (task!.round < 3) tasks.add({ ...sumTask!('price'), round: task!.round + 1 })
    return []
  }
  const setup = openTasks({ request })
  tasks = setup.tasks
  tasks.add(sumTask!('price'))
  expect(await setup.advanceTime(9000)).toHaveLength(4)
})

test('failed calculations are requested again with the next calculation, and all failed requests after a reconnect and before a save', async () => {
  let isOffline = true
  // `isOffline` is read at each request, so that a test can switch the connection back on midway.
  const { tasks, advanceTime } = openTasks({ request: async () => (isOffline ? failOffline() : []) })
  tasks.add(sumTask!('s.count', 'r1'))
  expect(await advanceTime()).toEqual(['sum s.countr1'])
  tasks.add(sumTask!('s.count', 'r2'))
  expect(await advanceTime()).toEqual(['sum s.countr1,s.countr2'])
  tasks.add(quoteTask!('name'))
  tasks.add(searchTask!('customer'))
  await advanceTime()
  // Two sums, the quote and the search: every request so far has failed, and none of the tasks was
  // dropped.
  expect(tasks.unresolved).toHaveLength(4)

  // Awaited only after the clock has moved, because the repeated requests wait for fake timers.
  const unresolvedTasks = tasks.flush()
  // A save repeats searches before `flush`.
  expect(await advanceTime()).toEqual(['quote name', 'sum s.countr1,s.countr2'])
  // The search is reported as unresolved although `flush` didn't send it again, so a caller can't
  // overlook it.
  expect((await unresolvedTasks).map(({ field }) => field)).toEqual(['customer', 'name', 's.count', 's.count'])
  isOffline = false
  tasks.retry()
  expect(await advanceTime()).toEqual(['search customer', 'quote name', 'sum s.countr1,s.countr2'])
  // With nothing left to do, `flush` has to resolve without a timer, as the clock isn't moved
  // here.
  expect([tasks.unresolved, await tasks.flush()]).toEqual([[], []])
})

test('a quote that found nothing, so that fields still have old values, is repeated only by a save', async () => {
  // `left` lists the fields that still have their old values after an answered quote.
  const { tasks, advanceTime } = openTasks({ request: async ([task]) => [{ ...task!, state: 'answered', left: ['contact'] }] })
  tasks.add(quoteTask!('customer'))
  await advanceTime()
  expect(tasks.getOutdatedNote({ un: 'contact' })).toBe('没有随「customer」更新')
  // A reconnect concerns requests without a response. This quote was answered, so asking again
  // right away isn't worthwhile, while a save gives it another chance.
  tasks.retry()
  expect(await advanceTime()).toEqual([])
  const unresolvedTasks = tasks.flush()
  expect(await advanceTime()).toEqual(['quote customer'])
  expect(tasks.confirmationFor(await unresolvedTasks, () => 0)).toMatchObject({
    content: '「contact」没有随「customer」更新，还是原来的内容。',
  })
})

test('after a failed quote, a field is marked as outdated until the user edits it or another quote begins', async () => {
  // Tells which fields the function `q` fills. A failed quote has no response that could name
  // them, so the notes below depend on this. The record is kept outside `tasks` and therefore
  // isn't reset by opening new ones.
  noteFilled('q', 's.name')
  noteFilled('q', 's.unit')
  const { tasks, advanceTime, inputLog } = openTasks({ request: failOffline })
  for (const row of ['r1', 'r2']) tasks.add(quoteTask!('s.code', row))
  // A sum for the same field gives no note for the quoted fields.
  tasks.add(sumTask!('s.code', 'r2'))
  await advanceTime()
  const getNote = (un: string, rowNoId: string) => tasks.getOutdatedNote({ un, rowNoId, parentWidgetId: 's' })
  // Stands for an edit by the user: the value in `name` of row `r1` is now intended, so its note
  // disappears, while `unit` in the same row keeps its note.
  inputLog.note(positionKey('name', 'r1'))
  // Another quote for the same field and row takes the place of the failed one. It hasn't been
  // sent yet, but that is enough to remove the note in row `r2`.
  tasks.add({ ...quoteTask!('s.code', 'r2'), functionId: 'other' })
  expect([getNote('name', 'r1'), getNote('unit', 'r1'), getNote('unit', 'r2')]).toEqual(['', '没有随「s.code」更新', ''])
  const openQuotes = tasks.unresolved.filter(({ kind }) => kind === 'quote')
  // The callback supplies the row number 3. Just `s.unit` is mentioned, since `s.name` was edited
  // and the quote of `r2` has been replaced.
  expect(tasks.confirmationFor([...openQuotes], () => 3).content).toBe('s第 3 行：「s.unit」没有随「s.code」更新，还是原来的内容。')
  inputLog.note(positionKey('unit', 'r1'))
  // Both fields that the quote would have filled in this row have been edited, so nothing outdated
  // is left for it to warn about.
  expect(tasks.isObsolete(openQuotes[0]!)).toBe(true)
})

test.each([
  ['offered for selection if the user waits', false, false, true],
  ['not offered for selection if the user has done something else meanwhile', true, false, false],
  ['not offered for selection if they come from a retry', false, true, false],
])('several search results are %s', async (_, hasGoneOn, isRetried, isOffered) => {
  // For the retry case the first request fails and `retry` below brings the results. In the other
  // two cases the first request is answered already.
  let isOffline = isRetried
  const { tasks, advanceTime, applyText } = openTasks({
    request: async ([task]) => (isOffline ? failOffline() : [{ ...task!, state: 'answered', found: ['恒泰模具', '恒泰贸易'] }]),
  })
  // Has to come before the search is created, which takes the current interaction as its `wish`.
  interactions.begin({})
  tasks.add(searchTask!('customer'))
  if (hasGoneOn) interactions.noteOtherAction()
  await advanceTime()
  isOffline = false
  tasks.retry()
  await advanceTime()
  const answeredSearch = tasks.findAnsweredSearch({ un: 'customer', formElements: { un: 'customer', sv: '恒泰', rv: '恒泰' } })!
  // The results are kept in all three cases. The difference is whether they are offered unasked or
  // wait until the field is looked up.
  expect([answeredSearch.found?.length, tasks.offeredSearch === answeredSearch]).toEqual([2, isOffered])
  // The results belong to the text that was searched. As soon as the field contains anything else,
  // here one character more, they no longer apply.
  expect(tasks.findAnsweredSearch({ un: 'customer', formElements: { un: 'customer', sv: '恒泰模', rv: '恒泰模' } })).toBeUndefined()
  tasks.choose(answeredSearch)
  // Choosing passes on the searched text, and it settles the task: nothing is unresolved or
  // offered afterwards.
  expect([applyText.mock.calls[0]![1], tasks.unresolved.length, tasks.offeredSearch]).toEqual(['恒泰', 0, undefined])
})

test.each<[string, (quote: Task) => Task[] | Promise<Task[]>]>([
  ['has no response', failOffline],
  ['finds nothing', (task) => [{ ...task, state: 'answered', left: ['contact'] }]],
])('a search replaces an older quote of the same field if the quote %s', async (_, respond) => {
  // Holds one resolver for each request in the order of sending: index 0 answers the quote, index
  // 1 the search. This lets the test decide which response arrives first.
  const resolvers: (() => void)[] = []
  const waitForResolver = () => new Promise<void>((resolve) => resolvers.push(resolve))
  const findSimilar = ([task]: Task[]): Task[] => [{ ...task!, state: 'answered', found: ['恒泰模具', '恒泰贸易'] }]
  const { tasks, advanceTime } = openTasks({
    request: (requestedTasks) =>
      waitForResolver().then(() => (requestedTasks[0]!.kind === 'quote' ? respond(requestedTasks[0]!) : findSimilar(requestedTasks))),
  })
  // The quote's response comes before the search's in the first pass and after it in the second.
  // Neither order may bring the quote back or push out the results of the search.
  for (const order of [
    [0, 1],
    [1, 0],
  ]) {
    // In the second pass, the answered search of the first one is still there. A single search is
    // expected again at the end, so the old one has to give way.
    tasks.add(quoteTask!('customer'))
    await advanceTime()
    tasks.add(searchTask!('customer'))
    for (const i of order) {
      resolvers[i]!()
      await advanceTime()
    }
    expect([tasks.unresolved.map(({ kind }) => kind), tasks.offeredSearch]).toEqual([['search'], tasks.unresolved[0]])
    // Without this, indices 0 and 1 would still point to the resolvers of the first pass, and the
    // new requests would never be answered.
    resolvers.length = 0
  }
})

test('waiting for a quote ends when a search has replaced the quote', async () => {
  const { tasks, advanceTime } = openTasks({
    request: async ([task]) => [{ ...task!, state: 'answered', found: ['恒泰模具', '恒泰贸易'] }],
  })
  tasks.add(quoteTask!('customer'))
  const idle = tasks.waitUntilIdle()
  tasks.add(searchTask!('customer'))
  await advanceTime()
  // `idle` wins the race if it has already resolved; otherwise the plain string does. The test
  // then fails at once instead of hanging.
  expect(await Promise.race([idle, 'waits'])).toBe(true)
})

test("the confirmation of a save with outdated fields doesn't mention deleted rows", async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const rows = {
    un: 's',
    elementName: 'subform',
    title: '明细',
    childWidgetMap: { code: { title: '条码' } },
    funcInfo: {},
    formElements: {},
  }
  const form = openForm([rows], { api: { form: { quote: { commonQuote: failOffline } } } })
  // `r1` has no row number, which is how a deleted row looks to the form. `r2` has number 1 and
  // appears as such in the message.
  const getRowNoByRowNoId = (key: string) => (key === 'r2' ? 1 : undefined)
  form.tables.set('s', { getRowNoByRowNoId, sentRows: () => [], getFormData: () => ({}) } as never)
  // No filled fields were noted for the id `unknown`. The message therefore can't name them and
  // speaks of the contents that the field brings along.
  for (const row of ['r1', 'r2']) form.tasks.add({ ...quoteTask!('s.code', row), functionId: 'unknown' })
  // Not awaited, because nobody answers the dialog here. Moving the clock lets the failed quotes
  // be repeated first.
  void form.hasAllResponses()
  await vi.advanceTimersByTimeAsync(1000)
  // `shift` also removes the dialog from the shared list, so that a later test doesn't find it.
  expect(notices.dialogs.shift()?.content).toBe('明细第 1 行：由「条码」带出的内容没有更新，请核对。')
})

test('pending requests are sent again after a restart, and late responses to discarded requests have no effect', async () => {
  let respond = (_: Task[]) => {}
  const { tasks, advanceTime } = openTasks({ request: () => new Promise((done) => (respond = done)) })
  tasks.add(quoteTask!('name'))
  await advanceTime()
  tasks.add(sumTask!('price'))
  // Contains the quote that is under way as well as the waiting sum; a restart at this moment
  // would lose neither.
  const savedTasks = tasks.openTasks
  expect(savedTasks.map(({ field }) => field)).toEqual(['name', 'price'])
  tasks.replaceTasks([])
  // The response belongs to a task that has been discarded. With its `left` it would otherwise
  // return as an unresolved quote.
  respond([{ ...quoteTask!('name'), state: 'answered', left: ['contact'] }])
  await advanceTime()
  expect([tasks.openTasks, tasks.isBusy]).toEqual([[], false])
  const next = openTasks()
  // The round trip through JSON shows that tasks survive storage as plain data, without the
  // `undefined` properties they had before.
  next.tasks.replaceTasks(JSON.parse(JSON.stringify(savedTasks)))
  expect(await next.advanceTime()).toEqual(['quote name', 'sum price'])
})

test('closing a form removes a loading overlay only if this form has shown it', async () => {
  const { tasks, advanceTime } = openTasks({ request: () => new Promise(() => {}) })
  // The request never ends, so the overlay is still up when the form is closed.
  tasks.add(sumTask!('price'))
  await advanceTime()
  expect(notices.loading?.title).toBe('努力加载中~')
  tasks.close()
  expect(notices.loading).toBeUndefined()
  showLoading('识别中...')
  // This form has sent nothing and so has shown no overlay. The visible one belongs to someone
  // else and must stay.
  openTasks().tasks.close()
  expect(notices.loading?.title).toBe('识别中...')
})
