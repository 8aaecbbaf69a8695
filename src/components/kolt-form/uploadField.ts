import { defineComponent } from 'vue'
import { elementMixin } from '@/static/mixins/elementMixin'

/** A field that sends files by itself: they belong to the record only once they have arrived. */
export const uploadField = defineComponent({
  mixins: [elementMixin],
  created() {
    this.parent.fields.set(this.item.un, this)
  },
  beforeUnmount() {
    if (this.parent.fields.get(this.item.un) === this) this.parent.fields.delete(this.item.un)
  },
  methods: {
    hasUnsent(): boolean {
      return ([this.$refs.uploads].flat() as { hasUnsent?: boolean }[]).some((upload) => upload?.hasUnsent)
    },
  },
})
