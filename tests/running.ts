import { inject } from 'vitest'
import type { Running } from './server'

const answer = await fetch(inject('door'))
if (!answer.ok) throw new Error(await answer.text())

/** The app with its sandbox, and the browser for it: whoever imports this has them started. */
export const { address, browser } = (await answer.json()) as Running
