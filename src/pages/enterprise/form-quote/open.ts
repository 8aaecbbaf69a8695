import type { QuoteEntry } from '@/components/quote/entries'
import { pages } from '@/shell/pages'

/** What the form hands to the page on which records for a field are chosen. */
export interface QuotePageParams {
  bizId: string
  /** The quotes of the field, each from a form of its own. */
  quoteInfo: { logicId: string; title: string }[]
  /** The form's values: they may decide which records are offered. */
  formDataJson: string
  /** The place of the row that the field belongs to. */
  chooseDataNos?: number
  /** Fills the form with the chosen records; answers why the server refused. */
  convert(functionId: string, chosen: QuoteEntry[]): Promise<string>
}

/** Lets the user choose records of other forms for a field; `refused` hears why some of them were not taken over. */
export async function chooseQuotes(params: QuotePageParams, refused: (reason: string) => void): Promise<void> {
  const page = await pages.open('/pages/enterprise/form-quote/index')
  page.emit('transParam', params)
  page.on('toast', refused)
}
