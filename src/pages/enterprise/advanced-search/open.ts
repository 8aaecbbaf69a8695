import type { SearchField } from '@/http/groups/form'
import { definePageApi } from '@/shell/page-api'
import type { Joint } from '@/utils/conditions'

/** One condition as the user composes it. */
export interface AdvancedSearchRow {
  aliasName: string
  uniqueName: string
  condition: string
  /** What the user reads. */
  value: string
  type: string
  operator: Joint
  /** What is stored behind a picked value: an option's key, or ids joined by ",". */
  valueId: string
  conditionOperators: string[]
  enum: Record<string, string>
}

export interface AdvancedSearchParams {
  data: SearchField[]
  defaultList: AdvancedSearchRow[]
  /** Begins with the first fields instead of `defaultList`. */
  showDefaultParam: boolean
}

export interface AdvancedSearchResult {
  data: string
  /** All rows, for the next time. */
  list: AdvancedSearchRow[]
}

export const advancedSearchPage = definePageApi<AdvancedSearchParams, { getAdvancedSearch: AdvancedSearchResult }>(
  '/pages/enterprise/advanced-search/advanced-search',
  'acceptDataFromOpenerPage',
)

/** Lets the user set conditions. */
export const editConditions = (params: AdvancedSearchParams, onConfirm: (result: AdvancedSearchResult) => void) =>
  advancedSearchPage.open(params, { getAdvancedSearch: onConfirm })
