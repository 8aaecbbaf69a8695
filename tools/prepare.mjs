// Prepares a fresh clone: the packages, the list of component types and, with --browser, a Chromium for the tests.
import { execSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { findChromium } from './chromium.mjs'

function end(message) {
  console.error(message)
  process.exit(1)
}

const { node } = JSON.parse(readFileSync('package.json', 'utf8')).engines
/**
 * Compares major and minor as numbers and ignores the patch: with `>=22.12`, 22.9 is refused
 * although "9" sorts after "12" as text. The setting must have the form `>=major.minor`.
 */
const [[major, minor], [minMajor, minMinor]] = [process.versions.node, node.replace('>=', '')].map((it) => it.split('.').map(Number))
if (major < minMajor || (major === minMajor && minor < minMinor))
  end(`Node.js ${node.replace('>=', '')} or later is needed; this is ${process.versions.node}.`)

const run = (command) => execSync(command, { stdio: 'inherit' })

const mark = 'node_modules/.prepared'
const lockHash = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex')
// The mark lies in `node_modules` and disappears with it. It is written after npm succeeds, as a
// failing command throws, so a broken installation is tried again.
if (!existsSync(mark) || readFileSync(mark, 'utf8') !== lockHash) {
  run(existsSync('node_modules') ? 'npm install' : 'npm ci')
  rmSync(mark, { force: true })
  writeFileSync(mark, lockHash)
}

const { writeComponentTypes } = await import('./components.mjs')
// Follows the installation, because the list includes components found in `node_modules/vant`.
writeComponentTypes()

if (process.argv.includes('--browser') && !findChromium()) {
  console.log('No Chromium found; installing one for the browser tests …')
  // With `-n`, sudo fails instead of asking for a password, which leads on to the download by
  // Playwright.
  const sudo = process.getuid?.() === 0 ? '' : 'sudo -n '
  try {
    run(`${sudo}apt-get update -q && ${sudo}apt-get install -y -q chromium-headless-shell fonts-noto-cjk`)
  } catch {
    try {
      run('npx playwright-core install chromium')
    } catch {
      end('No browser could be installed. Install Chromium, or name one that is there: CHROMIUM=/path/to/chromium')
    }
  }
}
