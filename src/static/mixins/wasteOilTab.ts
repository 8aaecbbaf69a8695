import { defineComponent } from 'vue'
import { logIn } from '@/pages/bcenterbiz/login/index/open'

/** The tab pages of waste-oil collection have nothing to show without a login. */
export const wasteOilTab = defineComponent({
  onShow() {
    this.$page.after(2000, () => {
      if (!this.vJWT && this.$page.isTop) void logIn()
    })
  },
})
