/*
 * Follows a value in a record or report to the records of another form that contain it. One
 * command describes the target form; the other reads the value, compares its text with the `match`
 * field of each target record and returns a page of the matches. Both need `fn.drill`.
 */
import type { PenetrateReply } from '../../../src/http/groups/form'
import { ensureFound, paged } from '../../core'
import type { Commands } from '../command'
import { toDefinition } from '../definition'
import { reader, recordsOf, toTriples } from '../records'
import { grantsOf } from '../rights'
import { containsKeyword } from '../search'
import { findRecord } from './record'

export default {
  'GET tarFormColumnInfo': { functionKinds: ['Penetrate'], run: ({ fn }) => ({ formDefinition: toDefinition(ensureFound(fn.drill).to) }) },

  /** The records that a value refers to; `chooseNo` is the index of its row. */
  'GET penetrate': {
    functionKinds: ['Penetrate'],
    run: (call): PenetrateReply => {
      const { form, fn, fields, membership } = call
      const { at, to, match } = ensureFound(fn.drill)
      // The columns belong to the target form, so the rights are worked out for `to` instead of
      // taken from the call's grants.
      const { displayable } = grantsOf(to, {}, membership)
      const shows = (key: string) => displayable.includes(key)
      // `at` is "field" or "subform.field". Without a dot `child` is undefined and the value comes
      // from the record itself.
      const [own = '', child] = at.split('.')
      const readValue = () => {
        // A report has no record, so the request contains the value.
        if (fields.conditionData) return (JSON.parse(fields.conditionData) as { originalValue: string }[])[0]?.originalValue
        const read = reader(form, findRecord(call, fields.formDataId))
        return child ? read.rows(own)[Number(fields.chooseNo)]?.text(child) : read.text(own)
      }
      const value = readValue()
      // With a `match` such as "rows.code", one row with the same text is enough for the whole
      // record to match.
      const hasValue = (record: (typeof records)[number]) => {
        const target = reader(to, record)
        const [rows = '', rowField] = match.split('.')
        return rowField ? target.rows(rows).some((row) => row.text(rowField) === value) : target.text(match) === value
      }
      const records = recordsOf(call, to)
      // An empty value must match nothing; otherwise it would find target records whose field is
      // empty too.
      const matchingRecords = records
        .filter((record) => value && hasValue(record) && containsKeyword(to, record, fields.context, shows))
        .toReversed()
      return paged(
        matchingRecords.map((record) => ({ id: record.id, formElements: toTriples(to, record, shows) })),
        fields,
      )
    },
  },
} satisfies Commands
