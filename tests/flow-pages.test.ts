/*
 * Drives the app in a phone-sized browser page and checks the flow chart of an affair. The chart
 * is drawn inside an iframe, while the details of a step and the reload button belong to the page
 * around it, so the tests move between `frameLocator('iframe')` and `top`. Three tests answer the
 * `excuter` request with `record` and open the chart through `openChart`; two others reach it by
 * tapping through the app. A route has to be registered before `openChart`, because the chart may
 * ask for its data as soon as the affair arrives.
 */
import { expect, test } from 'vitest'
import { composeFlow } from '../static/html/js/flow-editor/compose'
import { openPhone, type Phone } from './phone'

/**
 * State 2 has to appear as 已处理 and state '1', here a string, as 处理中, so both types must be
 * understood. The tags in `nodeDesc` have to be shown as plain text.
 */
const record = {
  bpmProcessDiagramVo: {
    verson: 'V7',
    processJson: JSON.stringify({
      nodes: [
        { id: 'apply', state: 2 },
        { id: 'check', state: '1', outgoing: null },
      ],
    }),
  },
  originalJson: composeFlow([
    { id: 'apply', nodeDesc: '采购申请' },
    { id: 'check', nodeDesc: '<b>主管</b>审批', nodeType: '2', executionMode: '4', role: ['role2', 'gone'], subject: '不传' },
  ]),
}
const createHandling = (i: number) => ({ assigneeName: `处理人${i}`, completeTime: '2026-12-24 10:02', opinion: '同意' })
const jsonResponse = (data: unknown, code = 0, msg = '') => ({ json: { code, msg, data } })

/** With `sendsLate` the affair arrives only after the chart has requested it. */
async function openChart({ page, top }: Phone, sendsLate = false): Promise<void> {
  // The code is passed as a string so that the import is resolved by the app's server in the
  // browser and not by Node. `window.line` keeps the opened page for the second `evaluate`, which
  // emits on it.
  await page.evaluate(`import('/src/shell/pages.ts').then(async ({ pages }) => {
    window.line = await pages.open('/pages/enterprise/affair/graph')
  })`)
  if (sendsLate) await top.locator('.notice-loading, iframe').first().waitFor()
  // The wait above only proves that the chart page has appeared. This pause gives the iframe time
  // to ask for the affair before it is sent.
  if (sendsLate) await new Promise((done) => setTimeout(done, 1500))
  await page.evaluate(`window.line.emit('acceptDataFromOpenerPage', {
    bizId: 'crm', functionId: 'show&x=1', formId: 'visit',
    query: { acture: 'dataDoneFunctionShowBpmDef', subBpmDefId: 'def', instanceId: 'i1', formDataId: null },
  })`)
}

test('a flow chart shows the steps of an affair and who has handled them', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const requests: URL[] = []
  await page.route('**/excuter?*', (route) => {
    requests.push(new URL(route.request().url()))
    expect(route.request().headers().cookie).toMatch(/JWT=\w+/)
    return route.fulfill(jsonResponse(record))
  })
  // The path consists of `subBpmDefId` after `def_`, the instance and the id of the tapped step:
  // def_def/i1/check.
  await page.route('**/def_def/i1/check/**', (route) =>
    route.fulfill(jsonResponse({ aaData: Array.from({ length: 999 }, (_, i) => createHandling(i)) })),
  )
  await page.route('**/relativeRoles**', (route) => route.fulfill(jsonResponse([])))
  await openChart(phone, true)
  const chart = page.frameLocator('iframe')
  await chart.getByRole('button', { name: '采购申请，已处理' }).waitFor()
  // The `&` and `=` of the function id arrive as %26 and %3D, so the id is encoded as one path
  // segment.
  expect(requests[0]!.pathname).toContain('/bizs/run_crm/functions/show%26x%3D1/excuter')
  expect(Object.fromEntries(requests[0]!.searchParams)).toMatchObject({
    instanceId: 'i1',
    frontEnd: 'mobile',
    systemId: expect.any(String),
  })
  // A null in `query` is left out and not sent as the text "null".
  expect(requests[0]!.searchParams.has('formDataId')).toBe(false)

  // A double click must not open the details twice, because a single `goBack` below has to lead
  // back to the chart.
  await chart.getByRole('button', { name: '<b>主管</b>审批，处理中' }).dblclick()
  await top.getByText('处理人0', { exact: true }).waitFor()
  for (const text of ['审批', '已激活', '竞争执行']) await top.getByText(text, { exact: true }).waitFor()
  // Of 999 rows only those near the viewport are rendered.
  expect(await top.locator('tbody tr').count()).toBeLessThan(100)
  await top.locator('.table-scroll').evaluate((table) => table.scrollTo(0, table.scrollHeight))
  // Without `exact`, 处理人30 would also match 处理人300 to 处理人309.
  await top.getByText('处理人30', { exact: true }).waitFor()
  await top.getByText('其他信息').click()
  for (const text of ['主管', 'V7', 'i1', 'check']) await top.getByText(text, { exact: true }).waitFor()
  await page.goBack()
  await chart.getByRole('button', { name: '采购申请，已处理' }).waitFor()
  // Going back shows the chart that is still there: one iframe, and no second request for the
  // record.
  expect(await top.locator('iframe').count()).toBe(1)
  expect(requests).toHaveLength(1)
})

