import { chromium } from 'playwright-core'
import type { TestProject } from 'vitest/node'
import { builtApp } from '../tools/built-app.mjs'
import { findChromium } from '../tools/chromium.mjs'

declare module 'vitest' {
  interface ProvidedContext {
    address: string
    browser: string
  }
}

/** One app with its sandbox and one browser for all journeys; each journey has records of its own. */
export default async function setup(project: TestProject) {
  const app = await builtApp()
  const browser = await chromium.launchServer({ executablePath: findChromium() })
  project.provide('address', app.resolvedUrls!.local[0]!)
  project.provide('browser', browser.wsEndpoint())
  return async () => {
    await browser.close()
    await app.close()
  }
}
