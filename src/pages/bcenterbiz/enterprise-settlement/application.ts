import { reactive } from 'vue'
import { documentPhoto, type DocumentPhoto } from '@/components/document-photo/photo'
import type { Rule, Rules, Trigger } from '@/corvex-ui/components/d-form/rules'
import { platformSystemid } from '@/http/common'
import { checkBusinessLicense, identityCodeValid, personName, test } from '@/utils/checks'
import { spaceAddress } from '@/utils/space'
import { bareCode, bareName } from '@/utils/texts'

const emptyUnit = () => ({
  unitLogo: '',
  unitName: '',
  unitLicenseType: 'UnifiedSocialCreditCode',
  unitLicenseNo: '',
  unitNature: '',
  unitSubType: '',
  unitIndustry: '',
  unitNatureLabel: '',
  unitSubTypeLabel: '',
  unitIndustryLabel: '',
})
export const emptyPerson = () => ({
  legalEntityName: '',
  legalEntityLicenseType: 'IDCard',
  legalEntityUniqueCode: '',
  legalEntityEmail: '',
  legalEntityPhone: '',
})
export type UnitInfo = ReturnType<typeof emptyUnit>
export type LegalEntity = ReturnType<typeof emptyPerson>

export interface Application {
  unitInfo: UnitInfo
  legalEntity: LegalEntity
  /** The application names a legal person. */
  openChecked: boolean
  licence: DocumentPhoto
  card: DocumentPhoto
}

/** Photos and the logo are uploaded to the platform's file space, because a new enterprise has none yet. */
export const uploadAddress = spaceAddress(platformSystemid)

export function newApplication($d: HelperObject): Application {
  const action = () => uploadAddress
  const application: Application = reactive({
    unitInfo: emptyUnit(),
    legalEntity: emptyPerson(),
    openChecked: false,
    licence: documentPhoto({
      $d,
      action,
      ocrType: '营业执照',
      line: ({ name, regNum }) => name || regNum,
      take: ({ name = '', regNum = '' }) => Object.assign(application.unitInfo, { unitName: name, unitLicenseNo: bareCode(regNum) }),
    }),
    card: documentPhoto({
      $d,
      action,
      ocrType: '身份证',
      line: ({ name, num }) => name || num,
      take: ({ name = '', num = '' }) =>
        Object.assign(application.legalEntity, { legalEntityName: bareName(name), legalEntityUniqueCode: bareCode(num) }),
    }),
  })
  return application
}

/** Fills in an earlier application that the server has stored. */
export function fillFromStored({ unitInfo, legalEntity }: Application, stored: Record<string, unknown>): void {
  for (const record of [unitInfo, legalEntity] as Record<string, unknown>[])
    for (const name of Object.keys(record)) if (stored[name]) record[name] = stored[name]
}

/** The legal person is submitted as the manager, too. */
export function withManager({ unitInfo, legalEntity }: Application): Record<string, string> {
  const manager = Object.entries(legalEntity).map(([name, value]) => [name.replace('legalEntity', 'manager'), value])
  return { ...unitInfo, ...legalEntity, ...Object.fromEntries(manager) }
}

const allTriggers: Trigger[] = ['change', 'blur']
const required = (message: string): Rule => ({ required: true, message, trigger: allTriggers })
const validateOnBlur = (message: string, passes: (text: string) => boolean): Rule => ({
  message,
  trigger: 'blur',
  validator: (_, text) => passes(text),
})

const unitRules: Rules = {
  unitName: required('请输入企业名称'),
  unitLicenseNo: [required('请输入证件号码'), validateOnBlur('请输入正确的社会统一信用代码', checkBusinessLicense)],
}
const personRules: Rules = {
  legalEntityName: [required('请输入法人姓名'), { pattern: personName, message: '法人姓名只能是中文或英文', trigger: allTriggers }],
  legalEntityUniqueCode: [required('请输入法人证件号码'), validateOnBlur('请输入正确的身份证号码', identityCodeValid)],
  legalEntityPhone: [required('请输入法人电话号码'), validateOnBlur('请输入正确的手机号码', test.mobile2)],
}

export const rulesFor = ({ openChecked }: Application): Rules => (openChecked ? { ...unitRules, ...personRules } : unitRules)

export function missingFields({ unitInfo, legalEntity, openChecked }: Application): string[] {
  const requiredFields: [label: string, text: string][] = [
    ['企业名称', unitInfo.unitName],
    ['社会统一信用代码', unitInfo.unitLicenseNo],
  ]
  if (openChecked)
    requiredFields.push(
      ['法人姓名', legalEntity.legalEntityName],
      ['法人证件号码', legalEntity.legalEntityUniqueCode],
      ['法人电话', legalEntity.legalEntityPhone],
    )
  return requiredFields.filter(([, text]) => !text).map(([label]) => label)
}
