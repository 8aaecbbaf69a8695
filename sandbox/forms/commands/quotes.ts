/*
 * Lets a user pick records of a source form and copies their values into the form being edited.
 * The list commands describe and search the source; the others turn a choice, a typed value or a
 * cleared field into `Chosen` entries and pass them to `fill`. `fill` works on the form rebuilt
 * from the submitted data and answers with the changed elements and row positions. Nothing is
 * stored here.
 */
import type { SavedFormRecord } from '../../../src/components/kolt-form/types'
import type { QuoteReply, QuoteRow, QuoteSource } from '../../../src/http/groups/form'
import { ensureFound, onePage } from '../../core'
import type { Commands, FormCall } from '../command'
import { toDefinition, toSearchField } from '../definition'
import type { Field, MapPlace, Value, FormRecord, Row } from '../fields'
import type { Form, Quote } from '../form'
import { compute, defaultRecord, fieldsOf, isSubform, newRow, recordsOf, toRow } from '../records'
import { grantsOf } from '../rights'
import { search, sorted } from '../search'
import { recordOnScreen, parseSubmitted } from '../submitted'

/** A record of the source, or one of its rows. */
interface Chosen {
  record: FormRecord
  /**
   * Absent when the choice has no matching row. Source fields inside a sub-form then give null.
   */
  row?: Row
}

const quoteOf = ({ fn }: FormCall): Quote => ensureFound(fn.quote)
/**
 * The source has its own field rights, so `grants` of the call, which belong to the form being
 * filled, can't be used for it.
 */
const showsIn = (call: FormCall, form: Form) => {
  const { displayable } = grantsOf(form, {}, call.membership)
  return (key: string) => displayable.includes(key)
}
const plain = (value: unknown): Value => ({ sv: value, rv: value })

/** The list rows of a record: one for each sub-form row, or a single one that contains them all. */
function toQuoteRows({ source, selectable }: Quote, record: FormRecord): QuoteRow[] {
  // The record's id is added as a value because a choice is sent back by id.
  const own: QuoteRow = { id: plain(record.id), ...record.values }
  // Keys get the sub-form's key as a prefix, so a row's values can be merged with the record's own
  // without overwriting them. A missing value becomes null, so that each row has the same keys.
  const inside = (field: Field, { id, values }: Row): QuoteRow =>
    Object.fromEntries([
      [`${field.un}.id`, plain(id)],
      ...fieldsOf(field.fields!).map(({ un }) => [`${field.un}.${un}`, values[un] ?? plain(null)]),
    ])
  // Only the first sub-form of the source is expanded.
  const [rows] = fieldsOf(source.fields).filter(isSubform)
  const lines = rows ? record.rows[rows.un]!.map((row) => inside(rows, row)) : []
  // A record whose sub-form is empty still gets one list row; without this it couldn't be chosen.
  if (!rows || !lines.length) return [own]
  // A record with three sub-form rows gives three list rows, each repeating the record's own
  // values. With 'whole' it gives a single one, with the three lines nested under the sub-form's
  // key.
  return selectable === 'whole' ? [{ ...own, [rows.un]: { sv: null, rv: lines } }] : lines.map((line) => ({ ...own, ...line }))
}

/**
 * Treats the area as flat, with 111.2 km to a degree, and narrows longitude by the cosine of the
 * first latitude. That suits short distances: 0.01 degrees of latitude alone gives 1.112 km, which
 * `withDistance` rounds to 1112 metres.
 */
const km = (a: MapPlace, b: MapPlace) => Math.hypot((a.lat - b.lat) * 111.2, (a.lng - b.lng) * 111.2 * Math.cos((a.lat * Math.PI) / 180))

/** Adds the distance from the user, in metres, to all places of the record. */
function withDistance(record: FormRecord, from: MapPlace): FormRecord {
  const entries = Object.entries(record.values).map(([key, value]) => {
    // Places are recognised by their key. An empty place is null and stays unchanged.
    const location = key.includes('map_pickup') && (value.sv as MapPlace | null)
    return [key, location ? { ...value, sv: { ...location, distance: Math.round(km(location, from) * 1000) } } : value]
  })
  // Returns copies down to the location, so the distance for this user doesn't end up in the
  // stored record.
  return { ...record, values: Object.fromEntries(entries) }
}

/** The value for a field: a copy if the source field has the same type, otherwise its displayed text. */
function valueFor(form: Form, { source, fieldMap }: Quote, { record, row }: Chosen, name: string): Value {
  const from = source.field(fieldMap[name]!)
  // A dot in the source name means that the value is in the chosen row, not in the record.
  const value = (fieldMap[name]!.includes('.') ? row : record)?.values[from.un] ?? plain(null)
  return from.elementName === form.field(name).elementName ? value : plain(value.rv)
}

