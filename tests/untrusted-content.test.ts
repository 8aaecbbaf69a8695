/*
 * Shows content written by others, such as product descriptions, menu icons and mails, and checks
 * that it can't make the browser call the platform with the reader's login, while pictures, links
 * and formatting still work. The content is put into a server response before the page that shows
 * it opens. A foreign host records each request with its cookies and redirects it, and the tests
 * compare its list. Addresses with '/invalid' belong to the platform, and no content may get
 * through to them.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { isSafeStyle } from '../src/corvex-ui/components/d-parse/allowed'
import { NativePhone } from './native-phone'
import { openPhone, type Phone } from './phone'
import { button, waitForMessage } from './steps'

/** Starts another host that redirects requests to `target`. */
async function startForeignServer(target: () => string) {
  // An entry is the path and the cookie header, and trim leaves the bare path if there is no
  // cookie. Comparing with '/end' therefore also proves that no login came along.
  const requests: string[] = []
  const server = createServer(({ url, headers }, response) => {
    // The browser requests it some time after a page has opened.
    if (url === '/favicon.ico') return void response.end()
    requests.push(`${url} ${headers.cookie ?? ''}`.trim())
    // '/end' must not redirect, or a target ending in it would lead to itself forever. `target` is
    // called per request because the tests build it from the port, which is known only once the
    // server listens.
    if (url === '/end') response.end()
    else response.writeHead(302, { location: target() }).end()
  }).listen(0)
  onTestFinished(() => void server.close())
  await new Promise((done) => server.once('listening', done))
  return { port: (server.address() as AddressInfo).port, requests }
}

/** Changes fields of a response, as if another user had written them. Routes miss the requests of a service worker. */
const changeResponse = (phone: Phone, path: RegExp, fields: object) =>
  phone.page.evaluate(
    ([path, fields]) => {
      // Replaces fetch in the open document, so the change ends with a reload. A second call wraps
      // the first, and both changes hold.
      const originalFetch = window.fetch
      window.fetch = async (...call) => {
        const response = await originalFetch(...call)
        if (!path.test(String(call[0]))) return response
        // Reading the body uses it up, so the page gets a new Response with the old status and
        // headers.
        const json = await response.json()
        Object.assign(json.data, fields)
        return new Response(JSON.stringify(json), response)
      }
    },
    [path, fields] as const,
  )
