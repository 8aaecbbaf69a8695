import type { QuoteEntry } from '@/components/quote/entries'
import type { QuoteTarget } from '@/components/quote/quote-data'
import { definePageApi } from '@/shell/page-api'

/** What the form hands to the page on which records for a field are chosen. */
export interface QuotePageParams extends QuoteTarget {
  /** The enterprise that the form is asked for. */
  systemId?: string
  /** The quotes of the field, each from a form of its own. */
  quoteInfo: { logicId: string; title: string }[]
  /** The field holds what one of them brings. */
  isSingle?: boolean
  /** Fills the form with the chosen records; answers why the server refused. */
  convert(functionId: string, chosen: QuoteEntry[]): Promise<string>
}

export const quotePage = definePageApi<QuotePageParams, { toast: string }>('/pages/enterprise/form-quote/index')

/** Lets the user choose records of other forms for a field; `refused` hears why some of them were not taken over. */
export const chooseQuotes = (params: QuotePageParams, onRefuse: (reason: string) => void) => quotePage.open(params, { toast: onRefuse })