/**
 * Fills the form from records of the source. A quote in a row fills that row and inserts rows after it for further records. One in a main
 * field replaces all rows of the sub-form that it fills.
 */
function fill(call: FormCall, form: FormRecord, chosen: Chosen[], at?: number): QuoteReply {
  // The field map's names are those of the form being filled, and its values those of the source.
  // Names with a dot belong to a sub-form; the first of them determines which one is filled.
  const quote = quoteOf(call)
  const names = Object.keys(quote.fieldMap)
  const [rowsName] = names.find((name) => name.includes('.'))?.split('.') ?? []
  const main = names.filter((name) => !name.includes('.'))
  // Main fields take their values from the first chosen record alone. With nothing chosen they are
  // set to null, which is how clearing works.
  const formElements: SavedFormRecord['formElements'] = main.map((name) => {
    const { un } = call.form.field(name)
    return { un, ...(chosen[0] ? valueFor(call.form, quote, chosen[0], name) : plain(null)) }
  })
  if (!rowsName) return { formDataJson: JSON.stringify({ formElements }) }

  const field = call.form.field(rowsName)
  const before = form.rows[field.un]!
  const isInRow = at !== undefined
  // A position without a row changes nothing, and the reply is empty.
  if (isInRow && !before[at]) return {}
  // New rows start from the first default row, so the default record must have at least one row in
  // this sub-form.
  const start = defaultRecord(call, call.form).rows[field.un]![0]!.values
  const write = (row: Row, from?: Chosen): Row => {
    // Only mapped fields are overwritten; the row's other values stay as they were.
    for (const name of names.filter((it) => it.includes('.'))) {
      row.values[call.form.field(name).un] = from ? valueFor(call.form, quote, from, name) : plain(null)
    }
    return row
  }
  // Each new row needs its own copy of the defaults, because `write` changes the values in place.
  const make = (from: Chosen) => write(newRow(structuredClone(start)), from)
  if (isInRow) write(before[at]!, chosen[0])
  // With `at` 1 and three chosen, the first fills row 1 and the other two are inserted as rows 2
  // and 3; the reply reports [1] as updated and [2, 3] as inserted. In a main field all three
  // become new rows, from 0.
  const added = (isInRow ? chosen.slice(1) : chosen).map(make)
  const first = isInRow ? at + 1 : 0
  form.rows[field.un] = isInRow ? before.toSpliced(first, 0, ...added) : added
  // Must follow the row changes and precede `toRow`, so that the reply contains values computed
  // from the quoted ones.
  compute(call, call.form, form)
  const selectDatas = form.rows[field.un]!.map((row, i) => toRow(row, i, fieldsOf(field.fields!)))
  // Replaced rows are reported as deleted only if they have an id; rows without one are left out.
  const deleteDatas = isInRow ? [] : before.flatMap(({ id }) => (id ? [{ id }] : []))
  return {
    formDataJson: JSON.stringify({
      formElements: [...formElements, { un: field.un, rv: { selectDatas, deleteDatas, insertDatas: [], updateDatas: [] } }],
    }),
    ...(isInRow && { updateSubDatas: { [field.un]: [at] } }),
    ...(added.length && { insertSubDatas: { [field.un]: added.map((_, i) => first + i) } }),
  }
}

/**
 * The text '0' isn't empty, so it gives row 0. Missing or empty text gives undefined, which `fill`
 * takes as a quote in a main field.
 */
const rowAt = (text?: string) => (text ? Number(text) : undefined)
const submittedForm = (call: FormCall) => recordOnScreen(call, parseSubmitted(call.fields.formDataJson))

