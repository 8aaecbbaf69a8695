import { defineComponent } from 'vue'
import { bus } from '@/shell/events'
import { begin } from '@/utils/begin'

interface Delegate {
  name: string
  identityId: string
}

/** Who handles the user's tasks in the current unit. */
export const delegation = defineComponent({
  data: () => ({ delegatePerson: null as Delegate | null, delegating: false }),
  computed: {
    /** Changes with the login and with the unit. */
    workplace(): string {
      return this.vJWT ? `${this.vJWT} ${this.vCurrentUnit.uniqueCode ?? ''}` : ''
    },
  },
  watch: {
    workplace: 'renewDelegate',
  },
  onLoad() {
    void this.loadDelegate()
    this.$page.on(bus, 'refresh-my-info-list', ({ type }: { type: string }) => type === 'entrust' && this.renewDelegate())
  },
  methods: {
    renewDelegate() {
      this.delegatePerson = null
      void this.loadDelegate()
    },
    async loadDelegate() {
      const isNewest = begin(this, 'delegate')
      const { uniqueCode: systemid } = this.vCurrentUnit
      if (!this.vJWT || !systemid) return
      const answer = await this.$d.api.mine.getDelegatePerson<string | null>({ systemid }).catch(() => undefined)
      if (answer !== undefined && isNewest()) this.delegatePerson = answer ? JSON.parse(answer) : null
    },
    async chooseDelegate() {
      if (!this.vJWT) return void this.$pages.open('/pages/bcenterbiz/login/index/index')
      if (!this.vCurrentUnit.uniqueCode) return this.$page.frame?.toast('加入组织后才能委托流程')
      const before = this.delegatePerson?.identityId
      const picker = await this.$pages.open('/pages/enterprise/person-select/index')
      picker.on('confirm', ({ ids, objs }: { ids: string[]; objs: object[] }) => {
        if (ids.join() !== (before ?? '')) void this.saveDelegate(objs[0])
      })
      picker.emit('transParam', before ? { ids: [before] } : {})
    },
    removeDelegate() {
      this.$page.frame?.showConfirm({ content: '确认取消流程委托？', confirm: () => this.saveDelegate() })
    },
    /** Nobody takes the delegate away. */
    async saveDelegate(person?: object) {
      if (this.delegating) return
      this.delegating = true
      const { uniqueCode: systemid } = this.vCurrentUnit
      try {
        await this.$d.api.mine.saveDelegatePerson({ id: person ? JSON.stringify(person) : '', systemid }, [], { no500Tips: true })
        this.$page.frame?.toast({ title: '流程委托设置成功', type: 'success' })
        await this.loadDelegate()
      } catch (failure) {
        this.$page.frame?.toast(failure)
      } finally {
        this.delegating = false
      }
    },
  },
})
