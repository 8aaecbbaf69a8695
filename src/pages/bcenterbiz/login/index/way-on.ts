import { defineComponent } from 'vue'
import { dEnv } from '@/edition'
import { bus } from '@/shell/events'
import { currentIndexUrl, goServiceCenter } from '@/utils/utils'

interface NextPage {
  /** "back…" or none: the page below. */
  type?: string
  url?: string
  params?: Record<string, unknown>
  /** "out": going back without a login leads there too; "notOut": nobody goes back without one. */
  from?: string
}

const servicePage = 'pages/bcenterbiz/service/detail/index'
const homePage = 'pages/bcenterbiz/index/index/index'

/** Where the login page leads. */
export const wayOn = defineComponent({
  data: () => ({
    fromPage: '',
    afterLoginEmit: '',
    routeAfterLogin: {} as NextPage,
    /** Logged in: nothing holds the page any more. */
    entered: false,
  }),
  onLoad({ fromPage = '', afterLoginEmit = '', routeAfterLogin }) {
    Object.assign(this, { fromPage, afterLoginEmit })
    if (routeAfterLogin) this.routeAfterLogin = { from: fromPage === 'outer_chain' ? 'notOut' : 'out', ...JSON.parse(routeAfterLogin) }
  },
  methods: {
    /** The page below is still as it was left; another person has no business there. */
    goOn(isOther: boolean) {
      if (this.afterLoginEmit) bus.emit(this.afterLoginEmit)
      if (this.fromPage === 'IM') return this.goToChat()
      bus.emit('account-login')
      const { type = 'back', url, params } = this.routeAfterLogin
      const below = this.$pages.stack.slice(0, this.$pages.stack.indexOf(this.$page)).reverse()
      if (below[0]?.route === servicePage) return this.leaveService(below[1]?.route)
      if (url && !type.startsWith('back')) void this.$pages.redirect(url, params)
      else if (isOther) void this.$pages.relaunch(currentIndexUrl())
      else this.$page.leave()
    },
    goToChat() {
      void this.$pages.switchTab(dEnv.KOLT_IM ? '/pages/im/components/ImConversation/index' : '/pages/root/index')
      this.$d.setStore('vImCallApp', !this.vImCallApp)
    },
    async leaveService(before?: string) {
      if (before === homePage) return void this.$pages.switchTab(homePage)
      await goServiceCenter(this)
      this.$page.leave()
    },
    /** `true` when going back without a login is not just that. */
    holdsBack(): boolean {
      const { from, type = 'back', url, params } = this.routeAfterLogin
      if (from === 'out' && url && !type.startsWith('back')) void this.$pages.redirect(url, params)
      else if (from !== 'notOut') return false
      return true
    },
  },
})
