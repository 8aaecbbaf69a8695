import { defineComponent, h, type PropType, type Slot } from 'vue'

/** One row by itself, so that what changes in it draws nothing else. */
export const PagingRow = defineComponent({
  name: 'kolt-paging-row',
  props: {
    row: { type: Object, required: true },
    index: { type: Number, required: true },
    content: Function as PropType<Slot>,
  },
  render() {
    return h('li', this.content?.({ row: this.row, index: this.index }))
  },
})
