import { defineComponent } from 'vue'
import { quiet } from '@/http/endpoints'
import type { HeartbeatResponse, PersonRecord, UnitRecord } from '@/http/groups/org'
import { bus } from '@/shell/events'
import { forgetPicture } from '@/utils/images'
import { storeUnits } from '@/utils/units'

const recordTypes = { WORK: 'work', EDUCATION: 'education', ADDRESS: 'address' }

/** One for the whole app, even if several home pages were opened. */
let timer: ReturnType<typeof setInterval> | undefined
let isRequesting = false
/**
 * The server reports a change only once, and that response may be lost or sent to another phone. If `true`, the next heartbeat loads the
 * enterprises anyway.
 */
let mayHaveMissedChange = true

/** Every 30 seconds, requests what has changed for the user on the server, and applies it. */
export const heartbeatMechanism = defineComponent({
  onShow() {
    // The user may just have joined their first enterprise, and a login by link loads none.
    if (this.vJWT && !this.vUnits.length) this.getPersonAllInfo().catch(() => {})
  },
  methods: {
    initHeartBeat() {
      clearInterval(timer)
      timer = setInterval(() => this.heartbeatOrg(), 30_000)
      void this.heartbeatOrg()
    },
    async heartbeatOrg(): Promise<boolean> {
      const login = this.vJWT
      if (!login || isRequesting) return false
      isRequesting = true
      try {
        const parameters = { heartBeatType: 'org,branchCenter,appCenter,entrust' }
        const response = await this.$d.api.org.heartbeatOrg(parameters, [], quiet)
        if (!response || this.vJWT !== login) return false
        await this.applyChanges(response)
        return true
      } catch {
        mayHaveMissedChange = true
        return false
      } finally {
        isRequesting = false
      }
    },
    async applyChanges({ sessionId, org, branchCenter, appCenter, entrust }: HeartbeatResponse) {
      if (sessionId && sessionId !== this.vJSESSIONID) this.$d.setStore('vJSESSIONID', sessionId)
      const type = branchCenter && recordTypes[branchCenter]
      if (type) bus.emit('refresh-my-info-list', { type })
      if (appCenter === 'SUBSCRIBE') bus.emit('refresh-my-info-list', { type: 'services' })
      if (entrust === 'ENTRUST') bus.emit('refresh-my-info-list', { type: 'entrust' })
      if (org === 'PERSON') return this.getPersonBase()
      if (org) {
        for (const { id } of this.vUnits) forgetPicture(id)
        await this.getPersonAllInfo()
      } else if (mayHaveMissedChange) await this.loadEnterprises(this.vUnits.map(({ src: _, ...unit }) => unit))
      mayHaveMissedChange = false
    },
    async getPersonBase() {
      const person = await this.loadPerson()
      if (!person) return
      this.$d.setStore('vUserInfo.accountName', person.name)
      this.$d.setStore('vUserInfo.attributes.name', person.name)
      bus.emit('personUpdated')
    },
    async getPersonAllInfo() {
      if ((await this.loadPerson()) && (await this.loadEnterprises())) bus.emit('personUpdated')
    },
    /**
     * Returns `false` if the login has changed. Doesn't apply enterprises identical to `known`, to keep a selection made in another tab.
     */
    async loadEnterprises(known?: UnitRecord[]): Promise<boolean> {
      const login = this.vJWT
      const units = await this.$d.api.org.person.getUnits({}, [this.vUserInfo.attributes?.mainIdentityId], quiet)
      if (this.vJWT !== login) return false
      if (JSON.stringify(units) !== JSON.stringify(known)) this.getCurrentUnit(units)
      return true
    },
    /** Loads the user's record into the login data; `undefined` if the login has changed meanwhile. */
    async loadPerson(): Promise<PersonRecord | undefined> {
      const login = this.vJWT
      const id = this.vUserInfo.attributes?.mainIdentityId
      const person = await this.$d.api.org.getOrgPersonById({}, [id], quiet)
      if (!person || this.vJWT !== login) return undefined
      this.$d.setStore('vUserInfo.attributes.mainIdentity.orgPerson', person)
      // The page that shows the picture may not be open yet.
      forgetPicture(id!)
      return person
    },
    /** Applies the enterprises. Clears identities selected for services in another enterprise. */
    getCurrentUnit(units: UnitRecord[]) {
      const { phone = '' } = this.vUserInfo.attributes ?? {}
      const { uniqueCode = '' } = storeUnits(this, phone, units)
      const selectedIdentities = this.vIdentity4Service[phone]
      if (selectedIdentities && !selectedIdentities[uniqueCode]) this.$d.setStore(`vIdentity4Service.${phone}`, {})
    },
  },
})
