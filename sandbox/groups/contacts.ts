import { createHash } from 'node:crypto'
import type { ImContactLetters, ImContactNode, ImContactPerson, ImContactsSnapshot } from '../../src/http/groups/im'
import type { HandlersFor, Call } from '../core'
import { externalResources, people } from '../people'

const byPinyin = new Intl.Collator('zh-Hans-CN-u-co-pinyin')
/** The first character of each letter in pinyin order. */
const firsts = [...'阿八嚓哒妸发旮哈讥咔垃妈拏噢妑七呥仨他屲夕丫帀']
const letters = [...'ABCDEFGHJKLMNOPQRSTWXYZ']

function letterOf(name: string): string {
  const first = name[0]!
  if (/[a-z]/i.test(first)) return first.toUpperCase()
  return /\p{Script=Han}/u.test(first) ? letters[firsts.findLastIndex((it) => byPinyin.compare(it, first) <= 0)]! : '#'
}

function byLetter(persons: ImContactPerson[]): ImContactLetters {
  const all: ImContactLetters = {}
  for (const letter of 'ABCDEFGHIJKLMNOPQRSTUVWXYZ#') {
    const members = persons.filter(({ name }) => letterOf(name) === letter)
    if (members.length) all[letter] = members.sort((a, b) => byPinyin.compare(a.name, b.name))
  }
  return all
}

/** All colleagues of the caller, by organisation and department. */
function directoryOf(call: Call) {
  const { units, persons, departments, memberships } = people(call.world)
  const { origin } = new URL(call.request.url)
  const own = new Set(
    memberships.filter((it) => it.person === call.person.id && !units.find(({ id }) => id === it.unit)!.disabled).map(({ unit }) => unit),
  )
  const known = new Map<string, ImContactPerson>()
  const contactOf = (id: string): ImContactPerson => {
    const { name, phone, logo } = persons.find((person) => person.id === id)!
    const companyNames = units
      .filter((unit) => own.has(unit.id) && memberships.some((it) => it.person === id && it.unit === unit.id))
      .map((it) => it.name)
    const hasPicture = Number(phone.at(-1)) % 3 > 0
    const contact = {
      name,
      phone,
      companyNames,
      company: companyNames[0],
      ...(hasPicture && { headUrl: `${origin}/kolt_rest/space/${logo}` }),
    }
    known.set(id, contact)
    return contact
  }
  const inside = (test: (membership: (typeof memberships)[number]) => boolean) =>
    byLetter(
      [...new Set(memberships.filter((membership) => own.has(membership.unit) && test(membership)).map(({ person }) => person))].map(
        (id) => known.get(id) ?? contactOf(id),
      ),
    )
  const below = (unit: string, parent?: string): ImContactNode[] =>
    departments
      .filter((it) => it.unit === unit && it.parent === parent && it.name !== externalResources)
      .map(({ id, name }) => ({ name, deps: below(unit, id), persons: inside(({ department }) => department === id) }))
  const orgs = units
    .filter(({ id }) => own.has(id))
    .map(({ id, name }): ImContactNode => ({ name, deps: below(id), persons: inside(({ unit }) => unit === id) }))
  return { orgs, persons: inside(() => true) }
}

export default {
  'GET /im/contacts': (call): ImContactsSnapshot => {
    const directory = directoryOf(call)
    const md5 = createHash('md5').update(JSON.stringify(directory)).digest('hex')
    return md5 === call.fields.md5 ? { md5, change: false } : { md5, change: true, ...directory }
  },
} satisfies HandlersFor<'im'>
