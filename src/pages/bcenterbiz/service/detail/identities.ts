import type { UserIdentity } from '@/http/groups/org'

/** An identity under which the service can be used. */
export interface Candidate extends UserIdentity {
  /** For the picker: several identities may have the same name. */
  label: string
  isUsed: boolean
}

export const postOf = ({ uniqueCode, mainPostName, mainDepName }: UserIdentity): string =>
  (uniqueCode ? mainPostName : mainDepName) || '暂无职务'

/** For "以…身份使用": name and department or post. */
export const describeIdentity = ({ name, mainDepName, mainPostName }: UserIdentity): string => `${name}${mainDepName || mainPostName || ''}`

const isOffered = ({ unitIdentityType }: UserIdentity) => !unitIdentityType || unitIdentityType.includes('STAFF')

/** Whether `used` contains the id at any depth, and not only as a part of a longer one. */
const containsId = (used: unknown, id: string) => (JSON.stringify(used) ?? '').split(/[^\w-]+/).includes(id)

/** The user as a private person, and as an employee of the current enterprise. */
export function candidatesOf(
  identities: UserIdentity[],
  unitCode: string | undefined,
  used: Record<string, unknown> | undefined,
  serviceId: string,
): Candidate[] {
  const offered = identities.filter(isOffered)
  return [offered.find(({ uniqueCode }) => !uniqueCode), offered.find(({ uniqueCode }) => uniqueCode && uniqueCode === unitCode)]
    .filter((identity) => identity !== undefined)
    .map((identity) => ({
      ...identity,
      label: `${identity.name}-${identity.uniqueCode ? postOf(identity) : '个人'}`,
      isUsed: containsId(used?.[identity.mainIdentityId], serviceId),
    }))
}

type ByService = Record<string, UserIdentity>
type Choices = Record<string, ByService>

/** The identity that was last used for a service in an enterprise; undefined if it can't be used any more. */
export const findRemembered = (
  choices: Choices | undefined,
  unitCode = '',
  serviceId: string,
  candidates: Candidate[],
): Candidate | undefined => {
  const last = choices?.[unitCode]?.[serviceId]
  return last && candidates.find(({ mainIdentityId, isUsed }) => isUsed && mainIdentityId === last.mainIdentityId)
}

export const rememberIdentity = (choices: Choices | undefined, unitCode = '', serviceId: string, identity: UserIdentity): Choices => ({
  ...choices,
  [unitCode]: { ...choices?.[unitCode], [serviceId]: identity },
})
