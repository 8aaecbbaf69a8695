import { defineComponent } from 'vue'

/** For pages that the chat host opens: it is told once when the user leaves, whichever way. The page keeps its parameter `fromPage`. */
export const backIMMixin = defineComponent({
  data: () => ({ needBackIM: true }),
  onUnload() {
    this.backToApp()
  },
  methods: {
    /** For a page that is done before it closes. */
    backToApp() {
      if (!this.needBackIM || (this as { fromPage?: string }).fromPage !== 'IM') return
      this.needBackIM = false
      this.$d.setStore('vImUniToAppData', { action: 'backToApp' })
    },
  },
})
