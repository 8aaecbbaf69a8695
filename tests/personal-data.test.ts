/*
 * These tests drive the app's address list and profile form in a simulated phone. Steps run
 * through the user interface, while phone.control breaks chosen server requests or acts on the
 * server directly, bypassing the screen. A fault has to be set before the tap that sends the
 * request. The address tests that save end by reading the stored list, because a success message
 * alone would not reveal a duplicate or a lost field.
 */
import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { openPhone } from './phone'
import { clickInDialog, button, selectOption, waitForUnknownResult, waitForMessage, waitForMessageGone, tapOn } from './steps'

const list = '#/pages/bcenterbiz/mine/info-list/index'

// The first half breaks the request for the cities: the picker closes and the field keeps its
// placeholder. The second half delays the same request and expects no confirm button until the
// answer arrives.
test('a region can be confirmed only after its cities have loaded, and a city without districts can be selected', async () => {
  const phone = await openPhone({ as: '赵新', path: `${list}?type=address` })
  const { top } = phone
  await button(phone, '新增地址').click()
  const region = top.getByRole('button', { name: '地址信息' })
  await region.click()
  await top.getByText('东城区').waitFor()
  // This is set only after 东城区 is visible, so that it hits the request caused by tapping 天津市 and
  // not the initial load of the wheels.
  await phone.control('fault', { path: '/administrativeRegion/getList', break: 'before' })
  await top.getByText('天津市', { exact: true }).click()
  await waitForMessage(phone, '请求出错！')
  await top.getByRole('dialog').waitFor({ state: 'detached' })
  expect(await region.innerText()).toBe('请选择地址信息')

  await region.click()
  await top.getByText('东城区').waitFor()
  // The cities load late, and the server has no districts.
  let release = () => {}
  // The promise executor runs at once, so release already holds the resolver when the route below
  // is registered.
  const released = new Promise<void>((done) => (release = done))
  let calls = 0
  await phone.page.route(/getList/, async (call) => {
    // The counter is read before it is incremented. The first request sees 0, waits for release
    // and then goes on to the server; later ones get null as their data. The result therefore has
    // two parts, 天津市/天津市, and no district.
    if (calls++) return call.fulfill({ json: { code: 0, data: null } })
    await released
    await call.fallback()
  })
  await top.getByText('天津市', { exact: true }).click()
  // The cities are still held back here, so the button has to be gone. Calling release earlier
  // would let this check miss the loading state.
  await button(phone, '确认').waitFor({ state: 'detached' })
  release()
  await button(phone, '确认').click()
  await expect.poll(() => region.innerText()).toBe('天津市/天津市')
})

test('despite lost responses, an address is created once, changed and deleted', async () => {
  const phone = await openPhone({ as: '赵新', path: `${list}?type=address` })
  const { top } = phone
  await button(phone, '新增地址').click()
  await button(phone, '保存').click()
  await waitForMessage(phone, '地址信息不能为空')
  await top.getByRole('button', { name: '地址信息' }).click()
  await top.getByText('东城区').waitFor()
  await button(phone, '确认').click()
  await top.getByText('北京市/北京市/东城区').waitFor()
  await top.getByLabel('详细地址').fill('北河沿大街 1 号')
  await top.getByLabel('联系人').fill('赵新')

  const confirmation = phone.page.getByRole('alertdialog')
  // Going back with unsaved input opens the confirmation, going back again closes it, and the
  // third time reopens it, so that the save can start from the dialog.
  await phone.page.goBack()
  await confirmation.waitFor()
  // The back key closes the confirmation: the input is neither saved nor discarded.
  await phone.page.goBack()
  await confirmation.waitFor({ state: 'detached' })
  await phone.page.goBack()
  await phone.control('fault', { path: '/commonaddress', break: 'before' })
  await confirmation.getByText('保存', { exact: true }).click()
  await waitForUnknownResult(phone)
  // The first save ended with an unknown result and the form is still open. This attempt loses its
  // response at a later point, and the double click adds a second chance of a duplicate.
  await phone.control('fault', { path: '/commonaddress', break: 'after' })
  await button(phone, '保存').dblclick()
  await clickInDialog(phone)
  await waitForMessage(phone, '地址保存成功')
  // The list shows the region without slashes, whereas the form separates its parts with them. The
  // two spellings tell which screen is visible.
  await top.getByText('北京市北京市东城区').click()
  await top.getByLabel('详细地址').fill('北河沿大街 2 号')
  await selectOption(phone, '请选择地址性质', '家')
  // {0} takes the place of the address id in the path.
  await phone.control('fault', { path: '/commonaddress/{0}/info', break: 'after' })
  await button(phone, '保存').click()
  await waitForMessage(phone, '地址保存成功')
  await top.getByText('北河沿大街 2 号').click()
  await top.getByText('北京市/北京市/东城区').waitFor()
  await button(phone, '删除').click()
  await phone.control('fault', { path: '/commonaddress/{0}', break: 'after' })
  await confirmation.getByText('删除', { exact: true }).click()
  await waitForMessage(phone, '删除成功')
  const stored = await phone.control('act', { as: '赵新', path: '/bcenterorg/org/persons/commonaddress/list' })
  // toMatchObject compares the length of arrays, so [] matches only an empty list. As one address
  // was deleted, this also proves that the repeated saves created no second one.
  expect(stored).toMatchObject({ aaData: [] })
})

