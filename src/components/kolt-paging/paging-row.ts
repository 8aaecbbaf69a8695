import { defineComponent, getCurrentInstance, h, onBeforeUnmount, onMounted, shallowRef, toRaw, type PropType, type Slot } from 'vue'
import type { RowVisibility } from './row-visibility'

/** The last rendered height of each row. A row that reappears has it before it is rendered again. */
const heights = new WeakMap<object, number>()

/** A separate component, so that a change in a row renders no others. */
export const PagingRow = defineComponent({
  name: 'kolt-paging-row',
  props: {
    row: { type: Object, required: true },
    index: { type: Number, required: true },
    content: Function as PropType<Slot>,
    /** Renders the row only near the viewport. */
    rowVisibility: Object as PropType<RowVisibility>,
  },
  setup(props) {
    const { rowVisibility } = props
    /** The height of the row while it isn't rendered. */
    const placeholderHeight = shallowRef(rowVisibility && heights.get(toRaw(props.row)))
    if (rowVisibility) {
      const { proxy } = getCurrentInstance()!
      const follow = (isNear: boolean, height: number) => {
        if (placeholderHeight.value === undefined) heights.set(toRaw(props.row), height)
        placeholderHeight.value = isNear ? undefined : height
      }
      onMounted(() => rowVisibility.watch(proxy!.$el, follow))
      onBeforeUnmount(() => rowVisibility.unwatch(proxy!.$el))
    }
    return () =>
      placeholderHeight.value === undefined
        ? h('li', props.content?.({ row: props.row, index: props.index }))
        : h('li', { style: { height: `${placeholderHeight.value}px` } })
  },
})
