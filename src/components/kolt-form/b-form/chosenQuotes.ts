import { defineComponent } from 'vue'
import type { AnyElement } from '@/components/kolt-form/host'
import { holdsFiles } from '@/components/kolt-form/media'
import { cardsKey, hasCards, sourcesBesideCards } from '@/components/kolt-form/quotes'
import { fieldKey } from '@/components/kolt-form/rights'
import type { SubformColumn } from '@/components/kolt-form/types'
import type { QuoteEntry } from '@/components/quote/entries'
import type { QuoteTarget } from '@/components/quote/quote-data'
import { quiet, type ApiCallOptions } from '@/http/endpoints'
import { chooseQuotes, type QuotePageParams } from '@/pages/enterprise/form-quote/open'
import { toast } from '@/shell/notices'
import { wishes } from '@/shell/wishes'
import { explain } from '@/utils/telling'
import { rowKeyOf, serverValues } from './serverValues'

/** Quotes that the user runs himself, and what he chooses for them. */
export const chosenQuotes = defineComponent({
  mixins: [serverValues],
  data: () => ({
    /** After a refusal one chooses all again: what each other source has brought stands already, as long as the form is the same. */
    partly: undefined as { standing: string; below?: string; taken: Map<string, string> } | undefined,
  }),
  methods: {
    /** The quote button of a field. */
    async quote(item: AnyElement): Promise<void> {
      const info = item.quoteInfo!
      const cards = this.fields.get(cardsKey(item))
      if (cards) return cards.refreshData?.()
      if (info.styleType !== 1 && this.hasMapInGetLocation()) return this.$page.frame?.toast('地图还在定位，请稍候再试')
      if (info.type === 'Auto') {
        const task = this.quoteTask(item)
        this.missed.drop(task)
        return this.queue.quoteNow(task)
      }
      const target = await this.quoteTarget(item)
      if (!target) return
      const quoteInfo = info.quoteArr?.map(({ functionId, title }) => ({ logicId: functionId, title })) ?? []
      const { systemid: systemId } = this.$page.access
      const isInRow = 'parentWidgetId' in item
      const isSingle = !isInRow && !holdsFiles(item)
      const convert = isInRow && !holdsFiles(item) ? this.rowByRow(item) : this.takeChosen.bind(this, item)
      await chooseQuotes({ ...target, systemId, quoteInfo, isSingle, convert }, toast)
    },
    /** Fills the row of a field from the first source that has something for it, and from each further one a row below all that came before. */
    rowByRow(item: SubformColumn): QuotePageParams['convert'] {
      const table = this.fields.get(item.parentWidgetId)!
      const [own = ''] = rowKeyOf(item)
      const standing = () => own + JSON.stringify(this.getFormData(false, 'quote'))
      const before = this.partly?.standing === standing() ? this.partly : undefined
      const below = before ? before.below : table.rowBelow!(own)
      const taken = new Map(before?.taken)
      let isPartly = false
      return async (functionId, chosen) => {
        const choice = JSON.stringify(chosen)
        if (taken.get(functionId) === choice) return ''
        const isFurther = [...taken.keys()].some((source) => source !== functionId)
        const rowNoId = isFurther ? table.addAbove!(below) : own
        if (!rowNoId) return '没有增加新行'
        const refusal = await this.takeChosen(Object.assign({ ...item }, { rowNoId }), functionId, chosen)
        if (!refusal) taken.set(functionId, choice)
        else if (isFurther) table.deleteRows!([rowNoId])
        isPartly ||= Boolean(refusal)
        // What follows from it changes the form, too.
        if (isPartly && (await this.idle())) this.partly = { standing: standing(), below, taken }
        return refusal
      }
    },
    /** The form as records are chosen for it, once nothing is on its way that may change it; nothing when the row has gone. */
    async quoteTarget(item: AnyElement): Promise<QuoteTarget | undefined> {
      while (this.hasMapInGetLocation()) await new Promise<void>((done) => this.$page.after(200, done)).finally(wishes.question())
      if (!(await this.idle())) return
      const { parentWidgetId } = item as Partial<SubformColumn>
      const [number] = parentWidgetId ? this.rowNumbers(parentWidgetId, rowKeyOf(item)) : []
      if (parentWidgetId && !number) return
      const { lat, lng } = (item.elementName === 'map_pickup' && hasCards(item, this.host) && item.formElements.sv) || {}
      const formDataJson = JSON.stringify(this.getFormData(false, 'quote'))
      return { bizId: this.extParam.bizId, formDataJson, chooseDataNos: number && number - 1, lat, lng }
    },
    /** Takes over what the user has chosen for a field, unless he has chosen something else by then; answers why the server refused. */
    async takeChosen(item: AnyElement, functionId: string, chosen: QuoteEntry[], isWanted = () => true): Promise<string> {
      const parameters = {
        acture: 'convert',
        bizId: this.extParam.bizId,
        functionId,
        chooseDataJson: JSON.stringify(chosen),
        dataState: this.extParam.from === 'flow' ? 'temp' : 'formal',
      }
      let refusal = ''
      const since = this.giving.now
      await this.queue.runAlone(async () => {
        try {
          const request = chosen.length ? parameters : { acture: 'clearQuoteData' }
          const isTaken = await this.quoteByHand(item, functionId, request, since, quiet, isWanted)
          if (!isTaken) refusal = '已保留原来的明细'
        } catch (failure) {
          refusal = explain(failure)
        }
      })
      return refusal
    },
    async clearManualQuote(item: AnyElement, sources = item.quoteInfo?.quoteArr): Promise<void> {
      const since = this.giving.now
      for (const { functionId } of sources ?? []) {
        await this.queue.runAlone(async () => void (await this.quoteByHand(item, functionId, { acture: 'clearQuoteData' }, since)))
      }
    },
    /** A field in a row that has gone by now is left alone; `false`: the user would rather keep the rows that the form has. */
    async quoteByHand(
      item: AnyElement,
      functionId: string,
      parameters: { acture: string },
      since: number,
      options?: ApiCallOptions,
      isWanted = () => true,
    ): Promise<boolean> {
      const subformId = (item as Partial<SubformColumn>).parentWidgetId
      const rows = rowKeyOf(item)
      if (!isWanted() || (subformId && !this.rowNumbers(subformId, rows).length)) return true
      const { reverts } = this
      const question = this.ask(() => since)
      const answer = await this.askQuote(functionId, subformId, rows, parameters, options)
      // A choice from cards is all that the field holds.
      const addsFiles = holdsFiles(item) && !hasCards(item, this.host) && parameters.acture === 'convert'
      const quote = { fireUn: fieldKey(item as SubformColumn), functionId, byHand: { row: rows[0], addsFiles } }
      const isCurrent = () => isWanted() && reverts === this.reverts
      if (isCurrent() && (await this.keptTables(answer, quote, question)).length) return false
      if (isCurrent()) this.convertQuoteData(answer, quote, question)
      return true
    },
    doTriOtherWigQ(names: string[]): void {
      for (const item of names.map((un) => this.listMap[un]).filter((it) => it !== undefined)) {
        const cards = this.fields.get(cardsKey(item))
        cards?.clearQuoteData?.()
        void this.clearManualQuote(item, sourcesBesideCards(item))
        void cards?.refreshData?.()
      }
    },
  },
})
