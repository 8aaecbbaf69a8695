/*
 * Shows who stands in for the user, and stores a new choice or a removal. Reads go through
 * `findDelegate`, which the loadable `delegate` calls with the current login and unit; a change of
 * either loads it again. `chooseDelegate` and `removeDelegate` both end in `saveDelegate`, handing
 * it the id they started from so that a change made elsewhere is noticed. While a save runs,
 * `pendingDelegate` holds a name and blocks another choice.
 */
import { logIn } from '@/pages/bcenterbiz/login/index/open'
import { defineComponent } from 'vue'
import { loadable } from '@/components/kolt-loadable/loadable'
import { quiet, background, noOverlay, type ApiCallOptions } from '@/http/endpoints'
import { normalize } from '@/http/normalize'
import { choosePersons, type PickedEntry } from '@/pages/enterprise/person-select/open'
import { bus } from '@/shell/events'
import { ifUnchanged } from '@/submit/if-unchanged'
import { submitOnce } from '@/submit/submit-once'
import { dialog, showToast, toast } from '@/shell/notices'
import { retryOnReconnect } from '@/utils/retry'

interface Delegate {
  name: string
  identityId: string
}

/** Who handles the user's tasks in the current enterprise. */
export const delegation = defineComponent({
  data() {
    // Without a login or a unit the result is null without a request, so it counts as "no
    // delegate", not as a failure.
    const find = async () => {
      const { uniqueCode: systemid } = this.vCurrentUnit
      return this.vJWT && systemid ? this.findDelegate!(systemid, noOverlay) : null
    }
    return {
      delegate: loadable<Delegate | null>(find),
      /** The name of the delegate who is being saved or removed. */
      pendingDelegate: '',
    }
  },
  computed: {
    // Joins both values so that one watcher notices a change of either; empty without a login.
    loginAndUnit(): string {
      return this.vJWT ? `${this.vJWT} ${this.vCurrentUnit.uniqueCode ?? ''}` : ''
    },
    delegatePerson(): Delegate | undefined {
      return this.delegate.value ?? undefined
    },
  },
  watch: {
    // A name still pending belongs to the former login or unit.
    loginAndUnit() {
      this.pendingDelegate = ''
      void this.delegate.load()
    },
  },
  created() {
    retryOnReconnect(() => this.delegate.state === 'failed', this.delegate.load)
  },
  onLoad() {
    void this.delegate.load()
    this.$page.on(bus, 'refresh-my-info-list', ({ type }: { type: string }) => type === 'entrust' && this.delegate.load())
  },
  methods: {
    async findDelegate(systemid: string, options: ApiCallOptions = {}): Promise<Delegate | null> {
      // An empty response would make `JSON.parse` throw, so it is read as null.
      return normalize(JSON.parse((await this.$d.api.mine.getDelegatePerson({ systemid }, [], options)) || 'null'))
    },
    async chooseDelegate() {
      if (!this.vJWT) return void logIn()
      if (this.pendingDelegate) return toast('正在提交，请稍候')
      // Taken before the picker opens: the save goes to this enterprise even if the user switches
      // meanwhile.
      const { uniqueCode: systemid } = this.vCurrentUnit
      if (!systemid) return toast('加入组织后才能委托流程')
      const delegate = this.delegate.state === 'ready' ? this.delegate.value : await this.findDelegate(systemid)
      const { identityId: previousId, name = '' } = delegate ?? {}
      void choosePersons({ chosen: previousId ? [{ sourceId: previousId, name }] : [] }, ({ ids, objs }) => {
        // Confirming the same person saves nothing: "7" equals "7", and an empty selection equals
        // no previous delegate. Without `objs[0]`, the save is a removal.
        if (ids.join() !== (previousId ?? '')) void this.saveDelegate(systemid, previousId, objs[0])
      })
    },
    async removeDelegate() {
      const { uniqueCode: systemid = '' } = this.vCurrentUnit
      // Read before the dialog, so that it is the delegate the user saw when asking for the
      // removal.
      const previousId = this.delegatePerson?.identityId
      if (await dialog({ content: '确认取消流程委托？' })) await this.saveDelegate(systemid, previousId)
    },
    /** Saves or, without `person`, removes the delegate of an enterprise, unless it has changed since it was displayed. */
    async saveDelegate(systemid: string, previousId?: string, person?: PickedEntry) {
      const fields = { id: person ? JSON.stringify(person) : '', systemid }
      const read = async (options: ApiCallOptions) => ({ identityId: (await this.findDelegate(systemid, options))?.identityId })
      // A removal has no `person`, so the name comes from the displayed delegate.
      this.pendingDelegate = (person ?? this.delegatePerson)?.name ?? ''
      const isStored = await submitOnce(this.$page, () => this.$d.api.mine.saveDelegatePerson(fields, [], quiet), {
        input: { identityId: person?.sourceId ?? '', systemid },
        idempotent: true,
        check: ifUnchanged({
          expected: { identityId: previousId },
          read: () => read(quiet),
          show: this.delegate.refresh,
          message: '流程委托已在别处更改，请核对',
        }),
        // Has the same two fields as `input`, so that they can be compared.
        readBack: async () => ({ ...(await read(background)), systemid }),
      })
      // Cleared before the result is looked at, so a rejected change doesn't block the next
      // choice.
      this.pendingDelegate = ''
      if (!isStored) return
      // The user may select again before the server returns the change.
      if (systemid === this.vCurrentUnit.uniqueCode)
        this.delegate.value = person ? { name: person.name, identityId: person.sourceId } : null
      showToast({ title: '流程委托设置成功', type: 'success' })
      await this.delegate.refresh()
    },
  },
})
