import { defineComponent } from 'vue'
import { loginIM } from '@/utils/chat-host'
import { checkUpdate, getImgByCache } from '@/utils/utils'
import { currentIndexUrl } from '@/utils/modes'
import { heartbeatMechanism } from './heartbeatMechanism'

/** Shown for an enterprise without a logo. */
const ownLogo = '/static/img/unit-logo.svg'

/** Shared by the home pages of all display modes: the enterprise's logo, the heartbeat and the update offer. */
export const homeMixin = defineComponent({
  mixins: [heartbeatMechanism],
  data: () => ({ needsUpdateCheck: true, brokenLogo: '' }),
  computed: {
    curUnitlogo(): string {
      const { id } = this.vCurrentUnit
      const logo = id && getImgByCache(id, this, { type: 'orgLogo' })
      return logo && logo !== this.brokenLogo ? logo : ownLogo
    },
  },
  onLoad() {
    this.initHeartBeat()
  },
  onShow() {
    checkUpdate(this)
    void this.$store.updateAggregationMsg()
  },
  onUnload() {
    this.$d.setStore('vImUniToAppData', { action: 'quitAPP' })
    // The app is still running: another home page or the market has replaced this one.
    void loginIM(this.$d, this)
  },
  methods: {
    handleLogoError() {
      if (this.curUnitlogo !== ownLogo) this.brokenLogo = this.curUnitlogo
    },
    /** The home page of another display mode may still be open in the background. */
    isHome(): boolean {
      return currentIndexUrl() === `/${this.$page.route}`
    },
  },
})
