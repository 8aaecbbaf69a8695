import type { QuoteEntry } from '@/components/quote/entries'
import type { QuoteTarget } from '@/components/quote/quote-data'
import { openWith } from '@/shell/opening'

/** What the form hands to the page on which records for a field are chosen. */
export interface QuotePageParams extends QuoteTarget {
  /** The quotes of the field, each from a form of its own. */
  quoteInfo: { logicId: string; title: string }[]
  /** Fills the form with the chosen records; answers why the server refused. */
  convert(functionId: string, chosen: QuoteEntry[]): Promise<string>
}

/** Lets the user choose records of other forms for a field; `refused` hears why some of them were not taken over. */
export async function chooseQuotes(params: QuotePageParams, refused: (reason: string) => void): Promise<void> {
  await openWith<{ toast: string }>('/pages/enterprise/form-quote/index', { record: params, on: { toast: refused } })
}
