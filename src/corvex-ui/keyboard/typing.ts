import { defineComponent, onBeforeUnmount } from 'vue'
import { toast } from '@/shell/notices'
import { numberIn } from '../components/d-input/number'
import { withKey, type Key } from './keys'

/**
 * The text that a keyboard keeps. A number begins anew whenever its keys open, and counts as selected until a key is used: the first
 * one replaces it. Other texts are typed on, also after the keyboard was closed. A zero begins as nothing.
 */
export const typing = defineComponent({
  props: {
    mode: { type: String, default: 'number' },
    defaultVal: { type: [Number, String], default: '' },
    /** The most characters. */
    limit: { type: Number, default: Infinity },
    /** The most decimals; 0 for any number of them. */
    decimals: { type: Number, default: 0 },
  },
  emits: ['change', 'backspace'],
  data: () => ({ typed: '', isEdited: false, initialValue: undefined as number | string | undefined }),
  computed: {
    isNumber(): boolean {
      return this.mode === 'number' || this.mode === 'amount'
    },
    /** It stands there as it came. */
    isSelected(): boolean {
      return this.isNumber && !this.isEdited
    },
    /** A sign alone is nothing typed. */
    isTyped(): boolean {
      return !this.isSelected && !(this.isNumber && this.typed === '-')
    },
    /** What the typed text stands for. */
    normalizedValue(): string {
      return this.isNumber ? (numberIn(this.typed) ?? '') : this.typed
    },
  },
  watch: {
    /** What comes while somebody types takes nothing back. */
    defaultVal() {
      if (!this.isEdited) this.resetToDefault()
    },
  },
  created() {
    // A scanner types here as well, and whoever hears its code takes that back.
    const note = (notes: (() => void)[]) => {
      const { typed, isEdited } = this
      notes.push(() => Object.assign(this, { typed, isEdited }))
    }
    onBeforeUnmount(this.$page.events.on('noteKeys', note))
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
