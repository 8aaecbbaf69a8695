// Measures the built app in a headless Chromium whose processor is slowed four times; every figure is the median of several runs.
//   npm run bench            all rows
//   npm run bench -- list    the rows whose name holds "list"
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { build, createServer } from 'vite'
import { findChromium } from './chromium.mjs'
import { rows } from './bench/rows.mjs'

const folder = 'node_modules/.bench'
const types = { js: 'text/javascript', css: 'text/css', html: 'text/html', svg: 'image/svg+xml', json: 'application/json' }
const wanted = process.argv[2] ?? ''
const runs = 5

if (!process.env.KEEP_BUILD) await build({ mode: 'bench', logLevel: 'error', build: { outDir: folder, emptyOutDir: true } })

/** The built files before everything else; the sandbox answers as in development. */
const builtApp = {
  name: 'built-app',
  enforce: 'pre',
  configureServer({ middlewares }) {
    middlewares.use((request, response, next) => {
      const path = new URL(request.url, 'http://app').pathname
      if (path.startsWith('/kolt_')) return next()
      try {
        const file = path === '/' ? '/index.html' : decodeURI(path)
        response.setHeader('content-type', types[file.split('.').at(-1)] ?? 'application/octet-stream')
        response.end(readFileSync(join(folder, file)))
      } catch {
        next()
      }
    })
  },
}

process.env.NODE_ENV = 'development'
const server = await createServer({ plugins: [builtApp], server: { port: 0, hmr: false, watch: null }, logLevel: 'error' })
await server.listen()
const address = server.resolvedUrls.local[0]
const browser = await chromium.launch({ executablePath: findChromium() })

async function once(row) {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    reducedMotion: 'reduce',
    extraHTTPHeaders: { 'x-sandbox': crypto.randomUUID() },
  })
  context.setDefaultTimeout(30_000)
  const page = await context.newPage()
  const cdp = await context.newCDPSession(page)
  await cdp.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  try {
    return await row.measure({ page, address, folder, top: () => page.locator('.page:not(.covered)') })
  } finally {
    await context.close()
  }
}

for (const row of rows.filter(({ name }) => name.includes(wanted))) {
  try {
    const figures = []
    for (let run = 0; run < (row.runs ?? runs); run++) figures.push(await once(row))
    const median = figures.sort((a, b) => a - b)[Math.floor(figures.length / 2)]
    const figure = median < 10 ? median.toFixed(2) : String(Math.round(median))
    const aim = row.aim ? `aim ${row.aim}` : ''
    console.log(`${median > row.aim ? '! ' : '  '}${row.name.padEnd(76)} ${figure.padStart(7)} ${row.unit.padEnd(5)} ${aim}`)
  } catch (failure) {
    console.log(`? ${row.name.padEnd(76)} ${failure.message.split('\n')[0]}`)
  }
}

await browser.close()
await server.close()
