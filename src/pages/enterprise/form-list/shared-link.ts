import { defineComponent } from 'vue'
import { CallError } from '@/http/envelope'
import { searchRecords } from './searching'

/** The menus of the goods reservation have pages of their own; the value tells whether its search comes first. */
const reservations: Record<string, boolean> = { '6268ffc84e6c06614af7564a': false, '62062e984037947a1a2078d0': true }

/** Opens the list for somebody who comes by a shared link and may not be logged in. */
export const openBySharedLink = defineComponent({
  mixins: [searchRecords],
  data: () => ({
    /** The search that comes before the rows is up. */
    showOuterChainSearchMain: true,
  }),
  computed: {
    isAsking(): boolean {
      return this.searchesFirst && this.showOuterChainSearchMain
    },
  },
  watch: {
    current() {
      this.showOuterChainSearchMain = true
    },
  },
  methods: {
    async enterByLink() {
      const { menuId = '' } = this.option
      if (menuId in reservations) return void this.$pages.redirect('/pages/wenla-pwk/index/index', { isSearch: reservations[menuId] })
      this.option.systemid = this.systemId = this.$page.access.systemid = 'raruzovezer'
      try {
        await this.$d.api.org.authinfo({ systemid: 'raruzovezer' }, [], { no500Tips: true, notLogin: true })
      } catch (failure) {
        // Without an answer nobody knows; the list then says so itself.
        if (failure instanceof CallError && failure.answer.code !== undefined) return this.logIn()
      }
      void this.list.restart()
    },
    logIn() {
      const routeAfterLogin = { type: 'redirect', url: '/pages/enterprise/form-list/index', params: this.option }
      void this.$pages.redirect('/pages/bcenterbiz/login/index/index', { fromPage: 'outer_chain', routeAfterLogin })
    },
    /** What was filled in stays until it finds something. */
    async searchFirst(search: string) {
      this.conditions.text = search
      if (!(await this.list.refresh())) return
      this.showOuterChainSearchMain = !this.list.total
      if (!this.list.total) this.say('没有查询到符合条件数据')
    },
  },
})
