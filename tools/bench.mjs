// Measures the built app in a headless Chromium with a processor slowed down four times. Each value is the median of several runs.
//   npm run bench            all rows
//   npm run bench -- list    the rows whose name contains "list"
import { chromium } from 'playwright-core'
import { builtApp, folder } from './built-app.mjs'
import { findChromium } from './chromium.mjs'

const nameFilter = process.argv[2] ?? ''
const runs = 5
const areas = ['start', 'kit', 'office', 'chat', 'market', 'trading', 'rescue', 'oil']
const rows = (await Promise.all(areas.map((area) => import(`./bench/${area}.mjs`)))).flatMap((it) => it.rows)

const server = await builtApp()
const address = server.resolvedUrls.local[0]
const browser = await chromium.launch({ executablePath: findChromium() })

async function once(row) {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    reducedMotion: 'reduce',
    // The rows add scripts to measure.
    bypassCSP: true,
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

for (const row of rows.filter(({ name }) => name.includes(nameFilter))) {
  try {
    const figures = []
    for (let run = 0; run < (row.runs ?? runs); run++) figures.push(await once(row))
    const median = figures.sort((a, b) => a - b)[Math.floor(figures.length / 2)]
    const figure = median < 10 ? median.toFixed(2) : String(Math.round(median))
    const aim = row.aim ? `aim ${row.aim}` : ''
    console.log(`${median > row.aim ? '! ' : '  '}${row.name.padEnd(76)} ${figure.padStart(7)} ${(row.unit ?? 'ms').padEnd(5)} ${aim}`)
  } catch (failure) {
    console.log(`? ${row.name.padEnd(76)} ${failure.message.split('\n')[0]}`)
  }
}

await browser.close()
await server.close()
