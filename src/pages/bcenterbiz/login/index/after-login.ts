import { defineComponent } from 'vue'
import { dEnv } from '@/edition'
import { bus } from '@/shell/events'
import { interactions } from '@/shell/interactions'
import { linkedPage } from '@/shell/system'
import { goServiceCenter } from '@/utils/utils'
import { currentIndexUrl } from '@/utils/modes'
import type { NextPage } from './open'

const servicePage = 'pages/bcenterbiz/service/detail/index'
const homePage = 'pages/bcenterbiz/index/index/index'

const isChatRoute = (route: string) => /^pages\/(im|root)\//.test(route)

/** Where the user goes after the login. */
export const afterLogin = defineComponent({
  data: () => ({
    fromPage: '',
    afterLoginEmit: '',
    routeAfterLogin: {} as Partial<NextPage>,
    /** Going back is no longer intercepted. */
    isLoggedIn: false,
  }),
  onLoad({ fromPage = '', afterLoginEmit = '', routeAfterLogin }) {
    Object.assign(this, { fromPage, afterLoginEmit })
    if (routeAfterLogin) this.routeAfterLogin = { from: fromPage === 'outer_chain' ? 'notOut' : 'out', ...JSON.parse(routeAfterLogin) }
  },
  methods: {
    /** For the same user the pages below stay open; for another user all of them are closed. */
    continueAfterLogin(isOtherUser: boolean) {
      interactions.allowOtherTaps()
      if (this.afterLoginEmit) bus.emit(this.afterLoginEmit)
      const { stack } = this.$pages
      const isPageOpen = stack.includes(this.$page)
      const pagesBelow = stack.slice(0, stack.indexOf(this.$page)).reverse()
      if (isPageOpen && this.fromPage === 'IM' && pagesBelow[0] && isChatRoute(pagesBelow[0].route)) return this.goToChat()
      bus.emit('account-login')
      const { params } = this.routeAfterLogin
      const home = currentIndexUrl()
      if (isOtherUser) void this.$pages.relaunch(this.nextUrl() || linkedPage.get() || home, params).catch(() => this.$pages.relaunch(home))
      else if (!isPageOpen) return
      else if (pagesBelow[0]?.route === servicePage) void this.leaveService(pagesBelow[1]?.route)
      else if (this.nextUrl()) void this.$pages.redirect(this.nextUrl(), params).finally(() => this.$page.leave())
      else this.$page.leave()
    },
    /** Empty if the user returns to the page below. */
    nextUrl(): string {
      return this.routeAfterLogin.url ?? ''
    },
    goToChat() {
      void this.$pages.switchTab(dEnv.KOLT_IM ? '/pages/im/components/ImConversation/index' : '/pages/root/index')
      this.$d.setStore('vImCallApp', !this.vImCallApp)
    },
    async leaveService(previousRoute?: string) {
      if (previousRoute === homePage) return void this.$pages.switchTab(homePage)
      await goServiceCenter(this, 'redirect').finally(() => this.$page.leave())
    },
    /** Without a login, opens the next page ("out") or stays ("notOut"); `true` in both cases. */
    interceptBack(): boolean {
      const { from, params } = this.routeAfterLogin
      const hasNextPage = from === 'out' && this.nextUrl() !== ''
      if (hasNextPage) void this.$pages.redirect(this.nextUrl(), params)
      return hasNextPage || from === 'notOut'
    },
  },
})
