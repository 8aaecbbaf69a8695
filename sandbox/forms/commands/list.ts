/*
 * Serves the list page of a form: its tabs, its columns and search fields, and a page of its
 * records. Tabs are identified by position through `tabId`, so the definition and the data resolve
 * `menuTabId` to the same tab. A record must pass the tab's condition, the link to a saved record,
 * the keyword and the search conditions before the matches are sorted and cut into a page.
 */
import type { ListDefinition, ListReply, MenuTab } from '../../../src/http/groups/form'
import { onePage, refuse } from '../../core'
import { findFunction, mayRun } from '../catalogue'
import type { Commands, FormCall } from '../command'
import { toDefinition, toSearchField } from '../definition'
import { menuOf, type Form, type Tab } from '../form'
import { lockedBy } from '../locks'
import { rowVersions, reader, recordsOf, toTriples } from '../records'
import type { FormRecord } from '../fields'
import { containsKeyword, search, sorted } from '../search'

/**
 * Numbers start at 1, so the first tab of form `f` is `f-tab1`. The default tab is `f-tab`,
 * without a number, and can't collide with these.
 */
export const tabId = (form: Form, i: number) => `${form.id}-tab${i + 1}`

function toTab(form: Form, { name, tile }: Tab, i: number): MenuTab {
  const tileKeys = (tile ?? []).map((part) => (typeof part === 'string' ? form.key(part) : part.map(form.key)))
  // Positions become keys that start at 1, and a nested array stays together as one entry: ['a',
  // ['b', 'c']] gives entry 1 with the key of a, and entry 2 with the keys of b and c.
  const tileConfig = Object.fromEntries(tileKeys.map((value, index) => [index + 1, { value }]))
  return { id: tabId(form, i), name, type: 'custom', isShow: 1, showMode: tile ? 'TILE' : 'LIST', ...(tile && { tileConfig }) }
}

/** A list that opens as the next step after a save shows only records linked to the saved one. */
function linkedToSaved({ preStepDataId, preStepFuncId }: Record<string, string>, call: FormCall): (record: FormRecord) => boolean {
  // Without a preceding save there is nothing to link to, so the filter lets every record through.
  if (!preStepDataId) return () => true
  const { form, fn } = findFunction(call, preStepFuncId)
  const savedRecord = recordsOf(call, form).find(({ id }) => id === preStepDataId)
  // A link that can't be confirmed gives an empty list, not an unfiltered one. The function must
  // lead to this form, the saved record must still exist, and the user must be allowed to run that
  // function.
  if (!fn.next || fn.next.to !== call.form || !savedRecord || !mayRun(call, form, fn)) return () => false
  const value = reader(form, savedRecord).text(fn.next.at)
  return (record) => reader(call.form, record).text(fn.next!.match) === value
}

export default {
  'GET getMenuTabs': {
    functionKinds: ['List'],
    run: ({ form }) => ({
      list: [
        { id: `${form.id}-tab`, name: form.title, type: 'defaulte', isShow: 1 },
        ...(form.tabs ?? []).map((tab, i) => toTab(form, tab, i)),
      ] satisfies MenuTab[],
    }),
  },

  'GET getListDef': {
    functionKinds: ['List'],
    run: (call): ListDefinition => {
      const { form, grants, fields } = call
      // The default tab and an unknown id both leave `tab` undefined, and the form's own search
      // fields are used.
      const tab = form.tabs?.find((_, i) => tabId(form, i) === fields.menuTabId)
      // Works on field names but checks keys, because `displayable` contains keys. Both the
      // columns and the search fields go through it.
      const filterVisible = (names: string[]) => names.filter((name) => grants.displayable.includes(form.key(name)))
      return {
        formDefinition: toDefinition(form),
        sortRule: filterVisible(form.columns).map(form.key),
        searchDef: filterVisible(tab?.search ?? form.search ?? []).map((name) => toSearchField(form.key(name), form.field(name))),
        recommendMenus: (form.recommends?.() ?? []).map((other) => {
          // A recommendation either has its own `menu` or is a form, whose menu is then derived
          // with `menuOf`.
          const { id, name, icon, pageId = '', functionId = '' } = 'menu' in other ? other.menu : menuOf(other)
          return { menuId: id, bizId: other.biz, pageId, functionIds: [functionId], menuName: name, menuLogo: icon }
        }),
      }
    },
  },

  'GET getFormDataList': {
    functionKinds: ['List'],
    run: (call): ListReply => {
      const { form, fields, grants } = call
      const shows = (key: string) => grants.displayable.includes(key)
      const tab = form.tabs?.find((_, i) => tabId(form, i) === fields.menuTabId)
      // The default tab's id isn't among `form.tabs`, so it has to be accepted separately here. It
      // adds no condition to the records.
      if (fields.menuTabId && !tab && fields.menuTabId !== `${form.id}-tab`) refuse('页签不存在')
      const isLinked = linkedToSaved(fields, call)
      const isFound = search([fields.searchConditions, fields.listSearchConditions], shows)
      const matchingRecords = recordsOf(call, form).filter(
        (record) =>
          (!tab?.condition || tab.condition(reader(form, record))) &&
          isLinked(record) &&
          containsKeyword(form, record, fields.context, shows) &&
          isFound(record),
      )
      // Sorting comes before paging, so the order holds across pages. The total in the reply is
      // counted from all matches, not from this page.
      const page = onePage(sorted(matchingRecords, fields.sortFiled, shows), fields)
      return {
        aaData: page.map((record) => ({
          id: record.id,
          version: record.version,
          lock: Boolean(lockedBy(call, record.id)),
          formElements: toTriples(form, record, shows),
          subFormRowNoVersion: rowVersions(record),
        })),
        iTotalRecords: matchingRecords.length,
        iTotalDisplayRecords: 0,
        // The sandbox checks rights by function, not by these codes.
        authCodeMap: Object.fromEntries(page.map(({ id }) => [id, `code-${id}`])),
      }
    },
  },
} satisfies Commands
