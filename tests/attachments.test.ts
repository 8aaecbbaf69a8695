/*
 * Tests uploading, previewing and downloading attachments, and the page that lists the saved
 * files. Most tests start on the annex-upload page of the kit, hold or break requests to /space,
 * and then compare the messages with the files that are listed. Held requests keep a download
 * running while the test changes something else, such as the account or the open page, and calling
 * the release function lets it go on. The helpers for group downloads and list rows stand in the
 * middle of the code and also serve tests above them.
 */
import { expect, test } from 'vitest'
import { openPhone, type Phone } from './phone'
import { button, holdRequests, waitForClosedSheets } from './steps'

/**
 * Taps the first button with the name of the file, then the action in the sheet that opens. It
 * returns after the sheets have closed, so the caller can go on with the next file at once.
 */
async function chooseAction(phone: Phone, file: string, action: string) {
  await phone.top.getByRole('button', { name: file, exact: true }).first().click()
  await phone.top.getByText(action, { exact: true }).click()
  await waitForClosedSheets(phone)
}

test("a failed download doesn't stop other downloads, and can be retried", async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/annex-upload' })
  const contract = '启岚机械2026年度设备维保框架合同（终稿）.pdf'
  // Keeps the contract download running while the other one fails twice.
  const release = await holdRequests(phone, '**/space/pic_logo_buildings-2_5r6E5rmW57K-5a-G*')
  await chooseAction(phone, contract, '下载')
  await chooseAction(phone, '报价单.xlsx', '下载')
  await phone.page.getByText('报价单.xlsx下载失败').waitFor()
  // From now on the server answers with a login page and the default status 200. The app has to
  // treat this as a failure too, instead of saving the HTML as a spreadsheet.
  await phone.page.route('**/space/gone*', (call) => call.fulfill({ contentType: 'text/html', body: '<!doctype html>请登录' }))
  await phone.page.getByRole('button', { name: '重新下载' }).click()
  await phone.page.getByText('报价单.xlsx下载失败').waitFor()
  await phone.page.getByRole('button', { name: '取消' }).click()
  // The contract is released after both failures and the cancelled retry, so its success shows
  // that they didn't affect it.
  release()
  await phone.page.getByText(`${contract}下载完成`).waitFor()
})

test('if another user logs in during a download, only the user who has started the download sees the file', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/annex-upload' })
  // Appends the expression to useStore() in the browser, so it can be a property path or a method
  // call.
  const evaluateStore = <T>(expression: string) =>
    phone.page.evaluate<T>(`import('/src/store/index.ts').then(({ useStore }) => useStore().${expression})`)
  const changeAccount = (id: string) => evaluateStore(`setStore('vUserInfo.accountId', '${id}')`)
  const accountId = await evaluateStore<string>('vUserInfo.accountId')
  // logo and rows are declared further down. That works because the body of a test runs after the
  // whole module has been evaluated.
  const release = await holdRequests(phone, `**/space/${logo}*`)
  const name = '启岚机械2026年度设备维保框架合同（终稿）.pdf'
  await chooseAction(phone, name, '下载')
  await phone.open('/pages/bcenterbiz/mine/my-file/index')
  // The list already shows the file while its download is held.
  await rows(phone).getByText(name).waitFor()
  await changeAccount('another')
  await phone.top.getByText('暂无内容').waitFor()
  release()
  // An empty list of running downloads means that the download has ended. Without this wait, the
  // next check could pass simply because the dialog hasn't come yet.
  await expect.poll(() => evaluateStore('vFileDownloading.length')).toBe(0)
  expect(await phone.page.getByRole('alertdialog').count()).toBe(0)
  // The file is back for the first account, so it was saved for the user who started the download
  // and not for the one logged in at its end.
  await changeAccount(accountId)
  await rows(phone).getByText(name).waitFor()
})

