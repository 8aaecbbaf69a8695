import type { QuoteEntry } from '@/components/quote/entries'
import type { QuoteTarget } from '@/components/quote/quote-data'
import { definePageApi } from '@/shell/page-api'

/** What the form passes to the page on which the user selects records for a field. */
export interface QuotePageParams extends QuoteTarget {
  /** The enterprise to which the form belongs. */
  systemId?: string
  /** The quotes of the field, each from another form. */
  quoteInfo: { logicId: string; title: string }[]
  /** The field accepts records from only one of them. */
  isSingle?: boolean
  /** Fills the form with the selected records; returns the reason if the server refuses. */
  convert(functionId: string, chosen: QuoteEntry[]): Promise<string>
}

export const quotePage = definePageApi<QuotePageParams, { toast: string }>('/pages/enterprise/form-quote/index')

/** Lets the user select records of other forms for a field; `onRefuse` gets the reasons for those that weren't used. */
export const chooseQuotes = (params: QuotePageParams, onRefuse: (reason: string) => void) => quotePage.open(params, { toast: onRefuse })
