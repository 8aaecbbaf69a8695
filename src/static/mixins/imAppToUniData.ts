import { defineComponent } from 'vue'
import { dEnv } from '@/edition'
import type { ChatSignature } from '@/http/groups/im'
import { pendingTasks } from './pendingTasks'

/** What the home pages and the chat tab share: the login at the chat host, and the pages that its messages open. */
export const imAppToUniData = defineComponent({
  mixins: [pendingTasks],
  methods: {
    goComplaint(entity: Record<string, unknown>) {
      void this.$pages.open('/pages/bcenterbiz/mine/im-complaint/index', entity)
      this.$d.setStore('vImAppToUniData', '')
    },
    showVersion({ version }: { version: string }) {
      this.$d.setStore('vVersion', version)
      this.$d.setStore('vImAppToUniData', '')
    },
    askSignature(): Promise<ChatSignature | undefined> {
      return this.$d.api.im.getUserSig({}, [], { noNeedShowLoading: true }).catch(() => undefined)
    },
    /** Tells the chat host that the app runs, and who is logged in. */
    async loginIM() {
      if (dEnv.KOLT_IM) return
      this.$d.setStore('vImUniToAppData', { action: 'runAPP' })
      const signature = this.vJWT && (await this.askSignature())
      const { phone = '', name = '' } = this.vUserInfo.attributes ?? {}
      if (!signature || !this.vJWT) return
      this.$d.setStore('vImUniToAppData', {
        action: 'changeLoginStatus',
        subAction: 'login',
        id: `JWT=${this.vJWT};mobile=${phone}`,
        fromPage: '',
        toPage: '',
        traceid: 'changeLoginStatus',
        entity: { userSig: signature.userSig, txSDKAppId: signature.appId, name },
      })
    },
  },
})