export default {
  'GET quoteSrcColumnInfo': {
    functionKinds: ['Quote'],
    run: (call): QuoteSource => {
      const { source, selectable } = quoteOf(call)
      const shows = showsIn(call, source)
      const keysOf = (type: string) => fieldsOf(source.fields).flatMap(({ un, elementName }) => (elementName === type ? un : []))
      // The first column is split off so that it can stand between the pictures and the sub-forms,
      // with the remaining columns last.
      const [first = '', ...others] = source.columns.map(source.key)
      return {
        selectMode: selectable === 'several' ? 2 : selectable === 'whole' ? 3 : 1,
        secondFilter: (source.search ?? [])
          .filter((name: string) => shows(source.key(name)))
          .map((name: string) => toSearchField(source.key(name), source.field(name))),
        formDefinition: toDefinition(source),
        sortElement: [...keysOf('picture_upload'), first, ...keysOf('subform'), ...others],
      }
    },
  },

  'POST manualQuote': {
    functionKinds: ['Quote'],
    run: (call) => {
      const { fields } = call
      const quote = quoteOf(call)
      const shows = showsIn(call, quote.source)
      const isFound = search([fields.secondFilter, fields.thirdFilter], shows)
      // Ids pass regardless of field rights, because `convert` needs them to find the choice
      // again.
      const isShown = (key: string) => key === 'id' || key.endsWith('.id') || shows(key)
      const here = fields.lat && fields.lng ? { address: '', lat: Number(fields.lat), lng: Number(fields.lng) } : undefined
      const hits = recordsOf(call, quote.source).filter(isFound)
      // The distance is added to the hits before they are sorted and paged. Without a complete
      // position the records go on unchanged.
      const records = sorted(here ? hits.map((record) => withDistance(record, here)) : hits, fields.sortFiled, shows)
      // Paging and the total count list rows, not records: two records with three sub-form rows
      // each count as six unless they are selected whole.
      const rows = records.flatMap((record) => toQuoteRows(quote, record))
      const page = onePage(rows, fields).map((row) => Object.fromEntries(Object.entries(row).filter(([key]) => isShown(key))))
      return { aaData: page, iTotalRecords: 0, iTotalDisplayRecords: rows.length }
    },
  },

  'POST convert': {
    functionKinds: ['Quote'],
    run: (call) => {
      const entries: Record<string, string>[] = JSON.parse(call.fields.chooseDataJson || '[]')
      const source = recordsOf(call, quoteOf(call).source)
      const chosen = entries.map(({ id, ...rest }) => {
        const record = ensureFound(
          source.find((it) => it.id === id),
          '引用的数据不存在',
        )
        // Besides `id`, an entry contains the id of the chosen row under a key that depends on the
        // sub-form. So the first remaining value is taken, and looked for in all sub-forms of the
        // record.
        const rowId = Object.values(rest)[0]
        const row = Object.values(record.rows)
          .flat()
          .find((it) => it.id === rowId)
        return { record, row }
      })
      return fill(call, submittedForm(call), chosen, rowAt(call.fields.chooseDataNos))
    },
  },

  'POST clearQuoteData': { functionKinds: ['Quote'], run: (call) => fill(call, submittedForm(call), [], rowAt(call.fields.chooseDataNos)) },

  /** Texts of the source that contain the input. */
  'GET fuzzyQuery': {
    functionKinds: ['Quote'],
    run: (call) => {
      const { at, source, fieldMap } = quoteOf(call)
      const { un } = source.field(fieldMap[at]!)
      const typed = (call.fields.content ?? '').trim()
      const texts = new Set(recordsOf(call, source).map(({ values }) => String(values[un]?.rv ?? '')))
      // Text that matches a source value exactly gives just that value. Otherwise up to 20 texts
      // that contain it are offered, and empty input matches none of them.
      return { items: texts.has(typed) ? [typed] : [...texts].filter((text) => typed && text.includes(typed)).slice(0, 20) }
    },
  },

  /** Fills the form from the record that matches the quoting field; an unknown value changes nothing. */
  'POST autoQuote': {
    functionKinds: ['Quote'],
    run: (call): QuoteReply => {
      const { at, source, fieldMap } = quoteOf(call)
      const form = submittedForm(call)
      const own = call.form.field(at)
      const match = source.field(fieldMap[at]!)
      // Compares displayed values and takes the first match. An empty value finds nothing, so an
      // empty field isn't filled from a record that lacks the value.
      const find = (value: unknown) => recordsOf(call, source).find(({ values }) => value && values[match.un]?.rv === value)
      if (!at.includes('.')) {
        const record = find(form.values[own.un]?.rv)
        return record ? fill(call, form, [{ record }]) : {}
      }
      const rows = form.rows[call.form.field(at.split('.')[0]!).un]!
      // Several rows can be quoted at once: '0,2' gives the positions 0 and 2.
      const places = (call.fields.chooseDataNos ?? '').split(',').map(Number)
      const known = places.filter((place) => find(rows[place]?.values[own.un]?.rv))
      // Each call changes the same `form`, so the last answer contains the rows filled by all of
      // them. One record per call means that no rows are inserted and the later positions stay
      // valid.
      const answers = known.map((place) => fill(call, form, [{ record: find(rows[place]!.values[own.un]!.rv)! }], place))
      const [subform] = Object.keys(answers[0]?.updateSubDatas ?? {})
      // The last answer names only its own row as updated, so the list is replaced by all filled
      // positions. If no row was known, the reply is empty.
      return subform ? { ...answers.at(-1), updateSubDatas: { [subform]: known } } : {}
    },
  },
} satisfies Commands
