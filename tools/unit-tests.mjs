// Runs the tests that need no browser: those that import neither tests/phone.ts nor tests/test-servers.ts.
import { readdirSync, readFileSync } from 'node:fs'
import { startVitest } from 'vitest/node'

const files = readdirSync('tests')
  .filter((name) => name.endsWith('.test.ts'))
  .map((name) => `tests/${name}`)
  .filter((file) => !/from '\.\/(phone|test-servers)'/.test(readFileSync(file, 'utf8')))
const vitest = await startVitest('test', files, { run: true })
await vitest.close()