test('changes of an address on two phones are merged, and only conflicting ones need a confirmation', async () => {
  const phone = await openPhone({ as: '赵新', path: `${list}?type=address` })
  const region = { province: '北京市/北京市/东城区', code: '110000,110100,110101', administrativeRegionId: '110101' }
  // Some servers store the name of the option instead of its key.
  const address = { ...region, addressInfo: '北河沿大街 1 号', contactPerson: '赵新', addressNature: '家' }
  await phone.control('act', { as: '赵新', method: 'POST', path: '/bcenterorg/org/persons/commonaddress', ...address })
  // The address was created directly on the server, so the app is restarted before the test looks
  // for it in the list.
  await phone.restart()
  const other = await openPhone({ as: '赵新', path: `${list}?type=address`, sameServerAs: phone })
  const open = async ({ top }: typeof phone) => top.getByText('北河沿大街 1 号').click()
  const change = async (device: typeof phone, field: string, value: string) => {
    await device.top.getByLabel(field).fill(value)
    await button(device, '保存').click()
  }
  // Both forms have to be open before either is saved. Each then starts from street number 1, and
  // the second save meets data that has changed since it was loaded.
  for (const one of [phone, other]) await open(one)
  await selectOption(phone, '家')
  await change(phone, '详细地址', '北河沿大街 2 号')
  await waitForMessage(phone, '地址保存成功')
  // This form still holds street number 1, but only its contact was edited. The merge has to keep
  // number 2 from the first phone, which the list shows next.
  await change(other, '联系人', '周岚')
  await waitForMessage(other, '地址保存成功')
  await other.top.getByText('北河沿大街 2 号').waitFor()

  await other.top.getByText('北河沿大街 2 号').click()
  await phone.top.getByText('北河沿大街 2 号').click()
  // The message of the earlier save has to disappear first, or the wait after the next save could
  // succeed on the old one.
  await waitForMessageGone(phone, '地址保存成功')
  await change(phone, '详细地址', '北河沿大街 3 号')
  await waitForMessage(phone, '地址保存成功')
  // Both forms were opened with number 2. One phone has stored 3 and this one wants 4, so the same
  // field conflicts and the user has to decide.
  await change(other, '详细地址', '北河沿大街 4 号')
  await other.page.getByRole('alertdialog').getByText('您修改的内容已在别处改过').waitFor()
  await clickInDialog(other, '继续')
  await other.top.getByText('北河沿大街 4 号').waitFor()
  const stored = await phone.control('act', { as: '赵新', path: '/bcenterorg/org/persons/commonaddress/list' })
  // The result combines the street confirmed last, the contact from the second phone and the key
  // 1, although the address was created with the name 家.
  expect(stored).toMatchObject({ aaData: [{ addressInfo: '北河沿大街 4 号', contactPerson: '周岚', addressNature: '1' }] })
})