test('files that are empty, unreadable or refused by the server are not attached', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/annex-upload' })
  const add = async (text = '说明') => {
    const chooser = phone.page.waitForEvent('filechooser')
    await phone.top.getByText('上传附件').click()
    await (await chooser).setFiles({ name: '说明.txt', mimeType: 'text/plain', buffer: Buffer.from(text) })
  }
  // An empty text gives a buffer of 0 bytes.
  await add('')
  await phone.page.getByText('「说明.txt」是空文件，没有添加').waitFor()
  await phone.control('fault', { path: '/space', code: 500, msg: '空间已满' })
  await add()
  await phone.page.getByText('空间已满').waitFor()
  // Still the two attachments from the start: neither the empty file nor the refused one counts.
  // The same file is accepted on the next attempt, which raises the count to 3.
  expect(await phone.top.locator('output').textContent()).toBe('2 个附件')
  await add()
  await phone.top.getByText('3 个附件').waitFor()

  // Simulates a file from an app that can't provide its content.
  await phone.page.evaluate('Blob.prototype.arrayBuffer = () => Promise.reject(new DOMException())')
  await add()
  await phone.page.getByText('无法获取该文件类型地址').waitFor()
  expect(await phone.top.locator('output').textContent()).toBe('3 个附件')
})

// The UTF-8 sample contains genuine replacement characters, so finding such characters in the
// decoded text doesn't prove that the charset was wrong.
test.each([
  ['GBK', Buffer.from([0xb6, 0xa9, 0xb5, 0xa5, 0x20, 0x37])],
  ['UTF-8', Buffer.from('订单 7 \uFFFD\uFFFD\uFFFD')],
])('a text file in %s opens with the right characters', async (charset, buffer) => {
  const phone = await openPhone({ as: '李敏', path: '#kit/annex-upload' })
  const chooser = phone.page.waitForEvent('filechooser')
  await phone.top.getByText('上传附件').click()
  await (await chooser).setFiles({ name: `${charset}.txt`, mimeType: 'text/plain', buffer })
  // The preview opens in a new window, so the wait for it has to start before the tap.
  const previewPage = phone.page.waitForEvent('popup')
  await chooseAction(phone, `${charset}.txt`, '预览')
  await (await previewPage).getByText('订单 7').waitFor()
})

/**
 * The ID under which the contract on the kit page is requested. The first entry of files uses it
 * too, which makes both names refer to the same download.
 */
const logo = 'pic_logo_buildings-2_5r6E5rmW57K-5a-G'
/**
 * Covers the special cases of a group: a file that may already be downloading, two names that are
 * equal once the folder part is dropped, and a file whose download fails.
 */
const files = [
  { fileRefId: logo, fileName: '合同.pdf' },
  { fileRefId: 'pic_logo_stack_a', fileName: '../照片.png' },
  { fileRefId: 'pic_logo_stack_b', fileName: '照片.png' },
  { fileRefId: 'gone', fileName: '报价单.xlsx' },
]

async function downloadAll(phone: Phone, attachments = files) {
  await phone.open('/pages/enterprise/download-file/index', {}, attachments)
  await phone.top.getByRole('button', { name: '全选' }).click()
  await phone.top.getByRole('button', { name: '确定' }).click()
}
const rows = (phone: Phone) => phone.top.getByRole('listitem')

test('if a download in a group of files fails, the remaining files are kept, even those with identical names', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/annex-upload' })
  const release = await holdRequests(phone, `**/space/${logo}*`)
  // Starts the contract on its own first, so that the group meets a download with the same ID that
  // is still running.
  await chooseAction(phone, '启岚机械2026年度设备维保框架合同（终稿）.pdf', '下载')
  await downloadAll(phone)
  await phone.page.getByText('《合同.pdf》文件已在下载中').waitFor()
  release()
  await rows(phone).filter({ hasText: '报价单.xlsx' }).getByText('下载失败').waitFor()
  await phone.page.getByRole('alertdialog', { name: '下载成功' }).getByRole('button').first().click()
  // Three of the four files are available: the two pictures and the one that was already being
  // downloaded.
  expect(await phone.top.getByText('已下载（点击预览）').count()).toBe(3)

  await phone.open('/pages/bcenterbiz/mine/my-file/index')
  await rows(phone).first().waitFor()
  const names = (await rows(phone).locator('strong').allTextContents()).toSorted()
  // The shared file is listed once, under the name of its first download. The second picture gets
  // a number, and the failed file stays in the list. Both sides are sorted, so the order on the
  // page doesn't matter.
  expect(names).toEqual(['启岚机械2026年度设备维保框架合同（终稿）.pdf', '报价单.xlsx', '照片(1).png', '照片.png'].toSorted())
})

