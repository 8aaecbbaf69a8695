import type { SubformEditorParam } from '@/components/kolt-form/b-subform/row-editor'
import type { RowForm } from '@/components/kolt-form/b-subform-row/row-form'
import type { FieldValue } from '@/components/kolt-form/types'
import { definePageApi } from '@/shell/page-api'

interface RowNews {
  /** The row stands in its form. */
  ready: RowForm
  confirm: FieldValue[]
  /** Left without saving. */
  back: void
}

export const row = definePageApi<SubformEditorParam, RowNews>('/pages/enterprise/subform/index')

/** Opens one row of a sub-form on a page of its own. */
export const openRow = (record: SubformEditorParam, on: { [News in keyof RowNews]: (news: RowNews[News]) => void }) => row.open(record, on)
