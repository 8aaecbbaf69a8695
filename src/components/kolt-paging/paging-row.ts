import { defineComponent, getCurrentInstance, h, onBeforeUnmount, onMounted, shallowRef, toRaw, type PropType, type Slot } from 'vue'
import type { RowVisibility } from './row-visibility'

/** How high a row was when it was last drawn; a row that comes back keeps its place before it is drawn again. */
const heights = new WeakMap<object, number>()

/** One row by itself, so that what changes in it draws nothing else. */
export const PagingRow = defineComponent({
  name: 'kolt-paging-row',
  props: {
    row: { type: Object, required: true },
    index: { type: Number, required: true },
    content: Function as PropType<Slot>,
    /** Draws the row only near what is in view. */
    rowVisibility: Object as PropType<RowVisibility>,
  },
  setup(props) {
    const { rowVisibility } = props
    /** The height that an empty row keeps. */
    const placeholderHeight = shallowRef(rowVisibility && heights.get(toRaw(props.row)))
    if (rowVisibility) {
      const { proxy } = getCurrentInstance()!
      const follow = (isNear: boolean, height: number) => {
        if (placeholderHeight.value === undefined) heights.set(toRaw(props.row), height)
        placeholderHeight.value = isNear ? undefined : height
      }
      onMounted(() => rowVisibility.watch(proxy!.$el, follow))
      onBeforeUnmount(() => rowVisibility.forget(proxy!.$el))
    }
    return () =>
      placeholderHeight.value === undefined
        ? h('li', props.content?.({ row: props.row, index: props.index }))
        : h('li', { style: { height: `${placeholderHeight.value}px` } })
  },
})
