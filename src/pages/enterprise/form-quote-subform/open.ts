import type { SourceRow } from '@/components/quote/entries'
import type { TableColumn } from '@/static/mixins/table'
import { definePageApi } from '@/shell/page-api'

export interface SubformRowsParams {
  title: string
  headList: TableColumn[]
  dataList: Pick<SourceRow, 'values'>[]
}

export const subformRowsPage = definePageApi<SubformRowsParams>('/pages/enterprise/form-quote-subform/index')

/** Shows the sub-form rows of a record that can be quoted. */
export const showSubformRows = (params: SubformRowsParams) => subformRowsPage.open(params)
