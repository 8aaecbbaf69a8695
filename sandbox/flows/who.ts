import type { Place } from '../forms/fields'
import { people, type Seat } from '../people'
import type { Who } from './flow'

const staffOf = ({ world, unit }: Place): Seat[] => people(world).seats.filter((seat) => seat.unit === unit.id && seat.roles.length > 0)
const leadersOf = (place: Place, except: Seat): Seat[] => staffOf(place).filter((seat) => seat !== except && seat.roles.includes('主管'))
/** A small enterprise has its heads, or whoever else is there; in the end the starter decides himself. */
const anybody = (place: Place, starter: Seat): Seat[] => {
  const others = [...leadersOf(place, starter), ...staffOf(place).filter((seat) => seat !== starter)]
  return [others[0] ?? starter]
}

/** The head of the starter's department, else of the one above it, else of the enterprise. */
export const superior: Who = {
  role: '部门主管',
  find(place, starter) {
    const { departments } = people(place.world)
    const leaders = leadersOf(place, starter)
    let department: string | undefined = starter.department
    while (department) {
      const own = leaders.filter((seat) => seat.department === department)
      if (own.length) return own.slice(0, 1)
      department = departments.find(({ id }) => id === department)?.parent
    }
    return anybody(place, starter)
  },
}

/** Whoever holds one of these posts. */
export const holders = (...posts: string[]): Who => ({
  role: posts.join('/'),
  find(place, starter) {
    const known = people(place.world).posts
    const holding = posts.flatMap((post) => staffOf(place).filter((seat) => known.find(({ id }) => id === seat.post)?.name === post))
    return holding.length ? holding : anybody(place, starter)
  },
})

/** Everybody of these departments. */
export const members = (...names: string[]): Who => ({
  role: `${names.join('/')}员工`,
  find(place, starter) {
    const { departments } = people(place.world)
    const ids = departments.filter(({ unit, name }) => unit === place.unit.id && names.includes(name)).map(({ id }) => id)
    const found = [staffOf(place).filter((seat) => ids.includes(seat.department)), leadersOf(place, starter)]
    return found.find((seats) => seats.length) ?? anybody(place, starter)
  },
})

export const starter: Who = { role: '发起人', find: (_, seat) => [seat] }
