import { defineComponent } from 'vue'
import type { SoterMode } from '@/shell/biometrics'
import { toast } from '@/shell/notices'
import { orgUtils } from '@/utils/org'
import { loginRequest } from './login-request'

/** Login by face or fingerprint, for the only account on the phone that has it switched on. */
export const biometricLogin = defineComponent({
  mixins: [loginRequest],
  data: () => ({
    soterEnrolled: false,
    curSoterMode: undefined as SoterMode | undefined,
  }),
  computed: {
    soterModeName(): string {
      return orgUtils.getSoterModeName(this.curSoterMode)
    },
  },
  async onLoad() {
    const { supportMode, isEnrolled } = await orgUtils.checkSoterEnrolled()
    this.curSoterMode = supportMode[0]
    if (!this.curSoterMode) return
    this.soterEnrolled = isEnrolled
    if (!isEnrolled) toast(`请在系统设置中开启${this.soterModeName}`)
    else if (this.vSoterMode.phone) await this.recogniseUser()
  },
  methods: {
    async logInIfEnabled(isAgreed: boolean) {
      if (!isAgreed) toast('请先勾选协议')
      else if (!this.vSoterMode.phone) toast(`请在“设置”中开启${this.soterModeName}`)
      else await this.recogniseUser()
    },
    recogniseUser() {
      return this.attempt(async () => {
        const { phone } = this.vSoterMode
        const errCode = await orgUtils.startSoterAuthentication()
        if (errCode) return this.reportFailure(orgUtils.getErrorMsg4SoterAuthFail(errCode))
        const credential = this.vEnrolledUsers[phone]?.password
        if (!credential) return this.reportFailure('未知原因')
        await this.login(phone, credential, 'password').catch(() => this.reportFailure('未知原因'))
      })
    },
    reportFailure(reason: string) {
      toast(`登录失败，${reason}。请用其他登录方式`)
    },
  },
})
