/*
 * Turns a form definition into table columns and each reply record into a row, keyed by
 * `uniqueName` and `un` respectively.
 */
import type { FormDefinition } from '@/components/kolt-form/types'
import { fitsCell, valueColumn } from '@/components/records/value-column'
import type { PenetrateReply } from '@/http/groups/form'
import type { TableColumn, TableRow } from '@/static/mixins/table'

export const columnsOf = ({ formElements }: FormDefinition): TableColumn[] =>
  formElements.filter(fitsCell).map((element) => ({ ...valueColumn(element), key: element.uniqueName }))

/**
 * The record's `id` is spread last, so an element named `id` can't replace it.
 */
export const toRow = ({ id, formElements }: NonNullable<PenetrateReply['aaData']>[number]): TableRow => ({
  ...Object.fromEntries((formElements ?? []).map(({ un, rv }) => [un, rv])),
  id,
})
