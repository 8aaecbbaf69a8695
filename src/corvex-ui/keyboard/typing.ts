import { defineComponent, onBeforeUnmount } from 'vue'
import { toast } from '@/shell/notices'
import { parseNumberText } from '../components/d-input/number'
import { withKey, type Key } from './keys'

/**
 * The text of a keyboard. Opening it resets and selects a number: the first key replaces it. Other texts can be continued after closing. A
 * default of 0 becomes an empty text.
 */
export const typing = defineComponent({
  props: {
    mode: { type: String, default: 'number' },
    defaultVal: { type: [Number, String], default: '' },
    /** Maximum number of characters. */
    limit: { type: Number, default: Infinity },
    /** Maximum number of decimals; 0: no limit. */
    decimals: { type: Number, default: 0 },
  },
  emits: ['change', 'backspace'],
  data: () => ({ typed: '', isEdited: false, initialValue: undefined as number | string | undefined }),
  computed: {
    isNumber(): boolean {
      return this.mode === 'number' || this.mode === 'amount'
    },
    /** A number that hasn't been edited yet. */
    isSelected(): boolean {
      return this.isNumber && !this.isEdited
    },
    /** A minus sign alone doesn't count. */
    isTyped(): boolean {
      return !this.isSelected && !(this.isNumber && this.typed === '-')
    },
    /** A typed number in standard form; other texts unchanged. */
    normalizedValue(): string {
      return this.isNumber ? (parseNumberText(this.typed) ?? '') : this.typed
    },
  },
  watch: {
    /** A new default doesn't replace what the user has typed. */
    defaultVal() {
      if (!this.isEdited) this.resetToDefault()
    },
  },
  created() {
    // A scanner may type its code here too. The page that recognises it calls these functions to undo that.
    const addUndo = (undoFunctions: (() => void)[]) => {
      const { typed, isEdited } = this
      undoFunctions.push(() => Object.assign(this, { typed, isEdited }))
    }
    onBeforeUnmount(this.$page.events.on('noteKeys', addUndo))
  },
  methods: {
    resetToDefault() {
      this.initialValue = this.defaultVal
      this.typed = Number(this.defaultVal) === 0 ? '' : String(this.defaultVal)
      this.isEdited = false
    },
    resetOnOpen() {
      if (this.isNumber || this.defaultVal !== this.initialValue) this.resetToDefault()
    },
    type(key: Key) {
      const before = this.isSelected ? '' : this.typed
      const typed = withKey(before, key, this.decimals)
      if (typed === undefined) return
      if (before.length >= this.limit) {
        toast(`最长${this.limit}位数`)
        return
      }
      this.typed = typed
      this.isEdited = true
      this.$emit('change', key)
    },
    erase() {
      this.typed = this.typed.slice(0, -1)
      this.isEdited = true
      this.$emit('backspace')
    },
  },
})
