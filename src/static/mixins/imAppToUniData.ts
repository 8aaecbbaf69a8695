import { defineComponent } from 'vue'
import { logIn, logInForChat } from '@/pages/bcenterbiz/login/index/open'
import { openMyEnterprises } from '@/pages/bcenterbiz/mine/my-org/open'
import { openRecord } from '@/pages/enterprise/form-page/open'
import { dialog } from '@/shell/notices'
import { unsavedChangesDialog } from '@/shell/pages'
import type { ImBridgeMessage } from '@/store'
import { loginIM, readMessage } from '@/utils/chat-host'
import { orgUtils } from '@/utils/org'
import { currentIndexUrl } from '@/utils/modes'
import { pendingTasks, type PendingTaskMessage } from './pendingTasks'

const fromPage = 'IM'

interface SharedRecord {
  type?: string
  systemId?: string
  ext?: { bizId?: string; functionId?: string; dataId?: string }
}

/** Does what the chat host asks for, whatever page is shown. */
export const imAppToUniData = defineComponent({
  name: 'chat-host',
  mixins: [pendingTasks],
  data: () => ({ droppedLogin: '' }),
  watch: {
    // At once, so that a second message of the same turn does not take the place of the first.
    vImAppToUniData: { handler: 'hear', immediate: true, flush: 'sync' },
  },
  created() {
    void loginIM(this.$d, this)
  },
  methods: {
    hear(text: string) {
      const message = text && readMessage(text)
      if (!message) return
      this.$d.setStore('vImAppToUniData', '')
      this.follow(message)
    },
    follow({ action, subAction, toPage, entity = {} }: Partial<ImBridgeMessage>) {
      if (action === 'changeTabbar') void this.showTab(parseInt(String(toPage), 10))
      else if (action === 'toLogin' && subAction === 'dropped') void this.endDroppedLogin()
      // Before its chats were shown, the chat host may only not know yet who is logged in.
      else if (action === 'toLogin' && this.vImRootOnload) void orgUtils.logoutQuietly(this).catch(() => {})
      else if (action === 'joinOrg') void openMyEnterprises('加入组织', { fromPage })
      else if (action === 'chooseBiz') void openMyEnterprises('选择组织', { fromPage })
      else if (action === 'goPending') void this.goPending(entity as PendingTaskMessage)
      else if (action === 'goComplaint') void this.$pages.open('/pages/bcenterbiz/mine/im-complaint/index', entity)
      else if (action === 'getVersion') this.$d.setStore('vVersion', entity.version)
      else if (action === 'showMsg') this.showRecord(entity.data as SharedRecord | undefined)
    },
    /** Its own tabs are there above any page of the app. */
    async showTab(place: number) {
      if (this.$pages.hasUnsaved && !(await dialog(unsavedChangesDialog))) return
      const others = { 0: currentIndexUrl(), 2: '/pages/root/index' }
      await this.$pages.switchTab(others[place as 0 | 2] ?? '/pages/bcenterbiz/mine/index/index')
    },
    showRecord({ type, systemId, ext }: SharedRecord = {}) {
      if (type?.trim() !== 'FORM_SHARE' || !ext) return
      const { bizId, functionId, dataId } = ext
      void openRecord({ bizId, functionId, dataId, fromPage, systemid: systemId })
    },
    /** The account is in use on another device: each login hears of it once, and not when the server has ended it already. */
    async endDroppedLogin() {
      const vJWT = this.vJWT || ''
      if (vJWT === this.droppedLogin) return
      this.droppedLogin = vJWT
      await dialog({ content: '您的账号已在其它设备登录，请重新登录', showCancel: false })
      if (this.vJWT !== vJWT) return
      void orgUtils.endLogin(this)
      await (this.vImRootOnload ? logInForChat() : logIn())
    },
  },
  render: () => null,
})
