/*
 * Renders one record as a `tbody` of its own, with as many `tr` lines as its longest nested list.
 * Ordinary cells, the checkbox and the sequence number are drawn on the first line and span the
 * others, while nested columns draw one cell per line. The component keeps no state: it emits
 * `tick` and `open`, and the parent passes the selection back in through `ticked`.
 */
import { defineComponent, h, type PropType, type Slots, type VNode } from 'vue'
import TableCheck from '@/corvex-ui/components/d-table/table-check.vue'
import { textOf, type ShownColumn, type TableRecord } from './columns'

/** One row of the table, as a separate component: selecting it renders no other. Nested rows are below each other. */
export const TableLine = defineComponent({
  name: 'table-line',
  props: {
    row: { type: Object as PropType<TableRecord>, required: true },
    index: { type: Number, required: true },
    columns: { type: Array as PropType<readonly ShownColumn[]>, required: true },
    select: Boolean,
    ticked: Boolean,
    showSeq: Boolean,
    opens: Boolean,
    dashes: Boolean,
    /** Slots as a prop: with slots of its own, every row would render again. */
    contents: { type: Object as PropType<Slots>, required: true },
  },
  emits: ['open', 'tick'],
  methods: {
    // The slot named after the field comes first, then the general `cell` slot, then plain text.
    content(column: ShownColumn): VNode[] | string {
      const { row, contents, dashes } = this
      return (contents[column.field] ?? contents.cell)?.({ row, column }) ?? textOf(row, column, dashes)
    },
    enter({ key, target, currentTarget }: KeyboardEvent) {
      // Enter pressed on a control inside the row bubbles up to here and must not open the row.
      if (key === 'Enter' && target === currentTarget) this.$emit('open')
    },
  },
  render() {
    const { row, index, columns, select, ticked, showSeq, opens, dashes } = this
    const nested = ({ list }: ShownColumn): TableRecord[] => (list && row[list.field]) || []
    // Nested lists of 3 and 2 entries give 3 lines; a row without nested entries still gets one.
    const rowspan = Math.max(1, ...columns.map((column) => nested(column).length))
    const styleOf = ({ align, customStyle }: ShownColumn) => ({ textAlign: align, ...customStyle })
    const cell = (column: ShownColumn, line: number) => {
      const { list, field } = column
      if (!list) return line ? undefined : h('td', { key: field, rowspan, style: styleOf(column) }, this.content(column))
      // Undefined once a shorter list has ended. The empty cell is still drawn, because without it
      // the following cells would move a column to the left.
      const entry = nested(column)[line]
      return h('td', { key: field, class: { inner: line }, style: styleOf(column) }, entry && textOf(entry, list.column, dashes))
    }
    const check = () =>
      h(TableCheck, {
        label: `选择第 ${index + 1} 行`,
        checked: ticked,
        // Otherwise the click would reach the `tbody` and open the row as well.
        onClick: (event: Event) => {
          event.stopPropagation()
          this.$emit('tick')
        },
      })
    const first = () => [select && h('td', { class: 'check', rowspan }, check()), showSeq && h('td', { class: 'seq', rowspan }, index + 1)]
    const last = (line: number) => opens && !line && h('td', { class: 'go', rowspan })
    return h(
      'tbody',
      opens ? { class: 'opens', tabindex: 0, onClick: () => this.$emit('open'), onKeydown: this.enter } : {},
      Array.from({ length: rowspan }, (_, line) =>
        h('tr', [...(line ? [] : first()), ...columns.map((column) => cell(column, line)), last(line)]),
      ),
    )
  },
})
