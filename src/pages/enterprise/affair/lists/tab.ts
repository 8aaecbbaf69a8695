import { reactive } from 'vue'
import { pagedList, type PagedList } from '@/components/kolt-paging/paged-list'
import { selectionOf } from '@/components/records/selection'
import { noOverlay } from '@/http/endpoints'
import type { AffairForms } from '@/http/groups/affair'
import { hideKeyboard } from '@/shell/device'
import { once } from '@/utils/once'
import { searchWords } from '@/utils/texts'
import { AffairState } from '../codes'
import { findAffairs, type AffairKind, type Host } from './kinds'
import { splitTags, type AffairRow } from './rows'

const urgency = {
  id: 'level',
  name: '紧急程度',
  list: ['一般', '重要', '紧急'].map((name, i) => ({ id: String(i + 1), name })),
}

/** A list of affairs with its search, filter and selection. */
export function affairTab(host: Host, kind: AffairKind) {
  const { bizId } = host.$page.query
  let cancelSearchTimer = () => {}

  const list: PagedList<AffairRow> = pagedList(
    async (page) => {
      const search = { title: searchWords(tab.text), bizId, ...splitTags(tab.tags) }
      const result = await findAffairs(host, kind, search, page)
      void host.$store.updateAggregationMsg()
      if (kind.state === AffairState.todo || kind.state === AffairState.handled)
        host.$d.setStore('vImUniToAppData', { action: 'refreshTodo' })
      return result
    },
    { size: 15, auto: false },
  )

  const tab = reactive({
    ...kind,
    list,
    selection: selectionOf(list),
    text: '',
    /** Selected in the filter: forms and degrees of urgency. */
    tags: [] as string[],
    /** The rows may be outdated. */
    isStale: false,

    get isFiltered(): boolean {
      return Boolean(tab.text.trim() || tab.tags.length)
    },
    searchWhileTyping(text: string): void {
      tab.text = text
      cancelSearchTimer()
      cancelSearchTimer = host.$page.after(text ? 250 : 0, () => void list.search())
    },
    searchNow(): void {
      cancelSearchTimer()
      hideKeyboard()
      void list.search()
    },
    filterBy(tags: string[]): void {
      tab.tags = tags
      void list.search()
    },
    /** Loads the rows, or updates the ones that are already shown. */
    async show(): Promise<void> {
      if (!list.num) await list.restart()
      else if (tab.isStale) await tab.refresh()
      else if (list.state === 'ready') await list.reloadPages(undefined, true)
    },
    async refresh(): Promise<void> {
      tab.isStale = false
      tab.isStale = !(await list.reloadPages())
    },
    /** Removes handled affairs at once, whatever the result of the next reload. */
    removeHandled(ids: string[]): void {
      if (kind.state === AffairState.todo || kind.state === AffairState.draft) list.remove(ids)
    },
    /** Resets the search, the filter and the selection. */
    leave(): void {
      cancelSearchTimer()
      tab.selection.end()
      if (tab.isFiltered || list.outdated) list.clear()
      Object.assign(tab, { text: '', tags: [] })
    },
    /** The options of the filter: process forms by app, and the urgency. */
    loadFilterGroups: once(async (): Promise<AffairForms[]> => {
      const apps = await host.$d.api.affair.getFormList({ type: kind.forms }, [], noOverlay)
      return [...apps.filter(({ id, list }) => list?.length && (!bizId || id === bizId)), urgency]
    }),
  })
  return tab
}

export type AffairTab = ReturnType<typeof affairTab>
