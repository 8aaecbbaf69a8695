import type { Tenant } from '../forms/fields'
import { people } from '../people'
import type { Membership } from '../records'
import type { AssigneeRule } from './flow'

const staffOf = ({ world, unit }: Tenant): Membership[] =>
  people(world).memberships.filter((membership) => membership.unit === unit.id && membership.roles.length > 0)
const headsOf = (tenant: Tenant, except: Membership): Membership[] =>
  staffOf(tenant).filter((membership) => membership !== except && membership.roles.includes('主管'))
/** If a rule finds no assignee: another head, else another employee, else the starter. */
const fallbackAssignees = (tenant: Tenant, starter: Membership): Membership[] => {
  const others = [...headsOf(tenant, starter), ...staffOf(tenant).filter((membership) => membership !== starter)]
  return [others[0] ?? starter]
}

/** The head of the starter's department, or of the nearest one above that has a head. */
export const departmentHead: AssigneeRule = {
  role: '部门主管',
  find(tenant, starter) {
    const { departments } = people(tenant.world)
    const heads = headsOf(tenant, starter)
    let department: string | undefined = starter.department
    while (department) {
      const own = heads.filter((membership) => membership.department === department)
      if (own.length) return own.slice(0, 1)
      department = departments.find(({ id }) => id === department)?.parent
    }
    return fallbackAssignees(tenant, starter)
  },
}

/** The people in these posts. */
export const holdersOfPosts = (...posts: string[]): AssigneeRule => ({
  role: posts.join('/'),
  find(tenant, starter) {
    const allPosts = people(tenant.world).posts
    const holding = posts.flatMap((post) =>
      staffOf(tenant).filter((membership) => allPosts.find(({ id }) => id === membership.post)?.name === post),
    )
    return holding.length ? holding : fallbackAssignees(tenant, starter)
  },
})

/** The members of these departments, or the enterprise's heads if there are none. */
export const membersOfDepartments = (...names: string[]): AssigneeRule => ({
  role: `${names.join('/')}员工`,
  find(tenant, starter) {
    const { departments } = people(tenant.world)
    const ids = departments.filter(({ unit, name }) => unit === tenant.unit.id && names.includes(name)).map(({ id }) => id)
    const found = [staffOf(tenant).filter((membership) => ids.includes(membership.department)), headsOf(tenant, starter)]
    return found.find((memberships) => memberships.length) ?? fallbackAssignees(tenant, starter)
  },
})

export const starter: AssigneeRule = { role: '发起人', find: (_, membership) => [membership] }
