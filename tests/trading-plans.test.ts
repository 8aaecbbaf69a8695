/*
 * Drives the production plan pages in a browser and checks what the server receives and keeps. The
 * phone from openPhone carries each test: `top` looks at the page in front, `page` at the whole
 * document, and `phone.control` makes the server lose an answer. Plan, technology and material are
 * edited on nested pages, each saved into the page below it, and the plan itself is saved last.
 */
import { expect, test } from 'vitest'
import { openPhone } from './phone'
import { clickInDialog, button, openModel, waitForMessage } from './steps'

test('despite a lost response, a production plan is created once, and an edit changes only edited fields', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  // The anchors make the label match as a whole: without them '数量' would also find the rows
  // '半成品数量' and '物料数量'.
  const row = (label: string) => top.locator('.d-form-item', { has: page.locator('label', { hasText: new RegExp(`^${label}$`) }) })
  const type = (label: string, text: string) => row(label).locator('input').fill(text)
  const choose = async (label: string) => {
    await row(label).click()
    await page.getByRole('button', { name: '确认', exact: true }).last().click()
  }
  // Taps the characters one by one, so '0.155' takes five taps. `last()` picks the keys and the
  // button that come last in the document, in case earlier ones are still there.
  const enterNumber = async (label: string, number: string) => {
    await row(label).click()
    for (const key of number) await page.locator('.number-keys').last().getByRole('button', { name: key, exact: true }).click()
    await page.getByRole('button', { name: '确认', exact: true }).last().click()
  }
  const card = top.getByRole('button', { name: /^数控主轴/ })

  await openModel(phone, '委托企业')
  await expect.poll(() => page.locator('.page').count()).toBe(3)
  await phone.open('/pages/trading/production-plan/index')
  await top.getByText('减速机齿轮毛坯').waitFor()
  await button(phone, '新增').click()
  await type('产品名称', '数控主轴')
  await type('产品规格', 'φ80')
  await type('数量', '40')
  await button(phone, '保存').click()
  await top.getByText('请输入工艺清单').waitFor()

  await button(phone, '新增').click()
  await choose('工艺名称')
  await type('半成品名称', '主轴毛坯')
  await enterNumber('半成品数量', '40')
  await enterNumber('单价', '0.155')
  // The expected 6 is 40 × 0.15, not 40 × 0.155 = 6.2: the third decimal that was typed doesn't
  // count.
  await row('总价').getByText('6', { exact: true }).waitFor()
  await choose('交货日期')
  await button(phone, '新增').click()
  await type('物料名称', '40Cr 锻件')
  await type('物料规格', 'φ90')
  await enterNumber('物料数量', '40')
  await type('单位', '件')
  await enterNumber('单耗', '1')
  await button(phone, '保存').click()
  await top.getByText('40Cr 锻件').waitFor()

  await button(phone, '保存').click()
  await top.getByText('主轴毛坯').waitFor()

  // The fault comes after the server has stored the plan, so the app gets no answer to a save that
  // worked. The double click adds a second attempt; the card count of 1 below shows that neither
  // leads to a second plan.
  await phone.control('fault', { path: '/create/processPlan/c-u1001', break: 'after' })
  await button(phone, '保存').dblclick()
  await waitForMessage(phone, '操作成功')
  await card.click()
  await button(phone, '编辑').click()
  // Each page also shows the rows of the next one.
  await top.getByText('主轴毛坯').click()
  await top.getByRole('heading', { name: '工艺清单' }).waitFor()
  await top.getByText('40Cr 锻件').click()
  await top.getByRole('heading', { name: '物料明细' }).waitFor()
  // Deletes the only material, which makes the technology invalid, and then discards this. The
  // material must still be there at the end, after the specification was saved.
  await button(phone, '删除').click()
  await button(phone, '保存').click()
  await top.getByText('请输入物料明细清单').waitFor()
  await page.goBack()
  await clickInDialog(phone, '离开')
  await type('产品规格', 'φ85')
  await button(phone, '保存').click()
  await waitForMessage(phone, '操作成功')
  await top.getByText('产品规格 : φ85').waitFor()
  expect(await card.count()).toBe(1)
  await card.click()
  await top.getByText('40Cr 锻件').waitFor()
})

test('a picture that the user has deleted while editing a production plan stays deleted after a reload', async () => {
  const phone = await openPhone({ as: '李敏' })
  const pictures = phone.top.locator('.u-upload img')
  await phone.open('/pages/trading/production-plan/edit', { id: 'JH20261000', status: 3 })
  await button(phone, '编辑').click()
  await expect.poll(() => pictures.count()).toBe(2)
  await button(phone, '删除').first().click()
  // Nothing was saved before the reload, so the count of 1 shows that the unsaved edit itself was
  // kept.
  await phone.page.reload()
  await button(phone, '保存').waitFor()
  await expect.poll(() => pictures.count()).toBe(1)
})

test('fields that the server returns as null are sent back as null', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const extras = { customerCode: null, mattersNeedAttention: null }
  await page.route('**/getProcessPlanDetailById/**', async (route) => {
    const response = await route.fetch()
    const { data, ...envelope } = await response.json()
    const technologyVoS = data.technologyVoS.map((row: object) => ({ ...row, inspector: null }))
    await route.fulfill({ response, json: { ...envelope, data: { ...data, ...extras, technologyVoS } } })
  })
  await openModel(phone, '委托企业')
  await expect.poll(() => page.locator('.page').count()).toBe(3)
  await phone.open('/pages/trading/production-plan/index')
  await top.getByText('未开始').first().click()
  await top.locator('.plan-card').first().click()
  await button(phone, '编辑').click()
  const [sent] = await Promise.all([page.waitForRequest(/update\/processPlan/), button(phone, '保存').click()])
  // toMatchObject ignores other fields but compares the length of arrays, so exactly one
  // technology row must be sent.
  expect(sent.postDataJSON()).toMatchObject({ ...extras, outsourceTechnologyDTOList: [{ inspector: null }] })
})
