import { defineComponent } from 'vue'
import { orgUtils } from '@/utils/org'
import { askSmsCode, codeType, type CodeResult } from '@/utils/sms-code'
import { entering } from './entering'

const silent = { no500Tips: true, noUIFeedback: true }

type LoginType = 'psw' | 'code' | 'register' | 'registerAndLogin' | 'forget'

/** What an SMS code opens: the login, a new account, a new password. */
export const byCode = defineComponent({
  mixins: [entering],
  data: () => ({
    loginType: 'psw' as LoginType,
    form: { phone: '', password: '', newPassword: '', agreement: false },
    /** The code that lets a forgotten password be set anew. */
    vcode: '',
  }),
  methods: {
    async askCode() {
      if (this.loginType === 'register') return this.goCaptcha(codeType.register, this.register)
      const isRegistered = await this.$d.api.org.person.checkPhone<boolean>({}, [this.form.phone], silent)
      if (!isRegistered && this.fromPage !== 'outer_chain') return this.$page.frame?.toast('手机号未注册')
      if (!isRegistered) {
        this.loginType = 'registerAndLogin'
        return this.goCaptcha(codeType.register, this.registerAndLogin)
      }
      if (this.loginType === 'forget') return this.goCaptcha(codeType.resetPsw, this.allowReset)
      return this.goCaptcha(codeType.login, this.loginByCode)
    },
    goCaptcha(purpose: number, use: (code: string) => Promise<CodeResult>) {
      return askSmsCode(this.$page, purpose, this.form.phone, use)
    },
    async loginByCode(code: string): Promise<CodeResult> {
      await this.login(this.form.phone, orgUtils.encryptStr(code), 'smsCode')
      return { isBack: true }
    },
    async register(code: string): Promise<CodeResult> {
      const { phone, password } = this.form
      const fields = orgUtils.encryptFields({ phone, name: phone, vcode: code, password, email: '' })
      await this.$d.api.org.register({ ...fields, version: 'v2' }, [], silent)
      this.loginType = 'psw'
      return { msg: '注册成功', isBack: true }
    },
    /** The login is in the cookies; the page that opens finds it by itself. */
    async registerAndLogin(code: string): Promise<CodeResult> {
      const fields = orgUtils.encryptFields({ phone: this.form.phone, vcode: code })
      await this.$d.api.org.registerAndLogin({ ...fields, version: 'v2' }, [], silent)
      this.entered = true
      this.$page.leave()
      const { url, params } = this.routeAfterLogin
      return url ? { needBackCaptcha: true, pageBackUrl: url, params, type: 'redirect' } : { isBack: true }
    },
    async allowReset(code: string): Promise<CodeResult> {
      this.vcode = code
      this.form.password = this.form.newPassword = ''
      return { isBack: true }
    },
    async resetPsw() {
      const { phone, password, newPassword } = this.form
      if (orgUtils.notValidPassword(password, this) || orgUtils.notValidPassword(newPassword, this)) return
      if (password !== newPassword) return this.$page.frame?.toast('两次输入密码不一致，请重新输入')
      await orgUtils.resetPsw(phone, password, this.vcode, this.logInAnew, this)
    },
    logInAnew() {
      this.$page.frame?.toast({ title: '重置密码成功，请重新登录', type: 'success' })
      this.loginType = 'psw'
    },
  },
})
