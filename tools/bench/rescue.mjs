/*
 * Measures how quickly the rescue pages react under load and offers the results as `rows`. Every
 * measure takes a `run`, prepares its own tasks or packages through `control` or a route on the
 * page, and answers one number in milliseconds. Routes are set before `home`, so that the app
 * meets the swollen answers from its first request on. The pages opened earlier stay in the
 * document as `.covered`, which is why the queries exclude that class. Only the photo outlives a
 * measure, in a variable of the module.
 */
import { writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { home, loadRows, openPage, recordResponses } from './driving.mjs'

const rescuer = '6409873efb112e2333b09848'

/**
 * Posts a command to the test interface of the server and unwraps the `data` of its answer, which
 * for `rescueTask` is the id of the new task.
 */
const control = async ({ page, address }, command, data) =>
  (await (await page.request.post(`${address}kolt_rest/test/${command}`, { data })).json()).data

/** Milliseconds of scripts, styles and layout per second while the clocks of 200 tasks run. */
async function clocks(run) {
  const { page, top } = run
  await page.route('**/task/my_task/*', async (route) => {
    const response = await route.fetch()
    const { data, ...envelope } = await response.json()
    // The copies need ids of their own, so each page numbers them from `pageNum` times 20. Page 10
    // starts at 200 and is still full; page 11 starts at 220 and is empty, which ends the list.
    const from = Number(new URL(route.request().url()).searchParams.get('pageNum')) * 20
    const aaData = Array.from({ length: from > 200 ? 0 : 20 }, (_, i) => ({ ...data.aaData[0], id: `task${from + i}` }))
    return route.fulfill({ response, json: { ...envelope, data: { aaData, iTotalRecords: 200 } } })
  })
  await home(run)
  await openPage(run, '/pages/rescue/list/index', { id: rescuer })
  await top().locator('.rescue-item').first().waitFor()
  await loadRows(page, 200)
  await page.evaluate(() => (document.querySelector('.page:not(.covered) .page-scroll').scrollTop = 0))
  await page.waitForTimeout(2000)
  const cdp = await page.context().newCDPSession(page)
  await cdp.send('Performance.enable')
  const measureWork = async () => {
    // The browser reports these durations in seconds and as sums since the start, so a single
    // reading says nothing; only the difference of two does. If the sum grows from 400 to 420 ms
    // in the five seconds, the result is 20 / 5 = 4 ms per second.
    const { metrics } = await cdp.send('Performance.getMetrics')
    const parts = metrics.filter(({ name }) => ['ScriptDuration', 'RecalcStyleDuration', 'LayoutDuration'].includes(name))
    return parts.reduce((sum, { value }) => sum + value * 1000, 0)
  }
  const before = await measureWork()
  await page.waitForTimeout(5000)
  return ((await measureWork()) - before) / 5
}

/** Opens a task with this status. */
async function openTask(run, status) {
  await home(run)
  const id = await control(run, 'rescueTask', { status })
  await openPage(run, '/pages/rescue/list/index', { id: rescuer })
  await openPage(run, '/pages/rescue/index/index', { id })
  await run.top().locator('.task-buttons').waitFor()
  // Late work of the freshly opened page should be over before a caller starts its clock.
  await run.page.waitForTimeout(2000)
  return id
}

/** The dispatch centre changes the open task: the time from the response until it is visible. */
async function reload(run) {
  await recordResponses(run.page, '/sub_info_rescue_worker/')
  const id = await openTask(run, 'RECEIVED')
  // The promise is deliberately not awaited here: the page must already be watching when the
  // change is posted, or a quick update would be noticed too late. Both times come from the page's
  // own clock.
  const reactionTime = run.page.evaluate(async () => {
    const contacts = document.querySelector('.page:not(.covered) .contacts')
    while (!contacts.textContent.includes('新联系人')) await new Promise(requestAnimationFrame)
    return performance.now() - window.respondedAt
  })
  await control(run, 'rescueChange', { id })
  return reactionTime
}

let photo
/** A photo of about 5 MB, like a phone's. */
async function takePhoto({ page }) {
  if (photo) return photo
  // The picture is drawn on a page of its own, so that the work and memory for twelve million
  // pixels don't burden the page that is measured.
  const camera = await page.context().browser().newPage()
  const picture = await camera.evaluate(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 4000, height: 3000 })
    const context = canvas.getContext('2d')
    const image = context.createImageData(4000, 3000)
    for (let i = 0; i < image.data.length; i += 4) {
      // A row has 4000 pixels of 4 bytes, so `i / 16_000` grows by one per row and the bands
      // repeat after 200 rows. The random part keeps the JPEG from shrinking to almost nothing.
      // With light at most 233, green stays below 255, while a negative blue is clamped to 0 by
      // the array.
      const light = ((i / 16_000) % 200) + Math.random() * 34
      image.data.set([light, light + 20, 220 - light, 255], i)
    }
    context.putImageData(image, 0, 0)
    return canvas.toDataURL('image/jpeg', 0.9).split(',')[1]
  })
  await camera.close()
  const file = join(tmpdir(), 'rescue-photo.jpg')
  writeFileSync(file, Buffer.from(picture, 'base64'))
  return (photo = file)
}

/**
 * The longest task while six photos are scaled down and uploaded: a tap would wait that long. The browser doesn't report tasks below 50 ms.
 */
