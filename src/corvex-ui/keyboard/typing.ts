import { defineComponent } from 'vue'
import { accepts, type Key } from './keys'

/** The text that a keyboard keeps. It lasts while the keyboard is closed, and begins anew with every other `defaultVal`: with nothing in place of a zero. */
export const typing = defineComponent({
  props: {
    mode: { type: String, default: 'number' },
    defaultVal: { type: [Number, String], default: '' },
  },
  emits: ['change', 'backspace'],
  data: () => ({ typed: '', limit: Infinity }),
  watch: {
    defaultVal(text: number | string) {
      this.typed = Number(text) === 0 ? '' : String(text)
    },
  },
  methods: {
    type(key: Key) {
      if (!accepts(this.typed, key)) return
      if (this.typed.length >= this.limit) {
        this.$d.toast(`最长${this.limit}位数`)
        return
      }
      this.typed += key
      this.$emit('change', key)
    },
    erase() {
      this.typed = this.typed.slice(0, -1)
      this.$emit('backspace')
    },
  },
})
