import { defineComponent } from 'vue'
import { logIn } from '@/pages/bcenterbiz/login/index/open'

/** For the tab pages of waste-oil collection: selects the page's tab and offers the login, without which the page closes. */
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
    // Without a login, only the login page can cover this one.
    this.isLoginOffered = !this.vJWT
  },
})
