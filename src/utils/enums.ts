import { noOverlay } from '@/http/endpoints'
import type { EnumPair } from '@/http/groups/others'

const month = 30 * 24 * 3600_000

/** The server's classes, with their enumerations. */
const enumsByClass = {
  'base.AppBaseConstants$': ['BooleanFlagEnum', 'OrgNextCodeEnum'],
  'purview.PurviewConstants$': ['AuthenticationTypeEnum'],
  'base.utils.sms.ShortMessageEnum$': ['SMSBizType'],
  'enterprise.EnterpriseConstants$': ['OrgStructFeaRankEnum'],
  'biz.BizConstants$': ['BizDataDefinitionSupportEnum'],
  'orgengine.': ['OrgEngineConstants$GroupResourceEnum'],
  'orgengine.OrgEngineConstants$': [
    'OrgUnitIndustryEnum',
    'OrgUnitNatureEnum',
    'OrgIdentityIdentityStateEnum',
    'OrgPersonSexEnum',
    'OrgPersonLicenseTypeEnum',
    'OrgUnitLicenseTypeEnum',
    'OrgUnitUnitSubtypeEnum',
    'OrgUnitUnitSubtypeSpecialEnum',
    'OrgUnitAccountLicenseBankEnum',
    'OrgPersonOccupationEnum',
    'OrgIntentionEnum',
    'OrgPersonDegreeEnum',
    'OrgPersonHobbyEnum',
    'PersonWorderEnum',
    'AddressNatureEnum',
  ],
} as const

export type EnumName = (typeof enumsByClass)[keyof typeof enumsByClass][number]

const classNames = Object.fromEntries(
  Object.entries(enumsByClass).flatMap(([holder, names]) => names.map((name) => [name, `com.kolt.app.${holder}${name}`])),
) as Record<EnumName, string>

/** Keys are selected, compared and sent as texts, even numbers. */
export const withTextKeys = (entries: EnumPair[] = []): EnumPair[] => entries.map((entry) => ({ ...entry, key: String(entry.key) }))

/** The entries of a server enumeration; cached for 30 days. */
export async function getEnums(name: EnumName, { $d }: { $d: HelperObject }): Promise<EnumPair[]> {
  const entries = await $d.api.others.enums({}, [classNames[name]], { ...noOverlay, cache: true, cacheTime: month })
  return withTextKeys(entries)
}
