import type { SearchField } from '@/http/groups/form'
import { definePageApi } from '@/shell/page-api'
import type { Joint } from '@/utils/conditions'

/** One condition as the user edits it. */
export interface AdvancedSearchRow {
  aliasName: string
  uniqueName: string
  condition: string
  /** The displayed text. */
  value: string
  type: string
  operator: Joint
  /** The value to compare, if it was selected: an option's key, or ids joined by ",". */
  valueId: string
  conditionOperators: string[]
  enum: Record<string, string>
}

export interface AdvancedSearchParams {
  data: SearchField[]
  defaultList: AdvancedSearchRow[]
  /** Starts with the first fields instead of `defaultList`. */
  showDefaultParam: boolean
}

export interface AdvancedSearchResult {
  data: string
  /** All rows, to edit them again. */
  list: AdvancedSearchRow[]
}

export const advancedSearchPage = definePageApi<AdvancedSearchParams, { getAdvancedSearch: AdvancedSearchResult }>(
  '/pages/enterprise/advanced-search/advanced-search',
  'acceptDataFromOpenerPage',
)

/** Lets the user edit the conditions of a search. */
export const editConditions = (params: AdvancedSearchParams, onConfirm: (result: AdvancedSearchResult) => void) =>
  advancedSearchPage.open(params, { getAdvancedSearch: onConfirm })
