import { execSync } from 'node:child_process'
import { existsSync } from 'node:fs'

/** The first one opens no window and is three times as fast. */
const names = ['chromium-headless-shell', 'chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'chrome']

/** The browser for tests and measurements: the setting CHROMIUM, else one on the PATH, else one that playwright-core downloaded. */
export function findChromium() {
  if (process.env.CHROMIUM) return process.env.CHROMIUM
  for (const name of names) {
    try {
      return execSync(`command -v ${name}`, { stdio: ['ignore', 'pipe', 'ignore'] })
        .toString()
        .trim()
    } catch {
      // Tries the next name.
    }
  }
  return downloaded()
}

function downloaded() {
  try {
    const path = execSync(`node -e "console.log(require('playwright-core').chromium.executablePath())"`, {
      stdio: ['ignore', 'pipe', 'ignore'],
    })
    return existsSync(path.toString().trim()) ? path.toString().trim() : undefined
  } catch {
    return undefined
  }
}