async function photos(run) {
  const { page, top } = run
  const file = await takePhoto(run)
  await openTask(run, 'RECEIVED')
  await top().getByRole('button', { name: '到达' }).click()
  // The waiting starts before the tap, as the event would be missed if the chooser opened first.
  // It is awaited only when the files are handed over.
  const chooser = page.waitForEvent('filechooser')
  await top().getByText('选择照片/拍照').click()
  await page.waitForTimeout(500)
  await page.evaluate(() => {
    // Counting starts after the chooser was opened, so the tap itself is left out. If no long task
    // is reported, the answer stays 0.
    window.longest = 0
    new PerformanceObserver((tasks) => {
      for (const { duration } of tasks.getEntries()) window.longest = Math.max(window.longest, duration)
    }).observe({ type: 'longtask' })
  })
  await (await chooser).setFiles(Array(6).fill(file))
  const isDone = () => {
    // Six tiles alone aren't enough, since they may still show that they are uploading. Looking
    // twice a second instead of in every frame keeps this check from adding to the load.
    const page = document.querySelector('.page:not(.covered)')
    return page.querySelectorAll('.upload-tile').length === 6 && !page.textContent.includes('上传中')
  }
  await page.waitForFunction(isDone, undefined, { polling: 500 })
  return page.evaluate(() => window.longest)
}

/** After a fee was entered: the time until the new amounts are visible, without that of the server. */
async function amounts(run) {
  const { page, top } = run
  await openTask(run, 'ARRAVIED')
  await top().getByRole('button', { name: '完成' }).click()
  await top().getByLabel('其他费用').fill('1234')
  await page.waitForTimeout(500)
  return page.evaluate(async () => {
    const page = document.querySelector('.page:not(.covered)')
    const start = performance.now()
    // Leaving the field sets off the calculation. The loop ends when the amount due equals the
    // fee, so the task must have no other costs. Of 180 ms until then, with a call of 120 ms, 60
    // ms remain for the app.
    document.activeElement.blur()
    while (page.querySelector('.due input').value !== '1234') await new Promise(requestAnimationFrame)
    const end = performance.now()
    const call = performance.getEntriesByType('resource').findLast(({ name }) => name.includes('getExpensesBySkuList'))
    return end - start - call.duration
  })
}

/** 200 packages of three items each, all listed. */
async function manyPackages(run) {
  await run.page.route('**/getPassSkuByUnitId*', async (route) => {
    const response = await route.fetch()
    const { data, ...envelope } = await response.json()
    const from = Number(new URL(route.request().url()).searchParams.get('pageNum')) * 20
    // Three items per package are taken from those with a stock above 1, so the server's page must
    // hold at least three such items. All packages share them and differ by `mealItemId`.
    const members = data.records.flatMap(({ mealSkuInfos }) => mealSkuInfos).filter(({ stock }) => stock > 1)
    const records = Array.from({ length: 20 }, (_, i) => ({
      ...data.records[i % data.records.length],
      mealItemId: `meal${from + i}`,
      mealSkuInfos: members.slice(0, 3),
    }))
    return route.fulfill({ response, json: { ...envelope, data: { records, total: 200 } } })
  })
  await home(run)
  await openPage(run, '/pages/rescue/sku/index', { id: 'unit' })
  await run.page.evaluate(async () => {
    const list = document.querySelector('.page:not(.covered) .kolt-paging')
    while (list.querySelectorAll('.rows li').length < 200) {
      list.scrollTop = list.scrollHeight
      await new Promise(requestAnimationFrame)
    }
    list.scrollTop = 0
  })
  await run.page.waitForTimeout(500)
}

/** From a tap on the first package until the page is laid out, the median of nine. */
const tapped = (selector) => async (run) => {
  await manyPackages(run)
  return run.page.evaluate(async (selector) => {
    const page = document.querySelector('.page:not(.covered)')
    const times = []
    for (let i = 0; i < 9; i++) {
      const start = performance.now()
      page.querySelector(selector).click()
      // The await lets updates that wait in the microtask queue reach the document, and reading
      // the rectangle then forces the layout at once. Without both, the time would cover little
      // more than the click handler.
      await Promise.resolve()
      page.querySelector('.kolt-paging').getBoundingClientRect()
      times.push(performance.now() - start)
      await new Promise((done) => setTimeout(done, 100))
    }
    return times.sort((a, b) => a - b)[4]
  }, selector)
}

/**
 * The entries name no unit; their measures answer milliseconds, the first one per second of
 * running clocks. The last two differ only in the element that `tapped` clicks.
 */
export const rows = [
  { name: 'rescue: the clocks of 200 tasks, in a second', aim: 4, runs: 3, measure: clocks },
  { name: 'rescue: the open task shows what has changed, after the response', aim: 100, measure: reload },
  { name: 'rescue: the longest block during the upload of six photos of 5 MB', aim: 50, runs: 3, measure: photos },
  { name: 'rescue: leaving a fee field, until the new amounts are shown, without the server', aim: 100, measure: amounts },
  { name: 'rescue: one of 200 packages is selected, until the layout', aim: 50, measure: tapped('.sku-row .van-checkbox') },
  { name: 'rescue: one more of a package among 200, until the layout', aim: 50, measure: tapped('.sku-row [aria-label="增加"]') },
]
