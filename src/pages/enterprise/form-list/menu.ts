import { markRaw, reactive, type ComponentCustomProperties } from 'vue'
import { parseJson } from '@/components/kolt-form/formUtils'
import type { FunctionRecord } from '@/components/kolt-form/types'
import { pageOf, type PageResult, type PageRequest } from '@/components/kolt-paging/paged-list'
import { columnsOf, type ListColumn } from '@/components/records/list-columns'
import { toListRow, type ListRow } from '@/components/records/list-row'
import { background, noOverlay } from '@/http/endpoints'
import { undefinedIfRefused } from '@/http/envelope'
import type { ListDefinition, ListReply, MenuTab, PenetrateFunction } from '@/http/groups/form'
import { trackLatest } from '@/utils/track-latest'
import { once } from '@/utils/once'
import { filtersOf } from '@/components/records/search-options'
import { readListHeader, saveListHeader } from './list-header'
import { toAllowedFunctions, toListFunction, type AllowedFunctions, type ListFunction } from './functions'

interface ListLayout {
  columns: ListColumn[]
  penetrates: Record<string, PenetrateFunction>
}

const listHandler = 'BizFunction-form-BizFormDataListFunctionHandlerImpl'
const penetrateHandler = 'BizFunction-form-BizFormDataPenetrateFunctionHandlerImpl'

