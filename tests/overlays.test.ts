/*
 * Checks in a browser where focus, taps and the back key go while something lies above a page.
 * Some tests use the demo pages under `#kit/`, others the app with a user. Elements are mostly
 * found through `top`, while the keyboard, the history and overlays outside the page are reached
 * through `page`. Each layer has to keep the one below out of reach while it is open, and closing
 * it has to give the focus back to the button that opened it.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { openPhone } from './phone'

test('a confirmation opens above its popup, and the back key closes them one by one', async () => {
  const { top, page } = await openPhone({ path: '#kit/overlays' })
  const popup = top.getByRole('dialog', { name: '弹窗' })
  const confirmation = top.getByRole('dialog', { name: '提示' })
  await top.getByRole('button', { name: 'center' }).click()
  await popup.getByRole('button', { name: '再问一次' }).click()
  // Playwright clicks only what isn't covered, so this tap also proves that the confirmation lies
  // above the popup. The tap on the popup's text below proves in the same way that it is free
  // again.
  await confirmation.getByText('放弃已填写的内容？').click()
  await page.goBack()
  await confirmation.waitFor({ state: 'detached' })
  await popup.getByText('内容由页面决定。').click()
  await page.goBack()
  await popup.waitFor({ state: 'detached' })
  expect(await page.evaluate(() => document.activeElement?.textContent?.trim())).toBe('center')
})

test('an opened page takes the focus, and closing it returns the focus to the button that opened it', async () => {
  const { top, page } = await openPhone({ as: '李敏' })
  const opener = top.getByRole('button', { name: '事务处理' })
  await opener.focus()
  await page.keyboard.press('Enter')
  await top.getByRole('heading', { name: '事务处理' }).waitFor()
  // The page below an opened page is still in the document but inert, so the selector doesn't
  // accept a focus that was left behind there.
  const hasFocus = () => page.evaluate(() => document.activeElement!.matches('.page:not([inert]) *'))
  await expect.poll(hasFocus).toBe(true)
  await page.goBack()
  await expect.poll(() => opener.evaluate((it) => it === document.activeElement)).toBe(true)
})

test('the image viewer takes the focus, labels its buttons, and returns the focus', async () => {
  const { top, page } = await openPhone({ path: '#kit/u-album' })
  const opener = top.getByRole('button', { name: '查看图片 1' }).first()
  // Returns a function, because `expect.poll` calls it repeatedly until the focus has moved.
  const hasFocus = (element: Locator) => () => element.evaluate((it) => it === document.activeElement)
  await opener.focus()
  await page.keyboard.press('Enter')
  const viewer = page.getByRole('dialog', { name: '图片' })
  await expect.poll(hasFocus(viewer)).toBe(true)
  const buttons = page.locator('.image-viewer').getByRole('button')
  expect(await buttons.evaluateAll((all) => all.map((it) => it.ariaLabel))).toEqual(['关闭', '关闭'])
  await buttons.last().click()
  await viewer.waitFor({ state: 'detached' })
  await expect.poll(hasFocus(opener)).toBe(true)
})

test('a tap on a popup that is fading out hits the element below', async () => {
  // The fade has to run for this test, so reduced motion is explicitly turned off.
  const { top } = await openPhone({ path: '#kit/overlays', reducedMotion: 'no-preference' })
  await top.getByRole('button', { name: 'bottom', exact: true }).first().click()
  const closeButton = top.getByRole('dialog', { name: '弹窗' }).getByRole('button', { name: '关闭' })
  const buttonBelow = await top.getByRole('button', { name: 'top', exact: true }).first().elementHandle()
  // The tap, the frame and the measurement run in one call inside the browser. Separate calls from
  // the test could take longer than the fade, and the popup would be gone before it is measured.
  const hit = await closeButton.evaluate(async (button: HTMLElement, buttonBelow) => {
    button.click()
    await new Promise(requestAnimationFrame)
    const { left, top } = buttonBelow!.getBoundingClientRect()
    // Asks which element a tap 9 pixels inside the corner would hit; the popup is still in its
    // first frame of fading.
    return buttonBelow!.contains(document.elementFromPoint(left + 9, top + 9))
  }, buttonBelow)
  expect(hit).toBe(true)
})

test('the index that an action sheet returns counts hidden and disabled actions', async () => {
  const { top } = await openPhone({ path: '#kit/overlays' })
  await top.getByRole('button', { name: '操作列表' }).click()
  const sheet = top.getByRole('dialog', { name: '添加照片' })
  // `force` skips the wait for an enabled element. The tap must have no effect: the next line
  // still needs the open sheet.
  await sheet.getByText('扫描').click({ force: true })
  await sheet.getByText('删除').click()
  await sheet.waitFor({ state: 'detached' })
  await top.getByText('选择了第 4 项').waitFor()
})

test('two quick taps on a button count once', async () => {
  const { top } = await openPhone({ path: '#kit/d-button' })
  await top.getByRole('button', { name: '提交', exact: true }).dblclick()
  await top.getByText('点击了 1 次').waitFor()
  await top.getByRole('button', { name: '提交中' }).click()
  await top.getByRole('button', { name: 'primary' }).first().dblclick()
  await top.getByText('点击了 3 次').waitFor()
})

test('the Tab key keeps the focus within an open confirmation', async () => {
  const phone = await openPhone({ as: '李敏' })
  await phone.open('/pages/bcenterbiz/setting/index/index')
  await phone.top.getByRole('button', { name: '退出登录' }).click()
  await phone.page.getByRole('alertdialog').waitFor()
  for (let i = 0; i < 4; i++) {
    await phone.page.keyboard.press('Tab')
    // The confirmation lies outside `.page`, so a focused element with that ancestor would mean
    // that the focus has escaped to the page below.
    expect(await phone.page.evaluate(() => Boolean(document.activeElement?.closest('.page')))).toBe(false)
  }
})

test('the back key closes each Vant popup, and all but the number keyboard make the page below inert', async () => {
  const { top, page } = await openPhone({ path: '#kit/vant' })
  const opener = (name: string) => top.getByRole('button', { name, exact: true })
  // An element is also inert if one of its ancestors is, hence `closest`.
  const isInReach = (button: Locator) => button.evaluate((element) => !element.closest('[inert]'))
  for (const name of ['action-sheet', 'calendar', 'dialog', 'share-sheet', 'number-keyboard', 'picker']) {
    await opener(name).click()
    // Closed popups may stay in the document, so the locator is limited to visible ones and the
    // test later waits for "hidden" instead of "detached".
    const openPopup = top.locator('.page-layer > :is(.van-popup, .van-number-keyboard)').filter({ visible: true })
    await openPopup.waitFor()
    // The number keyboard is the exception, because the page must stay usable while typing. The
    // second argument names the popup in a failure message.
    expect(await isInReach(opener(name)), name).toBe(name === 'number-keyboard')
    await page.goBack()
    await openPopup.waitFor({ state: 'hidden' })
  }
  await opener('popup').click()
  const confirmation = top.getByRole('dialog', { name: '提示' })
  const buttonBelow = top.getByRole('button', { name: '再问一次' })
  // This button lies in the popup and opens a confirmation above it. The first back closes just
  // the confirmation and frees the button, the second closes the popup.
  await buttonBelow.click()
  await confirmation.waitFor()
  expect(await isInReach(buttonBelow)).toBe(false)
  await page.goBack()
  await confirmation.waitFor({ state: 'hidden' })
  expect(await isInReach(buttonBelow)).toBe(true)
  await page.goBack()
  await buttonBelow.waitFor({ state: 'hidden' })
  expect(await page.evaluate(() => document.activeElement?.textContent?.trim())).toBe('popup')
})
