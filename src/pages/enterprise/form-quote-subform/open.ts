import type { SourceRow } from '@/components/quote/entries'
import { pages } from '@/shell/pages'
import type { TableColumn } from '@/static/mixins/table'

export interface LinesParams {
  title: string
  headList: TableColumn[]
  dataList: Pick<SourceRow, 'values'>[]
}

/** Shows the rows of a record that can be taken over. */
export async function showLines(params: LinesParams): Promise<void> {
  const page = await pages.open('/pages/enterprise/form-quote-subform/index')
  page.emit('transParam', params)
}