test('downloads continue after the page is closed, and 取消 or a full storage leaves no incomplete files', async () => {
  const phone = await openPhone({ as: '李敏', path: '#kit/annex-upload' })
  // Simulates a full storage for PDF files that have content. Entries with a size of 0 and other
  // files still reach the original put. The outer braces keep the constant out of the global
  // scope.
  await phone.page.evaluate(`{
    const put = Cache.prototype.put
    Cache.prototype.put = function (address, answer) {
      const isFull = address.includes('.pdf') && answer.headers.get('x-size') > 0
      return isFull ? Promise.reject(new DOMException('', 'QuotaExceededError')) : put.call(this, address, answer)
    }
  }`)
  await downloadAll(phone)
  await rows(phone).first().getByText('下载失败，手机存储空间不足').waitFor()

  const release = await holdRequests(phone, `**/space/${logo}*`)
  // Tries the failed files again, this time with the PDF held until the page has gone.
  await phone.top.getByRole('button', { name: '确定' }).click()
  await phone.page.goBack()
  await rows(phone).first().waitFor({ state: 'detached' })
  release()
  // The two failures are the PDF, which still doesn't fit, and the file that the server doesn't
  // deliver.
  await phone.page.getByText('2个文件下载失败').waitFor()

  // New IDs make these separate downloads, although the names are the same as before.
  const others = files.map((file) => ({ ...file, fileRefId: `${file.fileRefId}2` }))
  // Matches IDs that end in 2, directly before the query or the end of the address. It catches
  // "/space/gone2" but not "/space/gone".
  await holdRequests(phone, /\/space\/[^/?]+2(\?|$)/)
  const requestSent = phone.page.waitForRequest(/\/space\/[^/?]+2(\?|$)/)
  await downloadAll(phone, others)
  // Cancels only after a request has gone out, so that there is a running download to clean up.
  await requestSent
  await phone.top.getByRole('button', { name: '取消' }).click()
  await phone.open('/pages/bcenterbiz/mine/my-file/index')
  // What remains are the two pictures of the first group. Nothing from the cancelled group and no
  // part of the PDF may be listed.
  await expect
    .poll(async () => (await rows(phone).locator('strong').allTextContents()).toSorted())
    .toEqual(['照片.png', '照片(1).png'].toSorted())
})

test('downloads from an older app version stay with the user, not with the phone number', async () => {
  const phone = await openPhone({ as: '李敏' })
  const openFiles = async (number: string) => {
    await phone.page.evaluate(
      `import('/src/store/index.ts').then(({ useStore }) => useStore().setStore('vUserInfo.attributes.phone', '${number}'))`,
    )
    await phone.open('/pages/bcenterbiz/mine/my-file/index')
  }
  // Writes the entries straight into the cache, in the older layout with the phone number in the
  // path. The empty 合同.pdf with a "lock" entry beside it has to appear as a failed download, and
  // an x-time of 1 leads to a date in 1970.
  await phone.page.evaluate(async () => {
    const cache = await caches.open('saved-files')
    for (const [name, text] of Object.entries({ '工资条.pdf': '3月', '合同.pdf': '', '合同.pdflock': '' })) {
      const address = ['/saved-files/_downloads/appFileManager/13800000001', encodeURIComponent(name)].join('/')
      await cache.put(address, new Response(text, { headers: { 'x-size': String(text.length), 'x-time': '1' } }))
    }
  })
  // The first pass uses the number from the stored path, the second a different one. Both must
  // show the same files.
  for (const number of ['13800000001', '13800000009']) {
    await openFiles(number)
    await rows(phone)
      .filter({ hasText: /^工资条\.pdf\s*1970/ })
      .waitFor()
    await rows(phone).filter({ hasText: '合同.pdf' }).getByText('下载失败').waitFor()
    await button(phone, '返回').click()
  }
  await phone.logInAs('王强')
  await phone.page.locator('.page').first().waitFor()
  // Another user who now has the old number must not get the files.
  await openFiles('13800000001')
  await phone.top.getByText('暂无内容').waitFor()
})
