import { getEnums, type EnumName } from '@/utils/enums'
import type { UnitInfo } from './application'

const enums = [
  ['unitNature', 'OrgUnitNatureEnum'],
  ['unitSubType', 'OrgUnitUnitSubtypeEnum'],
  ['unitIndustry', 'OrgUnitIndustryEnum'],
] as const satisfies [string, EnumName][]

/** Groups of options that apply to enterprises. */
const groups = ['盈利组织', '非盈利组织']

/** Adds the labels to the keys of an earlier application. They are submitted with the next one. */
export async function fillLabels(unit: UnitInfo, caller: { $d: HelperObject }): Promise<void> {
  const stored = enums.filter(([field]) => unit[field])
  const fillLabel = async ([field, enumeration]: (typeof enums)[number]) => {
    const entries = await getEnums(enumeration, caller)
    const entry = entries.find(({ key, belong }) => key === String(unit[field]) && (belong === undefined || groups.includes(belong)))
    if (entry) unit[`${field}Label`] = entry.name
  }
  await Promise.allSettled(stored.map(fillLabel))
}
