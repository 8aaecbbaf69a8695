import { markRaw, reactive } from 'vue'
import { pageOf, type PageResult, type PageRequest } from '@/components/kolt-paging/paged-list'
import { quiet } from '@/http/endpoints'
import type { PagedReply, QuoteRow, QuoteSource } from '@/http/groups/form'
import type { Api } from '@/http/registry'
import type { SortRequest } from '@/static/mixins/table'
import { toSourceRow, type SourceRow } from './entries'

/** The form that records are chosen for. */
export interface QuoteTarget {
  bizId: string
  /** Its values: they may decide which records are offered. */
  formDataJson: string
  /** The place of the row that is filled. */
  chooseDataNos?: number
  /** Records tell how far they are from here. */
  lat?: string | number
  lng?: string | number
}

/** What narrows the records of a source, as the server reads it. */
export interface QuoteSearch {
  secondFilter: string
  thirdFilter: string
}

/** The records of one quote source, and which of them are chosen. What is chosen stays chosen, whatever is searched for next. */
export interface QuoteData {
  source?: QuoteSource
  search: QuoteSearch
  sortFiled: SortRequest | null
  choosed: Map<string, SourceRow>
  readonly isMultipleChoice: boolean
  load(page: PageRequest): Promise<PageResult<SourceRow> & { total: number }>
  /** Takes the ticks of the rows on display; those of others stay. */
  choose(shown: SourceRow[]): void
}

export function quoteData(calls: Api['form']['quote'], logicId: string, target: () => QuoteTarget): QuoteData {
  const askSource = async (bizId: string) => {
    const source = await calls.commongQuoteGET<QuoteSource>({ acture: 'quoteSrcColumnInfo' }, [bizId, logicId], quiet)
    const { selectMode, secondFilter, sortElement } = source
    return markRaw({ ...source, selectMode: Number(selectMode), secondFilter: secondFilter ?? [], sortElement: sortElement ?? [] })
  }

  const data: QuoteData = reactive({
    source: undefined,
    search: { secondFilter: '', thirdFilter: '' },
    sortFiled: null,
    choosed: new Map(),
    get isMultipleChoice() {
      return data.source?.selectMode === 2
    },
    async load({ num, size }) {
      const { bizId, formDataJson, chooseDataNos, lat, lng } = target()
      const sortFiled = data.sortFiled ? JSON.stringify([data.sortFiled]) : ''
      const query = {
        acture: 'manualQuote',
        ...data.search,
        pageSize: size,
        pageNum: num,
        sortFiled,
        formDataJson,
        chooseDataNos,
        lat,
        lng,
      }
      const [source, answer] = await Promise.all([
        data.source ?? askSource(bizId),
        calls.commonQuote<PagedReply<QuoteRow>>(query, [bizId, logicId], quiet),
      ])
      data.source = source
      const { rows, total } = pageOf(answer, 'iTotalDisplayRecords')
      return { rows: rows.map((row) => toSourceRow(markRaw(row), data.choosed)), total }
    },
    choose(shown) {
      if (!data.isMultipleChoice) data.choosed.clear()
      for (const row of shown) {
        if (row.checked) data.choosed.set(row.uniId, row)
        else data.choosed.delete(row.uniId)
      }
    },
  })
  return data
}
