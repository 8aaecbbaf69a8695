/*
 * Lets one sub-form row be edited as a form of its own while the record's form carries its quotes,
 * computations and waiting. The constructor builds the fields from the columns. `begin` then
 * starts the calculations, and for an added row also the automatic quotes and computations.
 */
import { shallowReactive } from 'vue'
import type { RecordForm } from '@/components/kolt-form/b-form/record-form'
import type { SubformEditorParam } from '@/components/kolt-form/b-subform/row-editor'
import { isEmpty } from '@/components/kolt-form/collected-values'
import { FormModel, type FormView } from '@/components/kolt-form/form-model'
import type { AnyElement } from '@/components/kolt-form/form-types'
import type { SubformColumn } from '@/components/kolt-form/types'
import type { Page } from '@/shell/page'
import { RowQuotes } from './row-quotes'

export interface RowView extends FormView, Pick<Page, 'uploads'> {
  form?: RowForm
}

/** The form of an open row. The record's form makes its requests. */
export class RowForm extends FormModel {
  declare readonly view: RowView
  readonly quotes: RowQuotes
  readonly numberElements: AnyElement[]

  constructor(
    view: RowView,
    readonly recordForm: RecordForm,
    columns: SubformColumn[],
    private readonly actionFrom: SubformEditorParam['actionFrom'],
  ) {
    // The spread keeps assignments to a column's own properties out of the passed object; nested
    // objects are still shared by the copy.
    super(
      view,
      columns.map((column) => shallowReactive({ ...column })),
    )
    this.quotes = new RowQuotes(this, recordForm.quotes)
    this.numberElements = [...recordForm.numberElements, ...this.list.filter(({ calculate }) => calculate?.length)]
  }

  /** All fields are rendered: starts what depends on default values. */
  begin(): void {
    const { followUps, recordForm, actionFrom } = this
    // An added copy passes `true, false`: it is calculated like a new row, but without the second
    // flag.
    followUps.calculateFromDefaults(this.isNew() || actionFrom === 'add', actionFrom === 'add' && !this.extParam.isCopy)
    if (actionFrom !== 'add') return
    for (const item of this.list) {
      // A `map_pickup` field is computed here only if its default is 指定位置.
      const isLocating = item.elementName === 'map_pickup' && item.elementConfig.defaultv !== '指定位置'
      if (item.quoteInfo?.type === 'Auto' && !isEmpty(item.formElements.sv)) recordForm.addQuote(item)
      if (item.needComputed && !isLocating) recordForm.pageComputed(item)
    }
    followUps.protectCopiedValues()
  }
  /** The record's form also waits with its requests until the field is located. */
  override setLocating(un: string, loading: boolean): void {
    super.setLocating(un, loading)
    // The prefix, as in "subform1-inputbox1", keeps this apart from a record field with the same
    // `un`. It comes from the first column, so the row needs at least one.
    this.recordForm.setLocating(`${(this.list[0] as SubformColumn).parentWidgetId}-${un}`, loading)
  }
  hasAllResponses(): Promise<boolean> {
    return this.recordForm.waitUntilIdle()
  }
}
