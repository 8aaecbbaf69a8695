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

/** A menu with records: its tabs and, for the current one, what the user may do there and how a record looks. */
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
    /** At its first opening what stands above the records comes together with them, so that nothing moves. */
    showsHeader: Boolean(savedHeader),
    current: 0,
    /** The next step with the record for which the list was opened: a tap runs it, and nothing else is offered. */
    nextStep: undefined as ListFunction | undefined,
    functions: {} as AllowedFunctions['myFunctions'],
    buttons: [] as AllowedFunctions['buttons'],
    definition: undefined as ListDefinition | undefined,
    /** The definition is that of the current tab. */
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
    /** Shows a record where no button was tapped. */
    get showFunction(): ListFunction | undefined {
      return menu.buttons.find(({ actionObj }) => actionObj.actionName === 'Show')?.actionObj
    },

    /** Asks for all but the records. */
    async load(): Promise<void> {
      const { loadPageData, loadFunctions, loadLayout } = tabRequests
      if ((await loadFunctions()).myFunctions.List) await Promise.all([loadLayout(), loadPageData()])
    },
    /** The records that `search` finds; they are asked for together with what is missing to draw them. */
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
    /** The fields of the last tab stay until those of the next one are known, so that nothing jumps. */
    selectTab(tab: number): void {
      Object.assign(menu, { current: tab, functions: {}, buttons: [], scanFunction: undefined, isDefinitionCurrent: false })
      tabRequests = createTabRequests()
    },
    /** What the server has told may not hold any more. */
    invalidate(): void {
      tabRequests = createTabRequests()
    },
  })

  /** The functions that the user holds on the menu; they tell its tabs. */
  const loadMenuFunctions = once(async () => {
    const loadTabs = (id: string, options = noOverlay) => {
      const parameters = { acture: 'getMenuTabs', bizId, functionId: id, pageId, typeRange: 'show' }
      return form.commonActure<{ list?: MenuTab[] } | undefined>(parameters, [bizId, id], options)
    }
    // The menu mostly names its list, so the tabs need not wait for the functions.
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

  /** All that is asked for a tab; an answer that comes after the user has left it changes nothing. */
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
      // A tab may have buttons of its own, and the list of the menu.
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
      // Without fields to search by it may have no list of them.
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
