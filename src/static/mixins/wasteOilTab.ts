import { defineComponent } from 'vue'
import { logIn } from '@/pages/bcenterbiz/login/index/open'

/** A tab page of waste-oil collection is the chosen tab as long as it shows, and has nothing to show without a login. */
export const wasteOilTab = defineComponent({
  data: () => ({ isLoginOffered: false }),
  onShow() {
    if (this.isLoginOffered && !this.vJWT) return this.$page.leave()
    const tab = this.vWTabbar.findIndex(({ pagePath }) => pagePath === `/${this.$page.route}`)
    this.$d.setStore('vWCurrentTabbar', tab)
    this.$page.after(2000, () => {
      if (!this.vJWT && this.$page.isTop) void logIn()
    })
  },
  onHide() {
    // Without a login only the page for it covers this one.
    this.isLoginOffered = !this.vJWT
  },
})
