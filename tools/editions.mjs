import { readdirSync } from 'node:fs'

/** The names of all editions: the values for EDITION. */
export const editions = readdirSync('src/edition')
  .map((file) => file.replace(/\.ts$/, ''))
  .filter((name) => !['index', 'record'].includes(name))

/** The message about an unknown name, or `false`. */
export const editionFault = (name) => !editions.includes(name) && `EDITION: there is none called "${name}"; choose ${editions.join(', ')}`
