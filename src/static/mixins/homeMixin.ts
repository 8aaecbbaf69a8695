import { defineComponent } from 'vue'
import { loginIM } from '@/utils/chat-host'
import { checkUpdate, getImgByCache } from '@/utils/utils'
import { currentIndexUrl } from '@/utils/modes'
import { heartbeatMechanism } from './heartbeatMechanism'

/** Stands for an enterprise without a logo. */
const ownLogo = '/static/img/unit-logo.svg'

/** What the home pages of the display modes have in common: the enterprise's logo, the heartbeat and the update offer. */
export const homeMixin = defineComponent({
  mixins: [heartbeatMechanism],
  data: () => ({ notCheckUpdate: true, brokenLogo: '' }),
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
    // Another home page has taken its place, or the market: the app goes on.
    void loginIM(this.$d, this)
  },
  methods: {
    logoFailed() {
      if (this.curUnitlogo !== ownLogo) this.brokenLogo = this.curUnitlogo
    },
    /** A home page of another mode may still wait behind this one. */
    isHome(): boolean {
      return currentIndexUrl() === `/${this.$page.route}`
    },
  },
})