/** A menu with records: its tabs, and the functions and columns of the current one. */
export function recordMenu({ $d, $page }: Pick<ComponentCustomProperties, '$d' | '$page'>) {
  const { bizId = '', pageId = '', menuId, functionId, executeFuncId, showName = '' } = $page.query
  const { form } = $d.api
  const savedHeader = readListHeader(menuId)

  const menu = reactive({
    title: showName,
    /** The user may not see the records. */
    isForbidden: false,
    tabs: savedHeader?.tabs ?? [],
    /** The first tab had filters when the list was last open. */
    hadFilters: savedHeader?.hasFilters ?? false,
    /** On the first visit, tabs and filters appear together with the records, so that nothing moves. */
    showsHeader: Boolean(savedHeader),
    current: 0,
    /** The next step for the record with which the list was opened: a tap runs it, and nothing else is offered. */
    nextStep: undefined as ListFunction | undefined,
    functions: {} as AllowedFunctions['myFunctions'],
    buttons: [] as AllowedFunctions['buttons'],
    definition: undefined as ListDefinition | undefined,
    /** `definition` belongs to the current tab. */
    isDefinitionCurrent: false,
    penetrates: {} as ListLayout['penetrates'],
    /** What a scanned code does, and in which field it is looked up. */
    scanFunction: undefined as ListFunction | undefined,
    scannedField: '',

    get tab(): MenuTab | undefined {
      return menu.tabs[menu.current]
    },
    get isTile(): boolean {
      return menu.tab?.showMode === 'TILE'
    },
    /** Shows a record when the user taps no button. */
    get showFunction(): ListFunction | undefined {
      return menu.buttons.find(({ actionObj }) => actionObj.actionName === 'Show')?.actionObj
    },

    /** Loads everything except the records. */
    async load(): Promise<void> {
      const { loadPageData, loadFunctions, loadLayout } = tabRequests
      if ((await loadFunctions()).myFunctions.List) await Promise.all([loadLayout(), loadPageData()])
    },
    /** Loads the records that `search` finds, with what is missing to render them. */
    async find(search: object, { num, size, isBackground }: PageRequest): Promise<PageResult<ListRow>> {
      const { loadPageData, loadFunctions, loadLayout } = tabRequests
      const { List } = (await loadFunctions()).myFunctions
      if (!List) return { rows: [] }
      const { id: menuTabId, tileConfig } = menu.tab ?? {}
      const tile = menu.isTile ? (tileConfig ?? {}) : undefined
      const query = { acture: 'getFormDataList', pageSize: size, pageNum: num, ...search, menuTabId }
      const options = isBackground ? background : noOverlay
      const [answer, layout] = await Promise.all([
        form.getFormData<ListReply>(query, [bizId, List.id], options),
        loadLayout(),
        loadPageData(),
      ])
      const { rows, total } = pageOf(answer)
      return { rows: rows.map((record) => markRaw(toListRow(record, { ...layout, tile }, answer.authCodeMap?.[record.id]))), total }
    },
    /** Keeps the fields of the previous tab until the new ones are loaded, so that nothing jumps. */
    selectTab(tab: number): void {
      Object.assign(menu, { current: tab, functions: {}, buttons: [], scanFunction: undefined, isDefinitionCurrent: false })
      tabRequests = createTabRequests()
    },
    /** The next load requests the data of the tab again. */
    invalidate(): void {
      tabRequests = createTabRequests()
    },
  })

  /** Loads the functions that the user has on the menu, and its tabs. */
  const loadMenuFunctions = once(async () => {
    const loadTabs = (id: string, options = noOverlay) => {
      const parameters = { acture: 'getMenuTabs', bizId, functionId: id, pageId, typeRange: 'show' }
      return form.commonActure<{ list?: MenuTab[] } | undefined>(parameters, [bizId, id], options)
    }
    // The page parameters usually name the list function, so the tabs needn't wait for the functions.
    const earlyTabs = functionId ? loadTabs(functionId, background).catch(() => undefined) : undefined
    const userFunctions = await form.getFormFunctionsOwnedByUser<FunctionRecord[]>({ menuId }, [bizId, pageId], noOverlay)
    menu.nextStep = toListFunction(userFunctions.find(({ id }) => id === executeFuncId))
    const list = userFunctions.find(({ handlerName }) => handlerName === listHandler)
    if (list) {
      const tabs = (list.id === functionId && (await earlyTabs)) || (await loadTabs(list.id))
      menu.tabs = (tabs?.list ?? []).filter(({ isShow, type }) => Number(isShow) === 1 && type !== 'defaulte').slice(0, 10)
    }
    return userFunctions
  })

  /** The requests for a tab, each sent once. Responses after the user has left the tab change nothing. */
  function createTabRequests() {
    const isCurrent = trackLatest(menu)
    const updateIfCurrent = (changes: Partial<typeof menu>) => isCurrent() && Object.assign(menu, changes)

    const loadPageData = once(async () => {
      const { bizFunctionVos, pdaQueryFunction, pdaQueryUniqueName } = await form.getPageData(
        { tabId: menu.tab?.id },
        [bizId, pageId],
        noOverlay,
      )
      if (!bizFunctionVos?.length) return updateIfCurrent({ isForbidden: true })
      const title = bizFunctionVos[0]!.groupName?.split(':')[2] ?? ''
      updateIfCurrent({ title, scanFunction: toListFunction(pdaQueryFunction), scannedField: pdaQueryUniqueName })
    })
    const loadFunctions = once(async () => {
      const menuFunctions = await loadMenuFunctions()
      void loadPageData().catch(() => {})
      const tabId = menu.tab?.id
      const userFunctions = tabId
        ? await form.getFormFunctionsOwnedByUser<FunctionRecord[]>({ menuId, tabId }, [bizId, pageId], noOverlay)
        : menuFunctions
      const { myFunctions, buttons } = toAllowedFunctions(userFunctions)
      // A tab may have its own buttons, but use the menu's list function.
      myFunctions.List ??= toAllowedFunctions(menuFunctions).myFunctions.List
      updateIfCurrent({ functions: myFunctions, buttons, ...(!myFunctions.List && { isForbidden: true }) })
      return { myFunctions }
    })
    const loadLayout = once(async (): Promise<ListLayout> => {
      const { id, resourceId } = (await loadFunctions()).myFunctions.List!
      const [answer, penetrateFunctions = []] = await Promise.all([
        form.getFormDef({ acture: 'getListDef', menuTabId: menu.tab?.id }, [bizId, id], noOverlay),
        resourceId
          ? undefinedIfRefused(form.getPenetrateList({}, [bizId, resourceId, penetrateHandler], { ...noOverlay, no500Tips: true }))
          : [],
      ])
      // The server may omit it if no field is searchable.
      const definition = markRaw({ ...answer, searchDef: answer.searchDef ?? [] })
      const penetrates = Object.fromEntries(
        penetrateFunctions.map((penetrateFunction) => [
          parseJson<{ bindElement?: string }>(penetrateFunction.config, {}).bindElement,
          penetrateFunction,
        ]),
      )
      updateIfCurrent({ definition, penetrates, isDefinitionCurrent: true })
      if (!menu.current) saveListHeader(menuId, { tabs: menu.tabs, hasFilters: filtersOf(definition.searchDef).length > 0 })
      return { columns: columnsOf(definition), penetrates }
    })
    return { loadPageData, loadFunctions, loadLayout }
  }
  let tabRequests = createTabRequests()

  return menu
}

export type RecordMenu = ReturnType<typeof recordMenu>
