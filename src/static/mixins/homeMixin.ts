import { logIn } from '@/pages/bcenterbiz/login/index/open'
import { defineComponent } from 'vue'
import { dialog } from '@/shell/notices'
import { readMessage } from '@/utils/chat-host'
import { checkUpdate, currentIndexUrl, getImgByCache } from '@/utils/utils'
import { heartbeatMechanism } from './heartbeatMechanism'
import { imAppToUniData } from './imAppToUniData'

/** What the home pages of the display modes have in common: the enterprise's logo, the heartbeat, the update offer and the talk with the chat host. */
export const homeMixin = defineComponent({
  mixins: [heartbeatMechanism, imAppToUniData],
  data: () => ({ notCheckUpdate: true }),
  computed: {
    curUnitlogo(): string {
      const { id } = this.vCurrentUnit
      return id ? getImgByCache(id, this, { type: 'orgLogo' }) : '/static/img/unit-logo.svg'
    },
  },
  watch: {
    vImAppToUniData: { handler: 'hearChatHost', immediate: true },
  },
  onLoad() {
    this.initHeartBeat()
    void this.loginIM()
  },
  onShow() {
    checkUpdate(this)
    void this.$store.updateAggregationMsg()
  },
  onUnload() {
    this.$d.setStore('vImUniToAppData', { action: 'quitAPP' })
  },
  methods: {
    /** A home page of another mode may still wait behind this one. */
    isHome(): boolean {
      return currentIndexUrl() === `/${this.$page.route}`
    },
    hearChatHost(text: string) {
      if (!text || !this.isHome()) return
      const { action, subAction, entity = {} } = readMessage(text) ?? {}
      if (action === 'toLogin' && subAction !== 'dropped') this.$page.after(200, () => this.$d.setStore('vImAppToUniData', ''))
      if (action === 'toLogin' && subAction === 'dropped' && !this.vImRootOnload) void this.endDroppedLogin()
      if (action === 'goPending' && !this.vImRootOnload) void this.goPending(entity as Parameters<typeof this.goPending>[0])
      if (action === 'goComplaint') this.goComplaint(entity)
      if (action === 'getVersion') this.showVersion(entity as { version: string })
    },
    /** The account is in use on another device. */
    async endDroppedLogin() {
      this.$d.setStore('vImAppToUniData', '')
      await dialog({ content: '您的账号已在其它设备登录，请重新登录', showCancel: false })
      const { orgUtils } = await import('@/utils/org')
      await orgUtils.endLogin(this)
      await logIn()
    },
  },
})
