import { markRaw, reactive } from 'vue'
import { pageOf, type PageResult, type PageRequest } from '@/components/kolt-paging/paged-list'
import { quiet } from '@/http/endpoints'
import type { PagedReply, QuoteRow, QuoteSource } from '@/http/groups/form'
import type { Api } from '@/http/registry'
import type { SortRequest } from '@/static/mixins/table'
import { toSourceRow, type SourceRow } from './entries'

/** The form for which records are selected. */
export interface QuoteTarget {
  bizId: string
  /** The offered records may depend on the form's values. */
  formDataJson: string
  /** Index of the sub-form row that is filled. */
  chooseDataNos?: number
  /** The user's position: records contain their distance from it. */
  lat?: string | number
  lng?: string | number
}

/** Search conditions in the server's format. */
export interface QuoteSearch {
  secondFilter: string
  thirdFilter: string
}

/** The records of one quote source and the user's selection, which later searches don't change. */
export interface QuoteData {
  source?: QuoteSource
  search: QuoteSearch
  sortFiled: SortRequest | null
  selected: Map<string, SourceRow>
  readonly isMultipleChoice: boolean
  load(page: PageRequest): Promise<PageResult<SourceRow> & { total: number }>
  /** Applies the checkmarks of the displayed rows. With multiple selection, others stay selected. */
  choose(shown: SourceRow[]): void
}

export function quoteData(calls: Api['form']['quote'], logicId: string, target: () => QuoteTarget): QuoteData {
  const loadSource = async (bizId: string) => {
    const source = await calls.commongQuoteGET<QuoteSource>({ acture: 'quoteSrcColumnInfo' }, [bizId, logicId], quiet)
    const { selectMode, secondFilter, sortElement } = source
    return markRaw({ ...source, selectMode: Number(selectMode), secondFilter: secondFilter ?? [], sortElement: sortElement ?? [] })
  }

  const data: QuoteData = reactive({
    source: undefined,
    search: { secondFilter: '', thirdFilter: '' },
    sortFiled: null,
    selected: new Map(),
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
      const [source, response] = await Promise.all([
        data.source ?? loadSource(bizId),
        calls.commonQuote<PagedReply<QuoteRow>>(query, [bizId, logicId], quiet),
      ])
      data.source = source
      const { rows, total } = pageOf(response, 'iTotalDisplayRecords')
      return { rows: rows.map((row) => toSourceRow(markRaw(row), data.selected)), total }
    },
    choose(shown) {
      if (!data.isMultipleChoice) data.selected.clear()
      for (const row of shown) {
        if (row.checked) data.selected.set(row.uniId, row)
        else data.selected.delete(row.uniId)
      }
    },
  })
  return data
}
