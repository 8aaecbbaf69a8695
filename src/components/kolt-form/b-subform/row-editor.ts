import { openRow } from '@/pages/enterprise/subform/open'
import type { Access } from '@/shell/page'
import type { RecordForm } from '../b-form/record-form'
import type { FormSnapshot } from '../form-types'
import type { ExtParam, SubformColumn, SubformRow } from '../types'
import { keyOf, valuesOf } from './subform-rows'
import type { OpenRow, SubformTable } from './subform-table'
import type { TableRows } from './table-rows'

export interface SubformEditorParam {
  actionType: 'update' | 'show'
  /** "add" for a new or copied row. */
  actionFrom: 'add' | 'update'
  /** The columns with the row's values. */
  detailChildWidget: SubformColumn[]
  detailExtParam: ExtParam
  title: string
  /** The form that contains the row; it makes all requests. */
  parent: RecordForm
  /** The enterprise and access code for the page's requests. */
  access: Access
}

export function editorParam(
  { item, columns, form }: TableRows,
  row: SubformRow,
  access: Access,
  actionFrom: SubformEditorParam['actionFrom'] = 'update',
  isCopy = false,
): SubformEditorParam {
  const isKept = item.funcInfo.canEdit || actionFrom === 'add'
  return {
    actionType: isKept ? 'update' : 'show',
    actionFrom,
    title: item.title,
    detailExtParam: { ...form.extParam, isCopy, isEdit: isKept ? form.extParam.isEdit : 'Show' },
    detailChildWidget: columns.map((column) => ({
      ...column,
      ...(!isKept && { funcInfo: { ...column.funcInfo, canEdit: false, canShowQuote: false } }),
      formElements: row[column.un]?.formElements ?? { un: column.un, sv: null, rv: null },
      changed: false,
      wasChanged: row[column.un]?.changed,
      rowNoId: keyOf(row),
    })),
    parent: form,
    access,
  }
}

/** Opens a row on its own page. If the user leaves it without saving, the form's previous state is restored. */
export async function editOnPage(table: SubformTable, key: string, param: SubformEditorParam, before?: FormSnapshot): Promise<void> {
  const row: OpenRow = { key, isNew: param.actionFrom === 'add' }
  const quoted = new Map(table.valuesByQuote)
  table.openRow = row
  const close = (): boolean => {
    const isOpen = table.openRow === row
    if (isOpen) table.openRow = undefined
    return isOpen
  }
  const goBack = () => {
    if (!close() || !before) return
    table.form.view.states.restore(before)
    table.valuesByQuote = quoted
  }
  try {
    await openRow(param, {
      ready: (form) => {
        row.form = form
        // Includes what was computed while the page was opening.
        form.applyResponse(valuesOf(table.rows.find(key) ?? {}))
      },
      confirm: (values) => {
        row.form = undefined
        table.takeRow(key, values)
        close()
      },
      back: goBack,
    })
  } catch {
    goBack()
  }
}
