import { defineComponent } from 'vue'

/** Sends a change of the portal once, tells it and goes back; the portal hears by `signal` what to load anew. */
export const portalSaving = defineComponent({
  data: () => ({ saving: false }),
  methods: {
    async save(send: () => Promise<unknown>, done: string, signal: string): Promise<void> {
      if (this.saving) return
      this.saving = true
      try {
        await send()
      } catch (failure) {
        this.saving = false
        throw failure
      }
      const callback = () => {
        this.$d.setStore('vUpdatePortalData', signal)
        this.$page.leave()
      }
      this.$page.frame?.toast({ title: done, type: 'success', duration: 1000, callback })
    },
  },
})
