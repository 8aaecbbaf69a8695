import { defineComponent } from 'vue'
import { dEnv } from '@/edition'
import { quiet } from '@/http/endpoints'
import type { LoginResponse } from '@/http/groups/org'
import { showToast } from '@/shell/notices'
import { hasPagesOfPreviousLogin } from '@/utils/login'
import { orgUtils } from '@/utils/org'
import { submitOnce } from '@/submit/submit-once'
import { storeUnits } from '@/utils/units'
import { afterLogin } from './after-login'

/** The server's codes for the kinds of credentials. */
const authtype = { password: 1, smsCode: 2 }

export const loginRequest = defineComponent({
  mixins: [afterLogin],
  methods: {
    /** Runs one request at a time, and none after a successful login. */
    async attempt(run: () => Promise<unknown>) {
      if (!this.isLoggedIn) await submitOnce(this.$page, run, { readOnly: true })
    },
    async login(phone: string, credentials: string, kind: keyof typeof authtype) {
      const response = await this.$d.api.org.login(
        { principal: orgUtils.encryptStr(phone), credentials, authtype: authtype[kind], rememberMe: true, encrypt: 2, t: Date.now() },
        [],
        { ...quiet, timeout: 10_000 },
      )
      const previousAccountId = this.vUserInfo.accountId
      this.storeLogin(response)
      const isOtherUser = previousAccountId !== response.accountInfoVo.accountId && hasPagesOfPreviousLogin()
      if (kind === 'password') orgUtils.updateEnrolledUserPsw(phone, credentials, this)
      this.isLoggedIn = true
      showToast({ title: '登录成功', type: 'success' })
      // The page for the SMS code closes first. The login is valid even if the user has gone back.
      setTimeout(() => this.continueAfterLogin(isOtherUser), 100)
    },
    storeLogin({ accountInfoVo, myUnitList = [], sigVo }: LoginResponse) {
      const { JWT, JSESSIONID, phone = '' } = accountInfoVo.attributes ?? {}
      const { setStore } = this.$d
      setStore('vJWT', JWT)
      setStore('vJSESSIONID', JSESSIONID)
      setStore('vUserInfo', accountInfoVo)
      setStore('vSigVo', sigVo)
      setStore('vUpdatePortalData', 'all')
      storeUnits(this, phone, myUnitList)
      if (dEnv.KOLT_IM) return setStore('vInAppImAction', 'login')
      setStore('vImUniToAppData', {
        action: 'changeLoginStatus',
        subAction: 'login',
        id: `JWT=${JWT};mobile=${phone}`,
        fromPage: this.$page.route,
        toPage: '',
        traceid: 'changeLoginStatus',
        entity: { userSig: sigVo?.userSig, txSDKAppId: sigVo?.appId, name: accountInfoVo.accountName },
      })
    },
  },
})
