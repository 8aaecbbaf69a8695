/*
 * Renders one list item at the offset and height passed in, filled by the `content` slot.
 */
import { defineComponent, h, type PropType, type Slot } from 'vue'

/** A separate component, so that scrolling renders only the new rows. */
export const LongRow = defineComponent({
  name: 'long-row',
  props: {
    row: { type: null as unknown as PropType<unknown>, required: true },
    index: { type: Number, required: true },
    top: { type: Number, required: true },
    height: { type: Number, required: true },
    content: Function as PropType<Slot>,
  },
  // Props are read inside the render function, so that a changed `top` or `row` renders again.
  setup: (props) => () =>
    h('li', { style: { top: `${props.top}px`, height: `${props.height}px` } }, props.content?.({ row: props.row, index: props.index })),
})
