/*
 * Turns biometric login on or off and records in `vSoterMode` the phone number that it belongs to.
 * Turning it on first checks the system enrolment, then whether another account holds it, then
 * whether a password is stored; if not, `confirmPassword` and `checkPassword` come in between.
 * Both directions end in `authenticate`, the one place here that changes `vSoterMode`.
 */
import { defineComponent } from 'vue'
import { quiet } from '@/http/endpoints'
import type { SoterMode } from '@/shell/biometrics'
import { showToast, toast } from '@/shell/notices'
import { orgUtils } from '@/utils/org'
import { submitOnce } from '@/submit/submit-once'

/** Login by face or fingerprint, which only one account per phone can use. */
export const biometricSwitch = defineComponent({
  data: () => ({
    soterMode: undefined as SoterMode | undefined,
    /** A change is in progress. */
    soterModeChecking: false,
    /** The first use needs the password. */
    asksPassword: false,
    password: '',
  }),
  computed: {
    curPhone(): string {
      return this.vUserInfo.attributes?.phone ?? ''
    },
    soterModeTitle(): string {
      return orgUtils.getSoterModeName(this.soterMode)
    },
    soterModeChecked(): boolean {
      // Without a phone number `curPhone` is empty and the switch stays off, even if the stored
      // phone is empty too.
      return Boolean(this.curPhone) && this.vSoterMode.phone === this.curPhone
    },
  },
  async onReady() {
    this.soterMode = (await orgUtils.checkSoterEnrolled()).supportMode[0]
  },
  methods: {
    async setBiometric(on: boolean) {
      // Turning off needs no enrolment or password check, but still a successful authentication.
      if (!on) return this.authenticate(on)
      // The user may have just changed the system settings.
      this.soterModeChecking = true
      const { isEnrolled } = await orgUtils.checkSoterEnrolled()
      this.soterModeChecking = false
      const { curPhone, soterModeTitle, vSoterMode, vEnrolledUsers } = this
      if (!isEnrolled) return toast(`请在系统设置中开启${soterModeTitle}`)
      // An empty `vSoterMode` or the user's own number passes; only another number blocks.
      if (vSoterMode.phone && vSoterMode.phone !== curPhone) return toast(`${soterModeTitle}已经在其他账号中开启，请关闭后重试”`)
      if (vEnrolledUsers[curPhone]?.password) return this.authenticate(on)
      this.password = ''
      this.asksPassword = true
    },
    async confirmPassword() {
      if (!orgUtils.notValidPassword(this.password)) await submitOnce(this.$page, this.checkPassword, { readOnly: true })
    },
    async checkPassword() {
      const { curPhone, password } = this
      const isRight = await orgUtils.isPasswordAccepted(curPhone, password, this, quiet)
      // The user has closed the dialog.
      if (!this.asksPassword) return
      if (!isRight) return toast('密码错误')
      // The password is stored before `authenticate` runs and isn't taken back if that fails.
      orgUtils.updateEnrolledUserPsw(curPhone, orgUtils.encryptStr(password), this)
      this.asksPassword = false
      await this.authenticate(true)
    },
    async authenticate(on: boolean) {
      this.soterModeChecking = true
      const errCode = await orgUtils.startSoterAuthentication()
      this.soterModeChecking = false
      showToast({ title: (on ? '开启' : '关闭') + (errCode ? '失败' : '成功'), type: errCode ? 'error' : 'success' })
      // Any truthy error code leaves the store as it was, so `soterModeChecked` keeps its previous
      // value.
      if (!errCode) this.$d.setStore('vSoterMode', on ? { phone: this.curPhone } : {})
    },
  },
})
