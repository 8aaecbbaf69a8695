import type { ImContactLetters, ImContactNode, ImContactPerson, ImContactsSnapshot } from '@/http/groups/im'
import { includesText } from '@/utils/texts'

export interface ImLetterGroup {
  key: string
  list: ImContactPerson[]
}

export const letterGroups = (persons: ImContactLetters = {}): ImLetterGroup[] =>
  Object.entries(persons).flatMap(([key, list]) => (list ? { key, list } : []))

export const matches = ({ name }: ImContactPerson, text: string): boolean => includesText(name, text)

/** Only those who fit. */
export const filterGroups = (groups: ImLetterGroup[], fits: (person: ImContactPerson) => boolean): ImLetterGroup[] =>
  groups.flatMap(({ key, list }) => {
    const found = list.filter(fits)
    return found.length ? { key, list: found } : []
  })

/** Only those of that name; all without one. */
export const searchGroups = (groups: ImLetterGroup[], text: string): ImLetterGroup[] =>
  filterGroups(groups, (person) => matches(person, text))

const peopleOf = ({ persons = {} }: Pick<ImContactNode, 'persons'>): ImContactPerson[] =>
  Object.values(persons).flatMap((list) => list ?? [])
const withBelow = (nodes: ImContactNode[] = []): ImContactNode[] => nodes.flatMap((node) => [node, ...withBelow(node.deps)])

/** Gives everybody who shares his name with others the departments by which they are told apart. */
export function distinguishNamesakes(directory: ImContactsSnapshot): ImContactsSnapshot {
  const all = [directory, ...withBelow(directory.orgs)].flatMap(peopleOf)
  const numbers = new Map<string, Set<string>>()
  for (const { name, phone } of all) numbers.set(name, (numbers.get(name) ?? new Set()).add(phone))
  const departments = new Map<string, string[]>()
  for (const { deps } of directory.orgs ?? []) {
    // Who stands in a department and in one below it belongs to that one.
    const places = new Map(withBelow(deps).flatMap((node) => peopleOf(node).map(({ phone }) => [phone, node.name])))
    for (const [phone, name] of places) departments.set(phone, [...(departments.get(phone) ?? []), name])
  }
  for (const person of all) if (numbers.get(person.name)!.size > 1) person.department = departments.get(person.phone)?.join('、')
  return directory
}

/** What stands in place of a missing picture. */
export function initialsOf(name = ''): string {
  if (/^[a-z]+$/i.test(name)) return name[0]!
  return [...name].slice(-2).join('')
}

/** How a level was reached: an organisation, a department from the block of organisations, or one from a level. */
export type LevelCode = '0' | '1' | '2'

export interface Level {
  title: string
  code: LevelCode
  /** Whose departments and people are shown. */
  node: ImContactNode
  parent?: ImContactNode
  /** Reached by the way back, so that only the parent is named there. */
  isOneLeval: boolean
}

export const levelOf = (node: ImContactNode, code: LevelCode, parent?: ImContactNode): Level => ({
  title: node.name,
  code,
  node,
  parent,
  isOneLeval: false,
})

/** The level above, as the way back shows it. */
export const levelAbove = ({ code, parent }: Level & { parent: ImContactNode }): Level => ({
  title: parent.name,
  code,
  node: parent,
  parent,
  isOneLeval: true,
})

/** Two people may have one name, not one number. */
export const toggled = (chosen: ImContactPerson[], person: ImContactPerson): ImContactPerson[] =>
  chosen.some(({ phone }) => phone === person.phone) ? chosen.filter(({ phone }) => phone !== person.phone) : [...chosen, person]

export const toggledId = (ids: string[], id: string): string[] => (ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id])
