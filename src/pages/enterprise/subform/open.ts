import type { SubformEditorParam } from '@/components/kolt-form/b-subform/row-editor'
import type { RowForm } from '@/components/kolt-form/b-subform-row/row-form'
import type { FieldValue } from '@/components/kolt-form/types'
import { definePageApi } from '@/shell/page-api'

interface RowEvents {
  /** The form of the row is ready. */
  ready: RowForm
  confirm: FieldValue[]
  /** Closed without saving. */
  back: void
}

export const subformRowPage = definePageApi<SubformEditorParam, RowEvents>('/pages/enterprise/subform/index')

/** Opens one row of a sub-form on a page of its own. */
export const openRow = (params: SubformEditorParam, on: { [News in keyof RowEvents]: (news: RowEvents[News]) => void }) =>
  subformRowPage.open(params, on)
