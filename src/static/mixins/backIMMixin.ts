import { defineComponent } from 'vue'

/** For pages that the chat host opens: notifies it once when the user leaves. The page must store its parameter `fromPage`. */
export const backIMMixin = defineComponent({
  data: () => ({ needBackIM: true }),
  onUnload() {
    this.backToApp()
  },
  methods: {
    /** Pages that are done before they close call it themselves. */
    backToApp() {
      if (!this.needBackIM || (this as { fromPage?: string }).fromPage !== 'IM') return
      this.needBackIM = false
      this.$d.setStore('vImUniToAppData', { action: 'backToApp' })
    },
  },
})
