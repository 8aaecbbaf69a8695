/*
 * Builds the caller's contact directory from the people records and answers with it only if it
 * differs from the copy the client already has. `directoryOf` nests departments within
 * organisations, and `groupByLetter` sorts the people of each node under pinyin initials. The
 * handler hashes the result, so the same records must always serialise in the same order.
 */
import { createHash } from 'node:crypto'
import type { ImContactLetters, ImContactNode, ImContactPerson, ImContactsSnapshot } from '../../src/http/groups/im'
import type { HandlersFor, Call } from '../core'
import { externalResources, people } from '../people'

const byPinyin = new Intl.Collator('zh-Hans-CN-u-co-pinyin')
/** The first character of each letter in pinyin order. */
const firstCharacters = [...'阿八嚓哒妸发旮哈讥咔垃妈拏噢妑七呥仨他屲夕丫帀']
/**
 * Runs parallel to `firstCharacters`, index by index, so both must keep the same length. I, U and
 * V are absent because no pinyin syllable starts with them.
 */
const letters = [...'ABCDEFGHJKLMNOPQRSTWXYZ']

function letterOf(name: string): string {
  const first = name[0]!
  if (/[a-z]/i.test(first)) return first.toUpperCase()
  // The last boundary character that doesn't sort after the name's first character gives the
  // letter: 李 comes after 垃 (index 10) and before 妈, so it gets `letters[10]`, 'L'.
  return /\p{Script=Han}/u.test(first) ? letters[firstCharacters.findLastIndex((it) => byPinyin.compare(it, first) <= 0)]! : '#'
}

function groupByLetter(persons: ImContactPerson[]): ImContactLetters {
  const personsByLetter: ImContactLetters = {}
  // Walking the alphabet fixes the key order, with '#' last, and leaves out letters without
  // people.
  for (const letter of 'ABCDEFGHIJKLMNOPQRSTUVWXYZ#') {
    const members = persons.filter(({ name }) => letterOf(name) === letter)
    if (members.length) personsByLetter[letter] = members.sort((a, b) => byPinyin.compare(a.name, b.name))
  }
  return personsByLetter
}

/** All colleagues of the caller, by organisation and department. */
function directoryOf(call: Call) {
  const { units, persons, departments, memberships } = people(call.world)
  const { origin } = new URL(call.request.url)
  const ownUnits = new Set(
    memberships.filter((it) => it.person === call.person.id && !units.find(({ id }) => id === it.unit)!.disabled).map(({ unit }) => unit),
  )
  // Shares one contact object among all the groups in which a person appears.
  const contactsById = new Map<string, ImContactPerson>()
  const contactOf = (id: string): ImContactPerson => {
    const { name, phone, logo } = persons.find((person) => person.id === id)!
    const companyNames = units
      .filter((unit) => ownUnits.has(unit.id) && memberships.some((it) => it.person === id && it.unit === unit.id))
      .map((it) => it.name)
    // Depends on the last digit of the phone number: 0, 3, 6 and 9 give no picture, the others do.
    const hasPicture = Number(phone.at(-1)) % 3 > 0
    const contact = {
      name,
      phone,
      companyNames,
      company: companyNames[0],
      ...(hasPicture && { headUrl: `${origin}/kolt_rest/space/${logo}` }),
    }
    contactsById.set(id, contact)
    return contact
  }
  // The Set lists a person once even if several of their memberships pass the test.
  const findContacts = (test: (membership: (typeof memberships)[number]) => boolean) =>
    groupByLetter(
      [...new Set(memberships.filter((membership) => ownUnits.has(membership.unit) && test(membership)).map(({ person }) => person))].map(
        (id) => contactsById.get(id) ?? contactOf(id),
      ),
    )
  // Without `parent` this selects the top-level departments. Skipping the external department also
  // skips its subtree, though its people still appear in the organisation's full list.
  const departmentNodes = (unit: string, parent?: string): ImContactNode[] =>
    departments
      .filter((it) => it.unit === unit && it.parent === parent && it.name !== externalResources)
      .map(({ id, name }) => ({ name, deps: departmentNodes(unit, id), persons: findContacts(({ department }) => department === id) }))
  const orgs = units
    .filter(({ id }) => ownUnits.has(id))
    .map(({ id, name }): ImContactNode => ({ name, deps: departmentNodes(id), persons: findContacts(({ unit }) => unit === id) }))
  return { orgs, persons: findContacts(() => true) }
}

export default {
  'GET /im/contacts': (call): ImContactsSnapshot => {
    const directory = directoryOf(call)
    const md5 = createHash('md5').update(JSON.stringify(directory)).digest('hex')
    // On a match the directory is left out and the client keeps what it has.
    return md5 === call.fields.md5 ? { md5, change: false } : { md5, change: true, ...directory }
  },
} satisfies HandlersFor<'im'>
