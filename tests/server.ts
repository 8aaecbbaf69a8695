import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { chromium } from 'playwright-core'
import type { TestProject } from 'vitest/node'
import { builtApp } from '../tools/built-app.mjs'
import { findChromium } from '../tools/chromium.mjs'

declare module 'vitest' {
  interface ProvidedContext {
    launcher: string
  }
}

export interface TestServers {
  /** The address of the app and its sandbox. */
  address: string
  browser: string
}

async function start() {
  const [app, browser] = await Promise.all([builtApp(), chromium.launchServer({ executablePath: findChromium() })])
  const servers: TestServers = { address: app.resolvedUrls!.local[0]!, browser: browser.wsEndpoint() }
  return { servers, stop: () => Promise.all([browser.close(), app.close()]) }
}

/** One app with its sandbox and one browser for all test files. They start with the first file that needs them. */
export default async function setup(project: TestProject) {
  let started: ReturnType<typeof start> | undefined
  const launcher = createServer((_, response) => {
    started ??= start()
    started.then(
      ({ servers }) => response.end(JSON.stringify(servers)),
      (failure: Error) => response.writeHead(500).end(failure.stack),
    )
  }).listen(0, 'localhost')
  await once(launcher, 'listening')
  project.provide('launcher', `http://localhost:${(launcher.address() as AddressInfo).port}`)
  return async () => {
    launcher.close()
    await (await started)?.stop()
  }
}
