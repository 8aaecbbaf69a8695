/*
 * Lets the user select records for a field and fills the form from them. `run` opens the selection
 * page with a `convert` callback, which passes the selection from a source to `applyChosen`; from
 * there it goes through `quoteByHand` inside `tasks.runAlone`. The callback returns a refusal
 * text, where '' means success. After a refusal, `partialResult` carries what is already in the
 * form into the next attempt. `AutoQuotes` supplies the request, the question about existing rows
 * and the conversion.
 */
import type { AnyElement, FillingQuote, FormQuotes } from '@/components/kolt-form/form-types'
import { rowOf } from '@/components/kolt-form/input-log'
import { holdsFiles } from '@/components/kolt-form/media'
import { hasPlace, parsePlace } from '@/components/kolt-form/places'
import { hasCards, isChosenFrom, sourcesBesideCards } from '@/components/kolt-form/quotes'
import type { Task } from '@/components/kolt-form/tasks'
import type { SubformColumn } from '@/components/kolt-form/types'
import type { QuoteEntry } from '@/components/quote/entries'
import type { QuoteTarget } from '@/components/quote/quote-data'
import { quiet, type ApiCallOptions } from '@/http/endpoints'
import { chooseQuotes, type QuotePageParams } from '@/pages/enterprise/form-quote/open'
import { toast } from '@/shell/notices'
import { interactions } from '@/shell/interactions'
import type { MapPickupValue } from '@/utils/map-service'
import { errorText } from '@/utils/show-error'
import type { RecordForm } from './record-form'

/** Quotes that the user starts, and the records selected for them. */
export class ChosenQuotes implements FormQuotes {
  /** After a refusal, the user confirms all sources again: those in `taken` are already in the form, unless it has changed since. */
  private partialResult?: { currentState: string; below?: string; taken: Map<string, string> }

  constructor(private readonly form: RecordForm) {}

