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
import { todoMixin, type PendingTaskMessage } from './todoMixin'

const fromPage = 'IM'

interface SharedRecord {
  type?: string
  systemId?: string
  ext?: { bizId?: string; functionId?: string; dataId?: string }
}

/** Handles the messages of the chat host on every page. */
export const imAppToUniData = defineComponent({
  name: 'chat-host',
  mixins: [todoMixin],
  data: () => ({ droppedLogin: '' }),
  watch: {
    // Synchronous, so that a second message in the same tick doesn't overwrite the first.
    vImAppToUniData: { handler: 'receiveMessage', immediate: true, flush: 'sync' },
  },
  created() {
    void loginIM(this.$d, this)
  },
  methods: {
    receiveMessage(text: string) {
      const message = text && readMessage(text)
      if (!message) return
      this.$d.setStore('vImAppToUniData', '')
      this.handleMessage(message)
    },
    handleMessage({ action, subAction, toPage, entity = {} }: Partial<ImBridgeMessage>) {
      if (action === 'changeTabbar') void this.showTab(parseInt(String(toPage), 10))
      else if (action === 'toLogin' && subAction === 'dropped') void this.endDroppedLogin()
      // Until its chats have been shown, the chat host may just not know the login yet.
      else if (action === 'toLogin' && this.vImRootOnload) void orgUtils.logoutQuietly(this).catch(() => {})
      else if (action === 'joinOrg') void openMyEnterprises('加入组织', { fromPage })
      else if (action === 'chooseBiz') void openMyEnterprises('选择组织', { fromPage })
      else if (action === 'goPending') void this.goPending(entity as PendingTaskMessage)
      else if (action === 'goComplaint') void this.$pages.open('/pages/bcenterbiz/mine/im-complaint/index', entity)
      else if (action === 'getVersion') this.$d.setStore('vVersion', entity.version)
      else if (action === 'showMsg') this.showRecord(entity.data as SharedRecord | undefined)
    },
    /** The chat host shows its own tabs above every page, so there may be unsaved input. */
    async showTab(index: number) {
      if (this.$pages.hasUnsaved && !(await dialog(unsavedChangesDialog))) return
      const otherTabs = { 0: currentIndexUrl(), 2: '/pages/root/index' }
      await this.$pages.switchTab(otherTabs[index as 0 | 2] ?? '/pages/bcenterbiz/mine/index/index')
    },
    showRecord({ type, systemId, ext }: SharedRecord = {}) {
      if (type?.trim() !== 'FORM_SHARE' || !ext) return
      const { bizId, functionId, dataId } = ext
      void openRecord({ bizId, functionId, dataId, fromPage, systemid: systemId })
    },
    /** The account was logged in on another device. Shown once per login, and not if the server has already ended it. */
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