test('if an address is deleted on another phone during editing, it can be saved as a new address', async () => {
  const phone = await openPhone({ as: '赵新', path: `${list}?type=address` })
  const addresses = '/bcenterorg/org/persons/commonaddress'
  const region = { province: '北京市/北京市/东城区', code: '110000,110100,110101', administrativeRegionId: '110101' }
  const address = { ...region, addressInfo: '北河沿大街 1 号', contactPerson: '赵新', addressNature: '1' }
  await phone.control('act', { as: '赵新', method: 'POST', path: addresses, ...address })
  await phone.restart()
  const loadAddresses = () => phone.control<{ aaData: { id: string }[] }>('act', { as: '赵新', path: `${addresses}/list` })
  await phone.top.getByText('北河沿大街 1 号').click()
  await phone.top.getByLabel('详细地址').fill('北河沿大街 2 号')
  const { aaData } = await loadAddresses()
  // A POST to the path with the id and no fields deletes the address. It comes after the form was
  // opened and edited, so the app learns of the deletion only when it saves.
  await phone.control('act', { as: '赵新', method: 'POST', path: `${addresses}/${aaData[0]!.id}` })
  await button(phone, '保存').click()
  await clickInDialog(phone, '另存')
  await waitForMessage(phone, '地址保存成功')
  expect(await loadAddresses()).toMatchObject({ aaData: [{ addressInfo: '北河沿大街 2 号', contactPerson: '赵新' }] })
})

test('if the upload of a profile picture is refused, it stays selected, and the next save stores it', async () => {
  const phone = await openPhone({ as: '王强' })
  const { page, top } = phone
  await phone.open('/pages/bcenterbiz/mine/index/index')
  const readPictureAddress = () => top.getByRole('button', { name: /王强/ }).getByRole('presentation').first().getAttribute('src')
  const before = await readPictureAddress()
  await top.getByRole('button', { name: /王强/ }).click()
  expect(await button(phone, '保存').isDisabled()).toBe(true)
  await top.getByLabel('更换头像').click()
  // The wait starts before the tap and is awaited afterwards; otherwise the chooser could open
  // before anyone listens. The screenshot merely supplies a valid PNG.
  const chooser = page.waitForEvent('filechooser')
  await top.getByText('选择图片').click()
  await (await chooser).setFiles({ name: 'me.png', mimeType: 'image/png', buffer: await page.screenshot() })
  // Nothing clears this fault before the second save, which is expected to succeed, so it applies
  // to one upload only.
  await phone.control('fault', { path: '/space', code: 500, msg: '存储空间不足' })
  await top.getByText('确定').click()
  await page.getByText('存储空间不足').waitFor()
  await page.goBack()
  await top.getByText('是否保存本次修改的信息').waitFor()
  await phone.page.getByRole('alertdialog').getByText('保存', { exact: true }).click()
  await waitForMessage(phone, '保存成功')
  // The picture may be replaced some time after the message, so its address is polled until it
  // differs from the one read at the start.
  await expect.poll(readPictureAddress).not.toBe(before)
})

test('an address entered without waiting on a slow connection is created once, with the displayed values', async () => {
  const phone = await openPhone({ as: '赵新', path: `${list}?type=address`, delaySeed: 'slow' })
  const { page, top } = phone
  const tap = (target: Locator, times?: number) => tapOn(phone, target, times)
  // Unlike fill, keyboard.type sends the text to whatever has the focus, so a tap that fails to
  // focus the field is noticed.
  const type = async (field: string, text: string) => {
    await tap(top.getByLabel(field))
    await page.keyboard.type(text)
  }
  const region = top.getByRole('button', { name: '地址信息' })
  await tap(button(phone, '新增地址'))
  // The wheels load slowly: the user enters the street first.
  await tap(region)
  await tap(button(phone, '取消'))
  await type('详细地址', '北河沿大街 1 号')
  await tap(region)
  await tap(top.getByText('天津市', { exact: true }))
  await tap(button(phone, '确认'))
  await type('联系人', '赵新')
  // The region is read before saving and compared with the stored province later, so a value that
  // changes after being displayed fails the test. The pattern requires a third part after
  // 天津市/天津市/.
  const regionText = (await region.innerText()).trim()
  expect(regionText).toMatch(/^天津市\/天津市\/./)
  // Two taps and an immediate step back compete with the slow request, yet exactly one address may
  // be stored.
  await tap(button(phone, '保存'), 2)
  await page.goBack()
  await waitForMessage(phone, '地址保存成功')
  const stored = await phone.control('act', { as: '赵新', path: '/bcenterorg/org/persons/commonaddress/list' })
  expect(stored).toMatchObject({ aaData: [{ province: regionText, addressInfo: '北河沿大街 1 号', contactPerson: '赵新' }] })
  expect(stored).toHaveProperty('aaData.length', 1)
})