const setDescription = (phone: Phone, detailInfo: string) => changeResponse(phone, /market\/spu\/detail\//, { detailInfo })

// Gradients, calc and transforms pass. A function that can load a file doesn't, not even in
// capitals or with an escape such as \72, which CSS reads as r. var() is refused as well, since
// its value stands elsewhere.
test.each([
  ['rgb(249, 110, 87)', true],
  ['calc((100% - 2 * 8px) / 3)', true],
  ['rotateZ(10deg) translate3d(4px, 2px, 0px) skewX(-12deg)', true],
  ['-webkit-linear-gradient(left, rgba(0, 0, 0, 0.2) 0%, red)', true],
  ['"Songti SC", serif', true],
  ['', false],
  ['url("/a")', false],
  ['linear-gradient(red, blue), URL(/a)', false],
  ['u\\72l(/a)', false],
  ['image-set("/a" 1x)', false],
  ['-webkit-cross-fade(red, blue, 50%)', false],
  ['src("/a")', false],
  ['--calc(1px)', false],
  ['var(--n)', false],
])('isSafeStyle permits %s: %s', (value, isKept) => expect(isSafeStyle(value)).toBe(isKept))

/** All ways to make a browser request a file, each with a number in its address. */
function createRequestingHtml(address: string): string {
  // --n is never set to an address, so var() with a second part falls back to that part. With --m,
  // the address stands in a variable first, and the property only refers to it.
  const styles = ['background', 'list-style', 'border-image', 'mask', 'marker', 'cursor', 'content', 'filter', 'shape-outside'].flatMap(
    (name) =>
      ['url(@)', 'var(--n, url(@))', "var(--n, image-set('@' 1x))", 'if(else: url(@))', 'env(n, url(@))', 'var(--n, ) url(@)'].map(
        (value) => `<p style="--m: url(@); ${name}: ${value}">样式</p><p style="--m: url(@); ${name}: var(--m)">样式</p>`,
      ),
  )
  // Combines 9 tags with 6 attributes, also where they don't belong together. The closing tag
  // takes the first word: 'input type=image' ends with input, 'svg><image' with svg.
  const tags = ['img', 'video', 'audio', 'iframe', 'embed', 'object', 'input type=image', 'link rel=stylesheet', 'svg><image'].flatMap(
    (tag) => ['src', 'srcset', 'poster', 'data', 'href', 'background'].map((name) => `<${tag} ${name}="@"></${tag.match(/^\w+/)![0]}>`),
  )
  let index = 0
  // Each @ gets the next number, ?way=0, ?way=1 and so on, so an unwanted request tells which
  // piece of HTML caused it.
  return [...styles, ...tags, '<style>p { background: url(@) }</style>'].join('').replaceAll('@', () => `${address}?way=${index++}`)
}

test('the product description of a provider cannot send requests with the login of its readers', async () => {
  const phone = await openPhone({ as: '李敏', serviceWorkers: 'allow' })
  const { origin, hostname } = new URL(phone.page.url())
  const platformCalls: string[] = []
  phone.page.on('request', (request) => request.url().includes('/invalid') && platformCalls.push(request.url()))
  const actionUrl = `${origin}/kolt_rest/invalid`
  // Cookies are sent to all ports of a host name: the redirect target would get the login; the first address has another name.
  const host = await startForeignServer(() => `http://${hostname}:${host.port}/end`)
  // Has the platform itself make a short address for actionUrl, which the description then uses as
  // a detour.
  const code = await phone.page.evaluate(async (longUrl) => {
    const response = await fetch('/kolt_rest/s/t', { method: 'POST', body: new URLSearchParams({ longUrl }) })
    return (await response.json()).data
  }, actionUrl)
  await setDescription(
    phone,
    `<p style="color: red; background: u\\72l(${actionUrl})">说明</p><img src="/kolt_rest/./invalid"><img src="/kolt_rest/s/${code}"><img srcset="${actionUrl} 1x"><video poster="${actionUrl}" src="${actionUrl}"></video>
     <table background="${actionUrl}"><tr><td>表</td></tr></table><svg><image href="${actionUrl}"/></svg>
     <img alt="远方" src="http://127.0.0.1:${host.port}/picture"><a href="${actionUrl}">合作</a><a href="/kolt_rest/space/f1">手册.html</a>${createRequestingHtml(actionUrl)}`,
  )
  await phone.open('/pages/market/product-detail/index', { id: 'mg15' })
  await phone.top.getByText('说明', { exact: true }).waitFor()
  // The foreign picture may load and follow its redirect, but both requests must come without a
  // cookie.
  await expect.poll(() => host.requests).toEqual(['/picture', '/end'])

  // Counted before the taps, because neither link may open another page.
  const pagesOpened = phone.page.context().pages().length
  await phone.top.getByText('合作', { exact: true }).click()
  await waitForMessage(phone, '无法打开此链接')
  await phone.top.getByText('手册.html').click()
  await waitForMessage(phone, '文件没有打开，请重试')
  expect([platformCalls, phone.page.context().pages().length]).toEqual([[], pagesOpened])
})

test('the icon of a menu cannot send requests with the login of the user', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const { hostname } = new URL(page.url())
  const host = await startForeignServer(() => `http://${hostname}:${host.port}/end`)
  // Browsers read the backslash as a slash, so the second icon looks like a path on the platform
  // but leads to the other host.
  const icons = ['/kolt_rest/invalid', `/\\127.0.0.1:${host.port}/picture`]
  const menus = icons.map((iconName, i) => ({ id: `m${i}`, showName: `外来菜单${i}`, iconName }))
  // The data is a list, so Object.assign replaces its entries 0 and 1 and leaves later ones.
  await changeResponse(phone, /my_config_menus/, menus)
  // Never responds, so that a picture that requests it stays in the document.
  await page.route('**/kolt_rest/invalid*', () => {})
  const expectSafeIcons = async () => {
    await top.getByText('外来菜单1').waitFor()
    expect(await top.locator('img[src*="/invalid"]').count()).toBe(0)
  }
  await phone.open('/pages/enterprise/application-center-native/index')
  await expectSafeIcons()
  await expect.poll(() => host.requests.length).toBeGreaterThan(0)
  await button(phone, '返回').click()
  await expectSafeIcons()
  // One entry for both pages, without a cookie and without an '/end' after it.
  expect(host.requests).toEqual(['/picture'])
})

