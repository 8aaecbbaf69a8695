import { defineComponent } from 'vue'
import { quiet } from '@/http/endpoints'
import type { HeartbeatAnswer, PersonRecord, UnitRecord } from '@/http/groups/org'
import { bus } from '@/shell/events'
import { forgetPicture } from '@/utils/images'
import { takeUnits } from '@/utils/units'

const records = { WORK: 'work', EDUCATION: 'education', ADDRESS: 'address' }

/** One for the app, whatever home pages were opened. */
let timer: ReturnType<typeof setInterval> | undefined
let beating = false
/** An answer names a change once, and may have got lost, or gone to another phone: the next beat asks for the enterprises anyhow. */
let hasMissed = true

/** Asks every 30 seconds what has changed on the server for the user, and takes it over. */
export const heartbeatMechanism = defineComponent({
  onShow() {
    // He may just have been let into his first enterprise; nor does a login by a link tell of any.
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
      if (!login || beating) return false
      beating = true
      try {
        const parameters = { heartBeatType: 'org,branchCenter,appCenter,entrust' }
        const answer = await this.$d.api.org.heartbeatOrg(parameters, [], quiet)
        if (!answer || this.vJWT !== login) return false
        await this.takeChanges(answer)
        return true
      } catch {
        hasMissed = true
        return false
      } finally {
        beating = false
      }
    },
    async takeChanges({ sessionId, org, branchCenter, appCenter, entrust }: HeartbeatAnswer) {
      if (sessionId && sessionId !== this.vJSESSIONID) this.$d.setStore('vJSESSIONID', sessionId)
      const type = branchCenter && records[branchCenter]
      if (type) bus.emit('refresh-my-info-list', { type })
      if (appCenter === 'SUBSCRIBE') bus.emit('refresh-my-info-list', { type: 'services' })
      if (entrust === 'ENTRUST') bus.emit('refresh-my-info-list', { type: 'entrust' })
      if (org === 'PERSON') return this.getPersonBase()
      if (org) {
        for (const { id } of this.vUnits) forgetPicture(id)
        await this.getPersonAllInfo()
      } else if (hasMissed) await this.findUnits(this.vUnits.map(({ src: _, ...unit }) => unit))
      hasMissed = false
    },
    async getPersonBase() {
      const person = await this.askPerson()
      if (!person) return
      this.$d.setStore('vUserInfo.accountName', person.name)
      this.$d.setStore('vUserInfo.attributes.name', person.name)
      bus.emit('personUpdated')
    },
    async getPersonAllInfo() {
      if ((await this.askPerson()) && (await this.findUnits())) bus.emit('personUpdated')
    },
    /** Tells whether they are those of this login. Where they are the `known` ones, what another tab has chosen since stays. */
    async findUnits(known?: UnitRecord[]): Promise<boolean> {
      const login = this.vJWT
      const units = await this.$d.api.org.person.getUnits({}, [this.vUserInfo.attributes?.mainIdentityId], quiet)
      if (this.vJWT !== login) return false
      if (JSON.stringify(units) !== JSON.stringify(known)) this.getCurrentUnit(units)
      return true
    },
    /** The person's record as it is now, already part of the login; nothing when the login has changed meanwhile. */
    async askPerson(): Promise<PersonRecord | undefined> {
      const login = this.vJWT
      const id = this.vUserInfo.attributes?.mainIdentityId
      const person = await this.$d.api.org.getOrgPersonById({}, [id], quiet)
      if (!person || this.vJWT !== login) return undefined
      this.$d.setStore('vUserInfo.attributes.mainIdentity.orgPerson', person)
      // The page that shows it may not be open yet.
      forgetPicture(id!)
      return person
    },
    /** The identities chosen for services belong to the unit in which they were chosen. */
    getCurrentUnit(units: UnitRecord[]) {
      const { phone = '' } = this.vUserInfo.attributes ?? {}
      const { uniqueCode = '' } = takeUnits(this, phone, units)
      const chosen = this.vIdentity4Service[phone]
      if (chosen && !chosen[uniqueCode]) this.$d.setStore(`vIdentity4Service.${phone}`, {})
    },
  },
})