  async run(item: AnyElement): Promise<void> {
    const { form } = this
    const info = item.quoteInfo!
    const cards = form.cards.get(item.un)
    if (cards) return cards.refreshData()
    if (info.styleType !== 1 && form.isLocatingMap()) return toast('地图还在定位，请稍候再试')
    if (info.type === 'Auto') return form.tasks.quoteNow(form.quoteTask(item))
    const target = await this.target(item)
    if (!target) return
    const quoteInfo = info.quoteArr?.map(({ functionId, title }) => ({ logicId: functionId, title })) ?? []
    const { systemid: systemId } = form.view.$page.access
    const isInRow = 'parentWidgetId' in item
    const isSingle = !isInRow && !holdsFiles(item)
    // In a sub-form, several sources can each need a row of their own; a file field or a main-form
    // field takes the selections itself.
    const convert = isInRow && !holdsFiles(item) ? this.rowByRow(item) : this.applyChosen.bind(this, item)
    await chooseQuotes({ ...target, systemId, quoteInfo, isSingle, convert }, toast)
  }
  /** Fills the field's row from the first source that has records, and a new row below it from each further source. */
  private rowByRow(item: SubformColumn): QuotePageParams['convert'] {
    const { form } = this
    const table = form.tables.get(item.parentWidgetId)!
    const own = rowOf(item)!
    // Contains the row and the form data, so that a change to either invalidates the earlier
    // partial result.
    const currentState = () => own + JSON.stringify(form.getFormData(false, 'quote'))
    const before = this.partialResult?.currentState === currentState() ? this.partialResult : undefined
    // The value of the first attempt must be kept: once rows were added, `keyBelow(own)` would
    // find one of them, and further sources would be inserted in the wrong order.
    const below = before ? before.below : table.keyBelow(own)
    const taken = new Map(before?.taken)
    let isPartly = false
    return async (functionId, chosen) => {
      const choice = JSON.stringify(chosen)
      if (taken.get(functionId) === choice) return ''
      // With source A taken, B gets a new row, but a changed selection from A goes into the
      // field's own row again.
      const isFurther = [...taken.keys()].some((source) => source !== functionId)
      const rowNoId = isFurther ? table.addAbove(below) : own
      if (!rowNoId) return '没有增加新行'
      const refusal = await this.applyChosen(Object.assign({ ...item }, { rowNoId }), functionId, chosen)
      if (!refusal) taken.set(functionId, choice)
      else if (isFurther) table.deleteRows([rowNoId])
      // Stays true after the first refusal, so that later sources that succeed are recorded too.
      isPartly ||= Boolean(refusal)
      // Waits for the requests that follow, because they also change the form.
      if (isPartly && (await form.waitUntilIdle())) this.partialResult = { currentState: currentState(), below, taken }
      return refusal
    }
  }
  async target(item: AnyElement): Promise<QuoteTarget | undefined> {
    const { form } = this
    // Checks every 200 ms until no map is being located, because the form data sent below should
    // contain the place.
    while (form.isLocatingMap()) await interactions.track(new Promise<void>((done) => form.view.$page.after(200, done)))
    if (!(await form.waitUntilIdle())) return
    const { parentWidgetId } = item as Partial<SubformColumn>
    const [number] = form.rowNumbers([{ subformId: parentWidgetId, row: rowOf(item) }])
    if (parentWidgetId && !number) return
    const place = item.elementName === 'map_pickup' && hasCards(item, form) ? parsePlace(item.formElements.sv) : undefined
    const { lat, lng }: Partial<MapPickupValue> = hasPlace(place) ? place : {}
    const formDataJson = JSON.stringify(form.getFormData(false, 'quote'))
    // Row 1 gives index 0; without a row number, the index stays undefined.
    return { bizId: form.extParam.bizId, formDataJson, chooseDataNos: number && number - 1, lat, lng }
  }
  async applyChosen(item: AnyElement, functionId: string, chosen: QuoteEntry[], isWanted = () => true): Promise<string> {
    const { form } = this
    // Taken before `runAlone`, so that a form rebuilt during the wait is noticed.
    const isCurrent = this.current()
    const parameters = {
      acture: 'convert',
      bizId: form.extParam.bizId,
      functionId,
      chooseDataJson: JSON.stringify(chosen),
      dataState: form.extParam.from === 'flow' ? 'temp' : 'formal',
    }
    let refusal = ''
    const task = form.quoteTask(item, rowOf(item), functionId)
    await form.tasks.runAlone(async () => {
      try {
        const request = chosen.length ? parameters : { acture: 'clearQuoteData' }
        const isTaken = await this.quoteByHand(item, task, request, () => isWanted() && isCurrent(), quiet)
        if (!isTaken) refusal = '已保留原来的明细'
      } catch (failure) {
        // A failure becomes the refusal text, so that the caller gets a message instead of an
        // exception.
        refusal = errorText(failure)
      }
    })
    return refusal
  }
  async clear(item: AnyElement, sources = item.quoteInfo?.quoteArr): Promise<void> {
    const { form } = this
    const isCurrent = this.current()
    // All tasks are created before the first request; then the sources are cleared one after
    // another, without reporting whether the user kept rows.
    const tasks = sources?.map(({ functionId }) => form.quoteTask(item, rowOf(item), functionId)) ?? []
    for (const task of tasks) {
      await form.tasks.runAlone(async () => void (await this.quoteByHand(item, task, { acture: 'clearQuoteData' }, isCurrent)))
    }
  }
  /** Returns a function that tells whether the form hasn't been rebuilt or restored since. */
  private current(): () => boolean {
    const { inputLog } = this.form
    return () => inputLog === this.form.inputLog
  }
  /** Does nothing if the field's row was deleted; `false`: the user has decided to keep the existing sub-form rows. */
  private async quoteByHand(
    item: AnyElement,
    task: Task,
    parameters: { acture: string },
    isWanted: () => boolean,
    options?: ApiCallOptions,
  ): Promise<boolean> {
    const { form } = this
    const { functionId = '', field: fireUn, subformId, row } = task
    // Returns true although nothing was done: `false` is reserved for the user's decision to keep
    // rows.
    if (!isWanted() || (subformId && !form.rowNumbers([task]).length)) return true
    const requestContext = form.requestContextFor(task)
    const response = await form.autoQuotes.requestQuote([task], parameters, options)
    const isTaken = parameters.acture === 'convert'
    // A selection from cards replaces all files of the field.
    const addsFiles = isTaken && holdsFiles(item) && !hasCards(item, form)
    const quote = { fireUn, functionId, byHand: { row, addsFiles } }
    // Unlike in an automatic quote, a single sub-form to keep discards the whole response.
    // Checking `isWanted` first avoids a question about an outdated response.
    if (isWanted() && (await form.autoQuotes.askTablesToKeep(response, quote, requestContext)).length) return false
    if (!isWanted()) return true
    form.autoQuotes.convertQuoteData(response, quote, requestContext)
    // Clearing source B leaves `takenFrom` alone if it names A; only clearing A resets it. Fields
    // in sub-form rows don't record their source here.
    if (!subformId && (isTaken || item.takenFrom === functionId)) item.takenFrom = isTaken ? functionId : undefined
    return true
  }
  resetQuotes(names: string[], quote?: FillingQuote): void {
    const { form } = this
    for (const item of names.map((un) => form.listMap[un]).filter((it) => it !== undefined)) {
      const cards = form.cards.get(item.un)
      // A field that the quote itself was chosen for keeps its selection; only the distances on
      // its cards are renewed.
      if (isChosenFrom(item, quote)) {
        void cards?.renewDistances()
        continue
      }
      // The old card data goes first; then the other sources are cleared, and the cards reload
      // without waiting for that.
      cards?.clearQuoteData()
      void this.clear(item, sourcesBesideCards(item))
      void cards?.refreshData()
    }
  }
}
