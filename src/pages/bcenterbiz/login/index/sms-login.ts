import { defineComponent } from 'vue'
import { quiet, background } from '@/http/endpoints'
import { showToast, toast } from '@/shell/notices'
import { storeLogin } from '@/utils/link-login'
import { clearLogin } from '@/utils/login'
import { orgUtils } from '@/utils/org'
import { askSmsCode, codeType, type CodeUse } from '@/utils/sms-code'
import { loginRequest } from './login-request'

type LoginType = 'psw' | 'code' | 'register' | 'registerAndLogin' | 'forget'

/** Login, registration and password reset by SMS code. */
export const smsLogin = defineComponent({
  mixins: [loginRequest],
  data() {
    return {
      loginType: 'psw' as LoginType,
      form: { phone: orgUtils.lastPhone(this), password: '', newPassword: '', agreement: false },
      /** The SMS code with which a forgotten password can be reset. */
      vcode: '',
      /** Stops waiting for the check of the phone number. */
      cancelCodeRequest: () => {},
    }
  },
  methods: {
    async requestCode() {
      const cancelled = new Promise<'cancelled'>((done) => (this.cancelCodeRequest = () => done('cancelled')))
      const isRegistered = await Promise.race([this.isRegistered(), cancelled])
      if (isRegistered === 'cancelled') return
      if (this.loginType === 'register') {
        if (isRegistered) return toast('手机号已注册，请直接登录')
        return this.goCaptcha(codeType.register, this.getRegisterCodeUse())
      }
      if (!isRegistered && this.fromPage !== 'outer_chain') return toast('手机号未注册')
      if (!isRegistered) {
        this.loginType = 'registerAndLogin'
        return this.goCaptcha(codeType.register, this.getRegisterAndLoginCodeUse())
      }
      if (this.loginType === 'forget') return this.goCaptcha(codeType.resetPsw, this.getResetCodeUse())
      return this.goCaptcha(codeType.login, this.getLoginCodeUse())
    },
    isRegistered(options = quiet): Promise<boolean> {
      return this.$d.api.org.person.checkPhone({}, [this.form.phone], options)
    },
    goCaptcha(purpose: number, use: CodeUse) {
      return askSmsCode(this.$page, purpose, this.form.phone, use)
    },
    getLoginCodeUse(): CodeUse {
      return {
        send: (code) => this.login(this.form.phone, orgUtils.encryptStr(code), 'smsCode'),
        readOnly: true,
        done: () => ({ isBack: true }),
      }
    },
    getRegisterCodeUse(): CodeUse {
      const { phone, password } = this.form
      return {
        send: (code) => {
          const fields = orgUtils.encryptFields({ phone, name: phone, vcode: code, password, email: '' })
          return this.$d.api.org.register({ ...fields, version: 'v2' }, [], quiet)
        },
        readBack: () => this.isRegistered(background),
        done: () => {
          this.loginType = 'psw'
          return { msg: '注册成功', isBack: true }
        },
      }
    },
    /** Logs out first: the stored login would overwrite the new one, which the server sets as cookies. */
    getRegisterAndLoginCodeUse(): CodeUse {
      const { org } = this.$d.api
      return {
        send: (code) => {
          if (this.vJWT) clearLogin(this.$d.setStore, this)
          const fields = orgUtils.encryptFields({ phone: this.form.phone, vcode: code })
          return org.registerAndLogin({ ...fields, version: 'v2' }, [], quiet)
        },
        readBack: () => this.isRegistered(background),
        done: async () => {
          // The login may have been lost with the response.
          const account = await org.authinfo({}, [], background).catch(() => undefined)
          if (!account) {
            this.loginType = 'code'
            return { msg: '注册成功，请再次验证手机号登录', isBack: true }
          }
          storeLogin(this.$d, account)
          this.isLoggedIn = true
          const { url, params } = this.routeAfterLogin
          if (!url || !this.$page.isTop) this.$page.leave()
          return url ? { needBackCaptcha: true, pageBackUrl: url, params, type: 'redirect' } : { isBack: true }
        },
      }
    },
    getResetCodeUse(): CodeUse {
      return {
        send: async (code) => {
          if (!this.vcode) this.form.password = this.form.newPassword = ''
          this.vcode = code
        },
        done: () => ({ isBack: true }),
      }
    },
    async resetPsw() {
      const { phone, password, newPassword } = this.form
      if (orgUtils.notValidPassword(password) || orgUtils.notValidPassword(newPassword)) return
      if (password !== newPassword) return toast('两次输入密码不一致，请重新输入')
      if (!(await orgUtils.resetPsw(phone, password, this.vcode, this))) return
      showToast({ title: '重置密码成功，请重新登录', type: 'success' })
      this.loginType = 'psw'
    },
  },
})
