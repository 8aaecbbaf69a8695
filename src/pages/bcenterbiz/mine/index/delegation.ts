import { logIn } from '@/pages/bcenterbiz/login/index/open'
import { defineComponent } from 'vue'
import { loaded } from '@/components/kolt-loaded/loaded'
import { quiet, unveiled } from '@/http/endpoints'
import { choosePersons, type PickedEntry } from '@/pages/enterprise/person-select/open'
import { bus } from '@/shell/events'
import { sendOnce } from '@/sending/send-once'
import { askAgain } from '@/utils/ask-again'

interface Delegate {
  name: string
  identityId: string
}

/** Who handles the user's tasks in the current unit. */
export const delegation = defineComponent({
  data() {
    const find = async (): Promise<Delegate | null> => {
      const { uniqueCode: systemid } = this.vCurrentUnit
      if (!this.vJWT || !systemid) return null
      return JSON.parse((await this.$d.api.mine.getDelegatePerson({ systemid }, [], unveiled)) || 'null')
    }
    return { delegate: loaded(find) }
  },
  computed: {
    /** Changes with the login and with the unit. */
    workplace(): string {
      return this.vJWT ? `${this.vJWT} ${this.vCurrentUnit.uniqueCode ?? ''}` : ''
    },
    delegatePerson(): Delegate | undefined {
      return this.delegate.value ?? undefined
    },
  },
  watch: {
    workplace() {
      void this.delegate.load()
    },
  },
  created() {
    askAgain(() => this.delegate.state === 'failed', this.delegate.load)
  },
  onLoad() {
    void this.delegate.load()
    this.$page.on(bus, 'refresh-my-info-list', ({ type }: { type: string }) => type === 'entrust' && this.delegate.load())
  },
  methods: {
    chooseDelegate() {
      if (!this.vJWT) return void logIn()
      if (!this.vCurrentUnit.uniqueCode) return this.$page.frame?.toast('加入组织后才能委托流程')
      const before = this.delegatePerson?.identityId
      void choosePersons({ ids: before ? [before] : [] }, ({ ids, objs }) => {
        if (ids.join() !== (before ?? '')) void this.saveDelegate(objs[0])
      })
    },
    removeDelegate() {
      this.$page.frame?.showConfirm({ content: '确认取消流程委托？', confirm: () => this.saveDelegate() })
    },
    /** Nobody takes the delegate away. */
    async saveDelegate(person?: PickedEntry) {
      const fields = { id: person ? JSON.stringify(person) : '', systemid: this.vCurrentUnit.uniqueCode }
      const send = () => this.$d.api.mine.saveDelegatePerson(fields, [], quiet)
      const given = { identityId: person?.sourceId ?? '' }
      const arrived = async () => ((await this.delegate.refresh()) ? { identityId: this.delegatePerson?.identityId } : undefined)
      if (!(await sendOnce(this.$page, send, { given, repeatable: true, arrived }))) return
      this.$page.frame?.toast({ title: '流程委托设置成功', type: 'success' })
      await this.delegate.refresh()
    },
  },
})
