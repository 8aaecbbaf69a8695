import type { ImContactLetters, ImContactNode, ImContactPerson, ImContactsSnapshot } from '@/http/groups/im'
import { includesText } from '@/utils/texts'

export interface ImLetterGroup {
  key: string
  list: ImContactPerson[]
}

export const letterGroups = (persons: ImContactLetters = {}): ImLetterGroup[] =>
  Object.entries(persons).flatMap(([key, list]) => (list ? { key, list } : []))

export const matches = ({ name }: ImContactPerson, text: string): boolean => includesText(name, text)

/** Also removes groups that become empty. */
export const filterGroups = (groups: ImLetterGroup[], fits: (person: ImContactPerson) => boolean): ImLetterGroup[] =>
  groups.flatMap(({ key, list }) => {
    const found = list.filter(fits)
    return found.length ? { key, list: found } : []
  })

/** Filters by a part of the name; an empty text keeps all. */
export const searchGroups = (groups: ImLetterGroup[], text: string): ImLetterGroup[] =>
  filterGroups(groups, (person) => matches(person, text))

const peopleOf = ({ persons = {} }: Pick<ImContactNode, 'persons'>): ImContactPerson[] =>
  Object.values(persons).flatMap((list) => list ?? [])
const withDescendants = (nodes: ImContactNode[] = []): ImContactNode[] => nodes.flatMap((node) => [node, ...withDescendants(node.deps)])

/** Adds the departments to people who share their name with others. */
export function distinguishNamesakes(directory: ImContactsSnapshot): ImContactsSnapshot {
  const all = [directory, ...withDescendants(directory.orgs)].flatMap(peopleOf)
  const numbers = new Map<string, Set<string>>()
  for (const { name, phone } of all) numbers.set(name, (numbers.get(name) ?? new Set()).add(phone))
  const departments = new Map<string, string[]>()
  for (const { deps } of directory.orgs ?? []) {
    // People who are listed in a department and in one below it belong to the lower one.
    const departmentByPhone = new Map(withDescendants(deps).flatMap((node) => peopleOf(node).map(({ phone }) => [phone, node.name])))
    for (const [phone, name] of departmentByPhone) departments.set(phone, [...(departments.get(phone) ?? []), name])
  }
  for (const person of all) if (numbers.get(person.name)!.size > 1) person.department = departments.get(person.phone)?.join('、')
  return directory
}

/** Shown instead of a missing picture. */
export function initialsOf(name = ''): string {
  if (/^[a-z]+$/i.test(name)) return name[0]!
  return [...name].slice(-2).join('')
}

/** "0": an organisation; "1": a department from the list of organisations; "2": a department from a level. */
export type LevelCode = '0' | '1' | '2'

export interface Level {
  title: string
  code: LevelCode
  /** The level shows its departments and people. */
  node: ImContactNode
  parent?: ImContactNode
  /** Reached by going back: the breadcrumb names only the parent. */
  isOneLeval: boolean
}

export const levelOf = (node: ImContactNode, code: LevelCode, parent?: ImContactNode): Level => ({
  title: node.name,
  code,
  node,
  parent,
  isOneLeval: false,
})

/** The parent as a level, for going back. */
export const levelAbove = ({ code, parent }: Level & { parent: ImContactNode }): Level => ({
  title: parent.name,
  code,
  node: parent,
  parent,
  isOneLeval: true,
})

/** Compares phone numbers, because two people may have the same name. */
export const toggled = (chosen: ImContactPerson[], person: ImContactPerson): ImContactPerson[] =>
  chosen.some(({ phone }) => phone === person.phone) ? chosen.filter(({ phone }) => phone !== person.phone) : [...chosen, person]

export const toggledId = (ids: string[], id: string): string[] => (ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id])
