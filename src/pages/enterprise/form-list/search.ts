import { reactive, type ComponentCustomProperties } from 'vue'
import type { SortOption } from '@/components/OrderBy/order'
import type { PageResult, PageRequest } from '@/components/kolt-paging/paged-list'
import { advancedSearch } from '@/components/records/advanced-search'
import type { ListRow } from '@/components/records/list-row'
import { hideKeyboard } from '@/shell/device'
import { toSearchParameter, condition } from '@/utils/conditions'
import { searchWords } from '@/utils/texts'
import { isFromLink } from './access'
import type { ListFunction } from './functions'
import type { RecordMenu } from './menu'

interface ListActions {
  /** Loads the rows of the changed search. */
  find(): void
  create(firstValues: { extElements: { un: string; sv: string; rv: string; forPda: true }[] }): void
}

/** What filters and sorts the records of a menu: text, filters, conditions and order. */
export function recordSearch(host: Pick<ComponentCustomProperties, '$page' | 'vMode'>, menu: RecordMenu, { find, create }: ListActions) {
  const { outerChainMode, preDataId: preStepDataId, preFuncId: preStepFuncId } = host.$page.query
  const isRequired = isFromLink(host.$page.query) && outerChainMode === 'query'
  let cancelDelayedSearch = () => {}

  const search = reactive({
    text: '',
    /** The text of the last search: `text` may have changed since. */
    searchedText: '',
    filter: '',
    order: null as { un: string; asc: boolean }[] | null,
    conditions: advancedSearch(),
    /** The list doesn't show all records. */
    isFiltered: false,
    /** A link can require a search before any record is shown. */
    isRequired,
    /** The form of the required search is open. */
    isFormOpen: isRequired,

    /** On a handheld terminal: what a scanned code does. */
    get scanFunction(): ListFunction | undefined {
      return host.vMode === 'PDA' ? menu.scanFunction : undefined
    },
    /** The text is a code, and is searched only in the field for codes. */
    get isCodeSearch(): boolean {
      return Boolean(search.searchedText && menu.scannedField && search.scanFunction && search.scanFunction.actionName !== 'New')
    },
    get query(): object {
      const { searchedText } = search
      const conditions = search.isCodeSearch
        ? { searchConditions: toSearchParameter({ [menu.scannedField]: [condition('等于', searchedText, 'STRING')] }) }
        : { searchConditions: search.conditions.text, context: searchWords(searchedText) }
      const sortFiled = JSON.stringify(search.order)
      return { ...conditions, listSearchConditions: search.filter, sortFiled, preStepDataId, preStepFuncId }
    },

    async load(page: PageRequest): Promise<PageResult<ListRow>> {
      if (!isRequired || search.conditions.text) return menu.find(search.query, page)
      await menu.load()
      return { rows: [] }
    },
    run(): void {
      cancelDelayedSearch()
      search.searchedText = search.text.trim()
      search.repeat()
    },
    /** Searches again, without the text that was typed since the last search. */
    repeat(): void {
      search.isFiltered = Boolean(search.searchedText || search.conditions.text || search.filter)
      find()
    },
    /** Creates a record if that is what a scanned code does; `false`: the text is to be searched for. */
    createFromCode(): boolean {
      const code = search.text.trim()
      if (!code || search.scanFunction?.actionName !== 'New') return false
      cancelDelayedSearch()
      create({ extElements: [{ un: menu.scannedField, sv: code, rv: code, forPda: true }] })
      search.text = search.searchedText = ''
      return true
    },
    scan(code: string): void {
      search.text = code
      if (!search.createFromCode()) search.run()
    },
    /** Searches while the user types. Codes, and text that would clear the conditions, wait for the search key. */
    handleInput(text: string): void {
      search.text = text
      cancelDelayedSearch()
      const needsSearchKey = text && (search.scanFunction || search.conditions.text)
      if (!needsSearchKey) cancelDelayedSearch = host.$page.after(text ? 250 : 0, search.run)
    },
    searchByKey(): void {
      hideKeyboard()
      if (search.createFromCode()) return
      search.conditions.drop()
      search.run()
    },
    filterBy(conditions: string): void {
      search.filter = conditions
      search.repeat()
    },
    sortBy({ un, asc = true }: SortOption): void {
      search.order = un ? [{ un, asc }] : null
      search.repeat()
    },
    editConditions(): void {
      void search.conditions.ask(menu.definition?.searchDef ?? [], () => {
        search.text = ''
        search.run()
      })
    },
    clearConditions(): void {
      search.conditions.drop()
      search.run()
    },
    /** Another tab has other fields. The filter stays: its fields have the same names. */
    restart(): void {
      cancelDelayedSearch()
      Object.assign(search, { text: '', searchedText: '', order: null, conditions: advancedSearch(), isFiltered: Boolean(search.filter) })
      search.isFormOpen = search.isRequired
    },
  })
  return search
}

export type RecordSearch = ReturnType<typeof recordSearch>
