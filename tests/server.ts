import { chromium } from 'playwright-core'
import { createServer } from 'vite'
import type { TestProject } from 'vitest/node'
import { findChromium } from '../tools/chromium.mjs'

declare module 'vitest' {
  interface ProvidedContext {
    address: string
    browser: string
  }
}

/** One app with its sandbox and one browser for all journeys; each journey has records of its own. */
export default async function setup(project: TestProject) {
  // As users get it: under "test" the control kit gives every field the same id.
  process.env.NODE_ENV = 'development'
  const app = await createServer({ server: { port: 0, hmr: false, watch: null }, logLevel: 'error' })
  await app.listen()
  const browser = await chromium.launchServer({ executablePath: findChromium() })
  // The first page waits until the whole app is compiled.
  const first = await chromium.connect(browser.wsEndpoint())
  await (await first.newPage()).goto(`${app.resolvedUrls!.local[0]!}#kit`, { timeout: 0 })
  await first.close()
  project.provide('address', app.resolvedUrls!.local[0]!)
  project.provide('browser', browser.wsEndpoint())
  return async () => {
    await browser.close()
    await app.close()
  }
}
