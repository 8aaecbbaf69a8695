import { inject } from 'vitest'
import type { TestServers } from './server'

const response = await fetch(inject('launcher'))
if (!response.ok) throw new Error(await response.text())

/** The app with its sandbox, and the browser. Importing this file starts them. */
export const { address, browser } = (await response.json()) as TestServers
