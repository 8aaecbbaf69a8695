/*
 * Derives the card's texts, colour and picture from the stored user and unit, with invitations to
 * log in for visitors. Taps lead to the login, the user's details or the certification.
 * `avatarVersion` stays empty until a `personUpdated` event, after which the picture gets a new
 * address.
 */
import { logIn } from '@/pages/bcenterbiz/login/index/open'
import { defineComponent } from 'vue'
import { bus } from '@/shell/events'
import { getImgByCache } from '@/utils/images'
import { randomString } from '@/utils/utils'

/** The logged-in user and the current enterprise. */
export const personCard = defineComponent({
  data: () => ({ avatarVersion: '' }),
  computed: {
    /** Continues the page's background picture behind the bar. */
    barBackground: () => `url(/static/img/${__EDITION__}/tab_page_bg.svg) 0 0 / 750rpx auto no-repeat var(--ground)`,
    mainIdentityName(): string {
      return this.vJWT ? this.vUserInfo.accountName : '登录/注册'
    },
    /** The status of the real-name certification. */
    authState(): string {
      return this.vUserInfo.attributes?.mainIdentity?.orgPerson?.authState?.name ?? ''
    },
    authType() {
      // Any other status, even an empty one, gives "error".
      return ({ 已实名: 'primary', 审核中: 'warning' } as const)[this.authState] ?? 'error'
    },
    company(): string {
      const { name, mainPostName } = this.vCurrentUnit
      // Missing parts leave no separator: "A" and "B" give "A · B", "A" alone stays "A".
      return this.vJWT ? [name, mainPostName].filter(Boolean).join(' · ') : '登录后查看'
    },
    logo(): string {
      const id = this.vUserInfo.attributes?.mainIdentityId
      if (!this.vJWT || !id) return ''
      const address = getImgByCache(id, this, { type: 'avatar', isClear: Boolean(this.avatarVersion) })
      // A changed address keeps the old picture from being shown out of a cache.
      return this.avatarVersion ? `${address}&random=${this.avatarVersion}` : address
    },
  },
  onLoad() {
    this.$page.on(bus, 'personUpdated', () => (this.avatarVersion = randomString(5)))
  },
  methods: {
    login() {
      void logIn()
    },
    openMyInfo() {
      if (this.vJWT) void this.$pages.open('/pages/bcenterbiz/mine/my-info/index')
      else this.login()
    },
    certify() {
      // In any other state a tap does nothing.
      if (this.authState === '未实名') void this.$pages.open('/pages/bcenterbiz/setting/certification/index')
    },
  },
})
