import { readdirSync } from 'node:fs'

/** The names of all editions, as EDITION takes them. */
export const editions = readdirSync('src/edition')
  .map((file) => file.replace(/\.ts$/, ''))
  .filter((name) => !['index', 'record'].includes(name))

/** What is wrong with a name, or nothing. */
export const editionFault = (name) => !editions.includes(name) && `EDITION: there is none called "${name}"; choose ${editions.join(', ')}`
