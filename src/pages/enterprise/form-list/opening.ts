import { defineComponent, markRaw } from 'vue'
import { parseJson } from '@/components/kolt-form/formUtils'
import type { FunctionRecord } from '@/components/kolt-form/types'
import { pagedList, type PageAnswer, type PagedList, type PageRequest } from '@/components/kolt-paging/paged-list'
import { advancedSearch } from '@/components/records/advanced-search'
import { columnsOf, type ListColumn } from '@/components/records/list-columns'
import { toListRow, type ListRow } from '@/components/records/list-row'
import type { ListDefinition, ListReply, MenuTab, PageRecord, TileConfig } from '@/http/groups/form'
import type { Query } from '@/shell/pages'
import type { PenetrateFunction } from '@/static/mixins/penetrateMixin'
import { asSearch, condition } from '@/utils/conditions'
import { sortFunctions, toListFunction, type HeldFunctions } from './functions'

interface Look {
  definition: ListDefinition
  columns: ListColumn[]
  penetrates: Record<string, PenetrateFunction>
}

/** What has been asked for the list or its tab, each once. */
interface Asked {
  menu?: Promise<FunctionRecord[]>
  page?: Promise<void>
  functions?: Promise<HeldFunctions>
  look?: Promise<Look>
}

/** What has failed is asked again by the next try. */
function once<K extends keyof Asked>(asked: Asked, name: K, ask: () => Asked[K]): NonNullable<Asked[K]> {
  const known = asked[name]
  if (known) return known
  const answer = (asked[name] = ask())!
  answer.catch(() => delete asked[name])
  return answer
}

const quiet = { noNeedShowLoading: true }
const penetrateHandler = 'BizFunction-form-BizFormDataPenetrateFunctionHandlerImpl'
const isList = ({ handlerName }: FunctionRecord) => handlerName === 'BizFunction-form-BizFormDataListFunctionHandlerImpl'

