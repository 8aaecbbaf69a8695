import { reactive, type ComponentCustomProperties } from 'vue'
import type { SortOption } from '@/components/OrderBy/order'
import type { PageResult, PageRequest } from '@/components/kolt-paging/paged-list'
import { advancedSearch } from '@/components/records/advanced-search'
import type { ListRow } from '@/components/records/list-row'
import { hideKeyboard } from '@/shell/device'
import { asSearch, condition } from '@/utils/conditions'
import { searchWords } from '@/utils/texts'
import { isFromLink } from './entering'
import type { ListFunction } from './functions'
import type { RecordMenu } from './menu'

interface Work {
  /** Asks for the rows anew. */
  find(): void
  create(first: { extElements: { un: string; sv: string; rv: string; forPda: true }[] }): void
}

/** What narrows and orders the records of a menu: words, filters, conditions, another order. */
export function recordSearch(host: Pick<ComponentCustomProperties, '$page' | 'vMode'>, menu: RecordMenu, { find, create }: Work) {
  const { outerChainMode, preDataId: preStepDataId, preFuncId: preStepFuncId } = host.$page.query
  const comesFirst = isFromLink(host.$page.query) && outerChainMode === 'query'
  let stopWaiting = () => {}

  const search = reactive({
    text: '',
    filter: '',
    order: null as { un: string; asc: boolean }[] | null,
    conditions: advancedSearch(),
    /** The rows are not all that there are. */
    isNarrowed: false,
    /** Whoever comes by a link may have to say which records before seeing any. */
    comesFirst,
    /** The questions that come before the rows are up. */
    isAsking: comesFirst,

    /** At a handheld terminal: what a code does. */
    get scans(): ListFunction | undefined {
      return host.vMode === 'PDA' ? menu.scans : undefined
    },
    /** It is looked up in the field that the codes stand in. */
    get isCode(): boolean {
      return Boolean(search.text.trim() && menu.scannedField && search.scans && search.scans.actionName !== 'New')
    },
    get query(): object {
      const words = search.text.trim()
      const asked = search.isCode
        ? { searchConditions: asSearch({ [menu.scannedField]: [condition('等于', words, 'STRING')] }) }
        : { searchConditions: search.conditions.text, context: searchWords(words) }
      const sortFiled = JSON.stringify(search.order)
      return { ...asked, listSearchConditions: search.filter, sortFiled, preStepDataId, preStepFuncId }
    },

    async load(page: PageRequest): Promise<PageResult<ListRow>> {
      if (!comesFirst || search.conditions.text) return menu.find(search.query, page)
      await menu.load()
      return { rows: [] }
    },
    run(): void {
      stopWaiting()
      search.isNarrowed = Boolean(search.text.trim() || search.conditions.text || search.filter)
      find()
    },
    /** Nothing else than a code makes a new record; `false`: it is to be searched for. */
    creates(): boolean {
      const code = search.text.trim()
      if (!code || search.scans?.actionName !== 'New') return false
      stopWaiting()
      create({ extElements: [{ un: menu.scannedField, sv: code, rv: code, forPda: true }] })
      search.text = ''
      return true
    },
    scan(code: string): void {
      search.text = code
      if (!search.creates()) search.run()
    },
    /** Searches while the user types. Whole codes and what would drop the conditions wait for the search key. */
    type(text: string): void {
      search.text = text
      stopWaiting()
      const waits = text && (search.scans || search.conditions.text)
      if (!waits) stopWaiting = host.$page.after(text ? 250 : 0, search.run)
    },
    searchByKey(): void {
      hideKeyboard()
      if (search.creates()) return
      search.conditions.drop()
      search.run()
    },
    filterBy(conditions: string): void {
      search.filter = conditions
      search.run()
    },
    sortBy({ un, asc = true }: SortOption): void {
      search.order = un ? [{ un, asc }] : null
      search.run()
    },
    setConditions(): void {
      void search.conditions.ask(menu.definition?.searchDef ?? [], () => {
        search.text = ''
        search.run()
      })
    },
    dropConditions(): void {
      search.conditions.drop()
      search.run()
    },
    /** Another tab has other fields; its filters are asked for by the same names. */
    restart(): void {
      stopWaiting()
      Object.assign(search, { text: '', order: null, conditions: advancedSearch(), isNarrowed: Boolean(search.filter) })
      search.isAsking = search.comesFirst
    },
  })
  return search
}

export type RecordSearch = ReturnType<typeof recordSearch>
