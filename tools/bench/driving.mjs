import { readFileSync } from 'node:fs'
import { gzipSync } from 'node:zlib'

/** Compressed size in KB of all scripts and styles that were loaded before the text appeared. */
export async function loadedUntil({ page, address, folder }, path, text) {
  await page.addInitScript((wanted) => {
    const checkText = () => {
      if (document.body?.innerText.includes(wanted)) window.renderedAt = performance.now()
      else requestAnimationFrame(checkText)
    }
    checkText()
  }, text)
  await page.goto(address + path)
  await page.waitForFunction(() => window.renderedAt)
  const files = await page.evaluate(() =>
    performance
      .getEntriesByType('resource')
      .flatMap(({ name, responseEnd }) => (responseEnd <= window.renderedAt ? new URL(name).pathname : [])),
  )
  const code = [...new Set(files)].filter((file) => /\.(js|css)$/.test(file))
  return code.reduce((sum, file) => sum + gzipSync(readFileSync(folder + file)).length, 0) / 1024
}

const homePage = '/#/pages/bcenterbiz/index/index/index'

export const enter = (path = homePage) => `kolt_rest/test/enter?${new URLSearchParams({ name: '李敏', path })}`

/** Makes the page record when the last response of such a call arrived, for `timeSinceResponse`. */
export const recordResponses = (page, path) =>
  page.addInitScript((path) => {
    const send = window.fetch
    window.fetch = async (...call) => {
      const response = await send(...call)
      if (String(call[0]).includes(path)) window.respondedAt = performance.now()
      return response
    }
  }, path)

/** Time in ms from that response until the frame in which `selector` exists. */
export const timeSinceResponse = (page, selector) =>
  page.evaluate(async (selector) => {
    while (!document.querySelector(selector)) await new Promise(requestAnimationFrame)
    return performance.now() - window.respondedAt
  }, selector)

/** Opens the home page with a logged-in user. */
export async function home({ page, address }) {
  await page.goto(address + enter())
  await page.getByText('全部应用').first().waitFor()
}

export const openPage = ({ page }, address, query = {}) =>
  page.evaluate(([address, query]) => window.bench.pages.open(address, query).then(() => {}), [address, query])

/** Scrolls until `count` rows are listed. */
export const loadRows = (page, count) =>
  page.evaluate(async (count) => {
    const page = document.querySelector('.page:not(.covered) .page-scroll')
    while (page.querySelectorAll('.rows li').length < count) {
      page.scrollTop = page.scrollHeight
      await new Promise(requestAnimationFrame)
    }
  }, count)

/**
 * The times between frames in ascending order, while the element scrolls from its start by `distance` pixels. It first rests for a moment,
 * as no finger is faster. Before this, use `tap` instead of `click`: for a mouse, the browser would look for the element under it in every
 * frame.
 */
export async function scrollFrames(page, selector, distance) {
  return page.evaluate(
    async ([selector, distance]) => {
      const element = [...document.querySelectorAll(selector)].find((it) => it.scrollHeight > it.clientHeight + 10)
      element.scrollTop = 0
      await new Promise((rested) => setTimeout(rested, 300))
      const frameTimes = []
      let last = await new Promise(requestAnimationFrame)
      for (let offset = 0; offset < Math.abs(distance); offset += 60) {
        element.scrollTop = offset * Math.sign(distance)
        const now = await new Promise(requestAnimationFrame)
        frameTimes.push(now - last)
        last = now
      }
      return frameTimes.sort((a, b) => a - b)
    },
    [selector, distance],
  )
}

/** The longest time between two frames while the element scrolls. */
export const scroll = async (...where) => (await scrollFrames(...where)).at(-1)

/** Time in ms from a tap until the frame after `selector` is visible. */
export const tapUntil = (page, tapped, selector) =>
  page.evaluate(
    async ([tapped, selector]) => {
      const start = performance.now()
      document.querySelector(tapped).click()
      while (!document.querySelector(selector)?.getClientRects().length) await new Promise(requestAnimationFrame)
      await new Promise(requestAnimationFrame)
      return performance.now() - start
    },
    [tapped, selector],
  )

export const openKit = async ({ page, address }, name) => {
  await page.goto(`${address}#kit/${name}`)
  await page.waitForFunction('window.speed')
}

/** A value that a page of the kit measures itself. */
export const kitSpeed = (page) => (name) => async (run) => {
  await openKit(run, page)
  return run.page.evaluate((it) => window.speed(it), name)
}

/** The time from the response until `selector` is rendered, after `open`. */
export const measureRender = (open, selector) => async (run) => {
  await open(run)
  return timeSinceResponse(run.page, `.page:not(.covered) ${selector}`)
}

/** The longest frame while a list scrolls, after its `first` row has appeared. */
export const measureScroll =
  (open, first, list, distance = 12_000) =>
  async (run) => {
    await open(run)
    await run.top().locator(first).first().waitFor()
    return scroll(run.page, `.page:not(.covered) ${list}`, distance)
  }

/** The longest frame while a page with `count` loaded rows scrolls. */
export const measureRowScroll = (open, count) => async (run) => {
  await open(run)
  await loadRows(run.page, count)
  return scroll(run.page, '.page:not(.covered) .page-scroll', 12_000)
}