test('formatted text from common editors looks as it was written', async () => {
  const phone = await openPhone({ as: '李敏' })
  const html = `<center><font color="#cc0000" size="5" face="SimHei"><b>年终特惠</b></font></center>
    <table width="100%" border="1" cellpadding="4" cellspacing="0" bgcolor="#ffffcc"><tbody><tr><td align="center" valign="top" colspan="2" bgcolor="#eeeeee">规格</td></tr><tr><td nowrap width="40%">型号</td><td>A1</td></tr></tbody></table>
    <hr noshade size="2" width="80%"><ul type="square"><li>一</li></ul><ol start="3" type="a"><li>三</li></ol><p align="right"><u>原价</u><strike>99</strike><sup>2</sup></p>
    <section style="display: flex; justify-content: center; margin: 10px auto"><section style="-webkit-transform: rotateZ(10deg) translate3d(4px, 2px, 0); transform: rotateZ(10deg) translate3d(4px, 2px, 0); background: linear-gradient(90deg, rgba(255, 0, 0, .4) 0%, #fff 80%); padding: 8px calc(1em + 4px); box-shadow: rgba(0, 0, 0, .2) 0 2px 8px">标题</section></section>
    <section style="display: grid; grid-template-columns: repeat(2, minmax(0, 1fr)); width: 300"><p style="transform: skewX(-12deg)">左</p><p style="border-left: 4px solid hsl(200 50% 50%)">右</p></section>
    <p style="mso-pagination: widow-orphan; margin: 0cm 0cm 8pt; font: italic bold 18px/1.8 'Songti SC', serif; text-indent: 2em">正文<span style="background: yellow !important">强调</span></p>
    <section style="width: 677px; padding: 20px"><table style="width: 568pt"><tbody><tr><td style="width: 284pt">项目</td><td>参数</td></tr></tbody></table></section>`
  await setDescription(phone, html)
  await phone.open('/pages/market/product-detail/index', { id: 'mg15' })
  await phone.top.getByText('年终特惠').waitFor()
  const text = phone.top.locator('.d-parse')
  // Some parts ask for a fixed width, such as 677px or 568pt, yet nothing may stick out of the
  // box.
  expect(await text.evaluate((box) => box.scrollWidth - box.clientWidth)).toBe(0)
  const [shown, expected] = await text.evaluate((box, html) => {
    // Copies the box without its children, fills it with the unchanged HTML and puts it after the
    // original, so that both have the same attributes.
    const raw = box.cloneNode() as Element
    raw.innerHTML = html
    box.after(raw)
    // Compares the elements in document order with all their computed properties, sizes included;
    // a dropped or added element fails too.
    return [box, raw].map((root) =>
      Array.from(root.querySelectorAll('*'), (element) => {
        const style = getComputedStyle(element)
        return `${element.localName} ${Array.from(style, (name) => `${name}: ${style.getPropertyValue(name)}`).join('; ')}`
      }),
    )
  }, html)
  expect(shown).toEqual(expected)
})

test('tables in a product description show their whole content without extra space', async () => {
  const phone = await openPhone({ as: '李敏' })
  const slice = `<img src="data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='750' height='300'/%3E" width="750" height="300">`
  // The first table has 60 characters without a space next to short cells, the second three lines
  // in a height of 54px, and the third a picture that must fill its cell.
  await setDescription(
    phone,
    `<table><tr><td>螺栓</td><td>${'M12,'.repeat(15)}</td><td>1200.00<br>1350.00<br>1420.00</td><td>不锈钢</td></tr></table>
     <table style="height: 54px"><tr><td>一<br>二<br>三</td></tr></table>
     <table cellspacing="0" cellpadding="0"><tr style="height: 300px"><td height="300" style="height: 300px">${slice}</td></tr></table>`,
  )
  await phone.open('/pages/market/product-detail/index', { id: 'mg15' })
  const tables = phone.top.locator('.d-parse table')
  const readHiddenSizes = () =>
    tables.evaluateAll((all) => all.map((it) => [it.scrollWidth - it.clientWidth, it.scrollHeight - it.clientHeight].join()))
  await expect.poll(readHiddenSizes).toEqual(['0,0', '0,0', '0,0'])
  // Measures the cell in units of its font size: a price of seven characters must not take much
  // more width than it needs.
  expect(
    await tables.getByText('1350.00').evaluate((cell: HTMLElement) => cell.offsetWidth / parseFloat(getComputedStyle(cell).fontSize)),
  ).toBeLessThan(5)
  // An inline picture usually leaves a gap for descenders below it; here table and picture must be
  // equally high.
  await expect.poll(() => tables.last().evaluate((it: HTMLElement) => it.offsetHeight - it.querySelector('img')!.offsetHeight)).toBe(0)
})

test('in the native app, a picture from another host cannot get the login through a redirect', async () => {
  const host = await startForeignServer(() => `http://server.localhost:${host.port}/end`)
  const native = new NativePhone()
  // Changes the response on the native side; changeResponse would see only calls of window.fetch.
  native.onResponse = (url, response) => {
    if (url.includes('/market/spu/detail/')) response.data.detailInfo = `<img alt="远方" src="http://127.0.0.1:${host.port}/picture">`
  }
  const phone = await openPhone({ attach: native.attach, serviceWorkers: 'allow', path: '#/pages/bcenterbiz/login/index/index' })
  // Gives the browser a login for the redirect target. Cookies ignore the port, so '/end' would
  // arrive with it if the picture were requested with credentials.
  await phone.page.context().addCookies([{ url: 'http://server.localhost', name: 'JWT', value: 'secret' }])
  await phone.open('/pages/market/product-detail/index', { id: 'mg15' })
  await expect.poll(() => host.requests).toEqual(['/picture', '/end'])
})

