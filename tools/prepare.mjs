// Brings what a fresh clone lacks: the packages, the list of component types and, with --browser, a Chromium for the tests.
import { execSync } from 'node:child_process'
import { existsSync, statSync } from 'node:fs'
import { findChromium } from './chromium.mjs'

const run = (command) => execSync(command, { stdio: 'inherit' })
const time = (file) => (existsSync(file) ? statSync(file).mtimeMs : 0)

if (!existsSync('node_modules/.package-lock.json')) run('npm ci')
else if (time('package-lock.json') > time('node_modules/.package-lock.json')) run('npm install')

const { writeComponentTypes } = await import('./components.mjs')
writeComponentTypes()

if (process.argv.includes('--browser') && !findChromium()) {
  console.log('No Chromium found; installing one for the browser tests …')
  const sudo = process.getuid?.() === 0 ? '' : 'sudo -n '
  try {
    run(`${sudo}apt-get update -q && ${sudo}apt-get install -y -q chromium fonts-noto-cjk`)
  } catch {
    run('npx playwright-core install chromium')
  }
}
