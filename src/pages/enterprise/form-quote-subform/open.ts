import type { SourceRow } from '@/components/quote/entries'
import { openWith } from '@/shell/opening'
import type { TableColumn } from '@/static/mixins/table'

export interface LinesParams {
  title: string
  headList: TableColumn[]
  dataList: Pick<SourceRow, 'values'>[]
}

/** Shows the rows of a record that can be taken over. */
export async function showLines(params: LinesParams): Promise<void> {
  await openWith('/pages/enterprise/form-quote-subform/index', { record: params })
}