/** The records of a menu: what the user may do with them, how they look, and their rows. */
export const openList = defineComponent({
  data: () => ({
    option: {} as Query,
    /** The unit and the access code that every call of the page carries. */
    systemId: '',
    authCode: '',
    noPermission: false,
    formTitle: '',
    tabsList: [] as MenuTab[],
    current: 0,
    heldOnMenu: [] as FunctionRecord[],
    myFunctions: {} as HeldFunctions['myFunctions'],
    buttons: [] as HeldFunctions['buttons'],
    formInfo: undefined as ListDefinition | undefined,
    penetrateElementsMap: {} as Look['penetrates'],
    pda: {} as Pick<PageRecord, 'pdaQueryFunction' | 'pdaQueryUniqueName'>,
    /** What narrows and orders the rows. */
    searchText: '',
    conditions: advancedSearch(),
    filterText: '',
    sortFiled: null as { un: string; asc: boolean }[] | null,
    asked: {} as Asked,
    list: undefined as unknown as PagedList<ListRow>,
  }),
  computed: {
    tab(): MenuTab | undefined {
      return this.tabsList[this.current]
    },
    isTile(): boolean {
      return this.tab?.showMode === 'TILE'
    },
    /** Whoever comes by a link may have to say which records before seeing any. */
    searchesFirst(): boolean {
      return this.option.fromPage === 'outer_chain' && this.option.outerChainMode === 'query'
    },
    tileConfig(): TileConfig | undefined {
      return this.isTile ? (this.tab?.tileConfig ?? {}) : undefined
    },
  },
  created() {
    this.list = pagedList((page) => this.loadRows(page), { auto: false })
  },
  methods: {
    async loadRows({ num, size }: PageRequest): Promise<PageAnswer<ListRow>> {
      const { asked } = this
      const held = await once(asked, 'menu', this.loadMenu)
      const page = once(asked, 'page', this.loadPage)
      const { myFunctions } = await once(asked, 'functions', () => this.loadFunctions(held))
      if (!myFunctions.List) return { rows: [] }
      if (this.searchesFirst && !this.conditions.text) {
        await Promise.all([once(asked, 'look', () => this.loadLook(myFunctions)), page])
        return { rows: [] }
      }
      const { bizId } = this.option
      const { tileConfig } = this
      const [reply, { columns, penetrates }] = await Promise.all([
        this.$d.api.form.getFormData<ListReply>(this.rowQuery(num, size), [bizId!, myFunctions.List.id], quiet),
        once(asked, 'look', () => this.loadLook(myFunctions)),
        page,
      ])
      const look = { columns, penetrates, tile: tileConfig }
      const rows = reply.aaData.map((record) => markRaw(toListRow(record, look, reply.authCodeMap?.[record.id])))
      return { rows, total: reply.iTotalRecords }
    },
    /** A code scanned at a handheld terminal is looked up in one field. */
    keyword(): { context?: string; searchConditions: string } {
      const context = this.searchText.trim()
      const { pdaQueryFunction, pdaQueryUniqueName = '' } = this.pda
      const looksUp = this.vMode === 'PDA' && context && pdaQueryFunction && toListFunction(pdaQueryFunction)?.actionName !== 'New'
      if (!looksUp) return { context, searchConditions: this.conditions.text }
      return { searchConditions: asSearch({ [pdaQueryUniqueName]: [condition('等于', context, 'STRING')] }) }
    },
    rowQuery(pageNum: number, pageSize: number): Record<string, unknown> {
      return {
        acture: 'getFormDataList',
        pageSize,
        pageNum,
        ...this.keyword(),
        listSearchConditions: this.filterText,
        sortFiled: JSON.stringify(this.sortFiled),
        preStepDataId: this.option.preDataId,
        preStepFuncId: this.option.preFuncId,
        menuTabId: this.tab?.id,
      }
    },

    /** The functions held on the menu, and its tabs. */
    async loadMenu(): Promise<FunctionRecord[]> {
      const { bizId = '', pageId = '', menuId, functionId } = this.option
      const askTabs = (id: string, more = {}) =>
        this.$d.api.form.commonActure<{ list: MenuTab[] }>(
          { acture: 'getMenuTabs', bizId, functionId: id, pageId, typeRange: 'show' },
          [bizId, id],
          { ...quiet, ...more },
        )
      // The menu mostly names its list, so the tabs need not wait for the functions.
      const early = functionId
        ? askTabs(functionId, { no500Tips: true, noUIFeedback: true, notLogin: true }).catch(() => undefined)
        : undefined
      const held = await this.$d.api.form.getFormFunctionsOwnedByUser<FunctionRecord[]>({ menuId }, [bizId, pageId], quiet)
      this.heldOnMenu = held
      const own = held.find(isList)
      if (!own) return held
      const { list } = (own.id === functionId && (await early)) || (await askTabs(own.id))
      this.tabsList = list.filter(({ isShow, type }) => isShow === 1 && type !== 'defaulte').slice(0, 10)
      return held
    },

    async loadPage(): Promise<void> {
      const { asked } = this
      const { bizId, pageId } = this.option
      const page = await this.$d.api.form.getPageData<PageRecord>({ tabId: this.tab?.id }, [bizId, pageId], quiet)
      if (asked !== this.asked) return
      this.pda = page
      if (page.bizFunctionVos?.length) this.formTitle = page.bizFunctionVos[0]!.groupName.split(':')[2] ?? ''
      else this.noPermission = true
    },

    /** What the user may do in the current tab. */
    async loadFunctions(onMenu: FunctionRecord[]): Promise<HeldFunctions> {
      const { asked } = this
      const { bizId, pageId, menuId } = this.option
      const tabId = this.tab?.id
      const held = tabId
        ? await this.$d.api.form.getFormFunctionsOwnedByUser<FunctionRecord[]>({ menuId, tabId }, [bizId, pageId], quiet)
        : onMenu
      const functions = sortFunctions(held)
      if (asked !== this.asked) return functions
      this.myFunctions = functions.myFunctions
      this.buttons = functions.buttons
      if (!functions.myFunctions.List) this.noPermission = true
      return functions
    },

    /** The fields of the rows, and the ways that lead from them to other records. */
    async loadLook({ List }: HeldFunctions['myFunctions']): Promise<Look> {
      const { bizId = '' } = this.option
      const { asked } = this
      const [definition, ways] = await Promise.all([
        this.$d.api.form.getFormDef<ListDefinition>({ acture: 'getListDef', menuTabId: this.tab?.id }, [bizId, List!.id], quiet),
        this.$d.api.form.getPenetrateList<PenetrateFunction[]>({}, [bizId, List!.resourceId!, penetrateHandler], quiet),
      ])
      const penetrates = Object.fromEntries(ways.map((way) => [parseJson<{ bindElement?: string }>(way.config, {}).bindElement, way]))
      const look = { definition: markRaw(definition), columns: columnsOf(definition), penetrates }
      if (asked === this.asked) {
        this.formInfo = look.definition
        this.penetrateElementsMap = penetrates
      }
      return look
    },

    changeTab(index: number) {
      this.current = index
      Object.assign(this, { searchText: '', conditions: advancedSearch(), sortFiled: null })
      this.asked = { menu: this.asked.menu }
      void this.list.restart()
    },
  },
})