test("pictures in a mail load from the file storage, but send no other requests with the reader's login", async () => {
  const phone = await openPhone({ as: '李敏' })
  const { page, top } = phone
  const { origin, hostname } = new URL(page.url())
  const host = await startForeignServer(() => `${origin}/kolt_rest/invalid`)
  const platformCalls: string[] = []
  // Counts responses, not requests, because a request that the browser blocks never gets one.
  page.on('response', (response) => response.url().includes('/invalid') && platformCalls.push(response.url()))
  await phone.control('guardFiles')
  const stored = '<img alt="图纸" src="/kolt_rest/space/pic_logo_stack_a">'
  // Three ways: straight to the platform, to another port of its host name, where cookies would go
  // along, and to another host that redirects to the platform.
  const calls = ['/kolt_rest/invalid', `http://${hostname}:${host.port}/call`, `http://127.0.0.1:${host.port}/picture`]
  await changeResponse(phone, /mail\/message\/(manage\/)?detail/, {
    htmlContent: stored + calls.map((address) => `<img src="${address}">`).join(''),
  })
  await phone.open('/pages/mail/mail/index')
  await top.getByRole('button', { name: '收件箱' }).click()
  await top.locator('.mail').first().click()
  // naturalWidth is 0 until a picture has loaded, so a larger value proves that the stored one
  // came through.
  const readPictureWidth = () =>
    top
      .frameLocator('iframe')
      .getByAltText('图纸')
      .evaluate((it: HTMLImageElement) => it.naturalWidth)
  await expect.poll(readPictureWidth).toBeGreaterThan(0)
  await top.getByText('显示图片').click()
  await expect.poll(() => host.requests.length).toBeGreaterThan(0)
  // It loads after the others have loaded or failed.
  await expect.poll(readPictureWidth).toBeGreaterThan(0)
  // '/call' is missing because the address with the platform's host name is not requested at all.
  expect([host.requests, platformCalls]).toEqual([['/picture'], []])
})

test('a link that redirects to the platform gets no login, whether it is tapped, middle-clicked or opened in a frame', async () => {
  const phone = await openPhone({ as: '李敏', serviceWorkers: 'allow' })
  const { page, top } = phone
  const { hostname } = new URL(page.url())
  const host = await startForeignServer(() => `http://${hostname}:${host.port}/end`)
  // The address must arrive unchanged: decoded once too often, &copy; would become ©. The link
  // below escapes & for this reason and stands in single quotes because the address contains a
  // double one.
  const foreignUrl = (path: string) => `http://127.0.0.1:${host.port}/${path}?a=1&copy;"`
  const link = (path: string) => `<a href='${foreignUrl(path).replace('&', '&amp;')}'>查看详情</a>`
  const expectRedirect = async (path: string) => {
    // The pattern also accepts '/end' with a cookie behind it, so a login shows up in the
    // comparison below. There, splice empties the list for the next call.
    await expect.poll(() => host.requests.at(-1)).toMatch(/^\/end/)
    expect(host.requests.splice(0)).toEqual([`/${path}?a=1&copy;%22`, '/end'])
  }

  await setDescription(phone, link('text'))
  await phone.open('/pages/market/product-detail/index', { id: 'mg15' })
  await top.getByText('查看详情').click()
  await expectRedirect('text')
  // A middle click fires auxclick instead of click, so a handler for taps alone would miss it.
  await top.getByText('查看详情').click({ button: 'middle' })
  await expectRedirect('text')
  // Returns null once, as a browser does when it blocks a window, and puts the real function back
  // in the same call.
  await page.evaluate('{ const { open } = window; window.open = () => ((window.open = open), null) }')
  await top.getByText('查看详情').click()
  await waitForMessage(phone, '浏览器拦截了新窗口，请允许后重试')

  await changeResponse(phone, /mail\/message\/(manage\/)?detail/, { htmlContent: link('mail') })
  await phone.open('/pages/mail/mail/index')
  await top.getByRole('button', { name: '收件箱' }).click()
  await top.locator('.mail').first().click()
  await top.frameLocator('iframe').getByText('查看详情').click()
  await expectRedirect('mail')
  await top.frameLocator('iframe').getByText('查看详情').click({ button: 'middle' })
  await expectRedirect('mail')

  await phone.open('/pages/common/external-link', { iframeUrl: foreignUrl('frame') })
  await expectRedirect('frame')
})