test('a flow chart that fails to load shows the error and can be reloaded', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  // One entry is used per request, in this order: a broken connection, an answer with an error
  // code, the record.
  const responses = [undefined, jsonResponse(null, 500, '流程已删除'), jsonResponse(record)]
  await page.route('**/excuter?*', (route) => {
    const next = responses.shift()
    return next ? route.fulfill(next) : route.abort()
  })
  await openChart(phone)
  const retryButton = top.getByRole('button', { name: '重新加载' })
  await retryButton.click()
  const errorDialog = page.getByRole('alertdialog')
  // The dialog shows the server's message directly followed by the address of the failed request.
  await errorDialog.getByText(/^流程已删除http.*instanceId=i1/).waitFor()
  await errorDialog.getByRole('button').click()
  // The app ignores a tap on a spot whose content has just changed.
  await page.waitForTimeout(450)
  await retryButton.click()
  await page.frameLocator('iframe').getByRole('button', { name: '采购申请，已处理' }).waitFor()
  expect(await top.getByText('流程图没有加载成功').count()).toBe(0)
})

test('the flow chart of a to-do shows who handles a step, and stays centred when the phone turns', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  await phone.open('/pages/enterprise/affair/index')
  await top.getByRole('article').filter({ hasText: '采购申请' }).first().getByRole('button').first().click()
  await top.getByText('申请人').waitFor()
  await top.getByRole('button', { name: '更多操作' }).click()
  await top.getByText('查看流程').last().click()
  const chart = page.frameLocator('iframe')
  const activeStep = chart.getByRole('button', { name: /，处理中$/ })
  await chart.getByRole('button', { name: '当前节点' }).click()
  await page.setViewportSize({ width: 844, height: 390 })
  const readCentre = async () => {
    // `boundingBox` measures from the viewport of the main page, even for an element in an iframe.
    const { x, width } = (await activeStep.boundingBox())!
    return Math.round(x + width / 2)
  }
  // Half of the new width: 844 / 2 = 422. Polling is needed because the chart moves some time
  // after the resize.
  await expect.poll(readCentre).toBe(422)
  await page.setViewportSize({ width: 390, height: 844 })
  await activeStep.click()
  await top.getByText('已激活').waitFor()
  await top.getByRole('row').filter({ hasText: '李敏' }).waitFor()
})

test('the flow chart of a new affair shows no handlers yet', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  await phone.open('/pages/enterprise/affair/manage', { state: 1, bizId: 'office', functionId: 'leave-start' })
  await top.getByRole('button', { name: '更多操作' }).click()
  await top.getByText('查看流程').last().click()
  const step = top.frameLocator('iframe').getByRole('button', { name: /部门主管审批/ })
  await step.click()
  await top.getByText('还没有人处理').waitFor()
})

test('a flow chart keeps its position after zooming with two fingers', async () => {
  const phone = await openPhone({ as: '李敏', reducedMotion: 'no-preference' })
  const { page } = phone
  await page.route('**/excuter?*', (route) => route.fulfill(jsonResponse(record)))
  await openChart(phone)
  await page.frameLocator('iframe').getByRole('button', { name: '采购申请，已处理' }).waitFor()
  const devTools = await page.context().newCDPSession(page)
  // Each position becomes one finger, whose id is its index. `touchEnd` gets no positions, since
  // the protocol wants an empty list there.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...xPositions: number[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints: xPositions.map((x, id) => ({ x, y: 400, id })) })
  const getChartStyle = () => page.frames().at(-1)!.locator('.flow-chart > div').getAttribute('style')
  await touch('touchStart', 180, 210)
  // The fingers move from 180 and 210 to 100 and 290, so their distance grows from 30 to 190
  // pixels.
  for (let distance = 10; distance <= 80; distance += 10) await touch('touchMove', 180 - distance, 210 + distance)
  await touch('touchEnd')
  const styleBefore = await getChartStyle()
  // An animation that still ran after the fingers have left would change the style within this
  // time.
  await page.waitForTimeout(300)
  expect(await getChartStyle()).toBe(styleBefore)
})
