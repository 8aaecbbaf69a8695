// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { withFileExtension } from '../src/shell/files'
import { download } from '../src/shell/transfer'
import { openFrom } from '../src/utils/downloads'
import { fetchPicture } from '../src/utils/images'
import { mount } from './mount'

/** A server that sends a part of the file at each `send`, and ends only with `end`. */
function createSlowServer() {
  // Set when fetch is called, because a stream runs `start` while it is constructed; `send` or
  // `end` before that would fail.
  let body!: ReadableStreamDefaultController<Uint8Array>
  vi.stubGlobal('fetch', async () => new Response(new ReadableStream({ start: (it) => void (body = it) })))
  return { send: () => body.enqueue(new Uint8Array([1])), end: () => body.close() }
}

// The last test waits with setTimeout, which would stand still on a fake clock left behind.
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a download continues as long as data arrives, and fails after a minute without data', async () => {
  vi.useFakeTimers()
  const server = createSlowServer()
  let state = 'busy'
  const downloadEnded = download({ url: '/kolt_rest/space/a' }).catch((failure) => (state = failure.errMsg))
  // Three gaps of 50 seconds make 150 in all, well over a minute, yet none is a minute long by
  // itself. After the last part, 59 seconds change nothing, and 61 end the download.
  for (let i = 0; i < 3; i++) {
    await vi.advanceTimersByTimeAsync(50_000)
    server.send()
  }
  await vi.advanceTimersByTimeAsync(59_000)
  expect(state).toBe('busy')
  await vi.advanceTimersByTimeAsync(2000)
  await downloadEnded
  expect(state).toBe('downloadFile:fail abort')
})

// The body counts as well as the type: an error in JSON is refused even as image/png, and '%PDF'
// is accepted as a file even as text/html. HTML under a name such as 报价.xls passes with a table,
// but not with a login form.
test.each([
  ['{"code":500,"msg":"文件已被删除"}', 'image/png', false, false],
  ['{"code":"500","msg":null}', 'application/json', false, false],
  ['{"code":500,"msg":"","data":"文件已被删除"}', 'application/json', false, false],
  ['{"code":0,"msg":"成功"}', 'application/json', true, true],
  ['{"code":200,"msg":"OK","data":[7]}', 'application/json', true, true],
  ['{"code":7,"name":"轴承"}', 'application/json', true, true],
  ['{"code":"A7","msg":"轴承"}', 'application/json', true, true],
  ['', 'image/png', false, false],
  ['\uFEFF\n<h1>Bad Gateway</h1>', 'text/html', false, false],
  ['%PDF-1.7 <h1>', 'text/html', true, false],
  ['<h1>产品说明</h1>', 'text/html', true, false, '说明.HTML'],
  ['<table><td>轴承</td></table>', 'text/html', true, false, '报价.xls'],
  ['<html xmlns:x="urn:schemas-microsoft-com:office:excel"><script>', 'text/html', true, false, '报价.xls'],
  ['<!doctype html><form action="/login">', 'text/html', false, false, '报价.xls'],
  ['<html><script src="/login.js"></script>', 'text/html', false, false, '合同.DOC'],
  ['<meta http-equiv="refresh" content="0;url=/login">', 'text/html', false, false, '说明.txt'],
  ['用 <form> 填写', 'text/html', true, false, '说明.txt'],
])(
  'the response %s with the type %s is accepted as a file: %s, and as a picture: %s',
  async (body, type, isFile, isPicture, name?: string) => {
    // Both functions fetch, and a body can be read only once, so each call gets a new Response.
    vi.stubGlobal('fetch', async () => new Response(body, { headers: { 'content-type': type } }))
    const isFetched = (fetched: Promise<unknown>) => fetched.then(Boolean, () => false)
    expect([await isFetched(download({ url: '/a', name })), await isFetched(fetchPicture('/a'))]).toEqual([isFile, isPicture])
  },
)

test('withFileExtension adds the missing extension .doc to the name of a Word file', () => {
  expect(withFileExtension('报名表', new Blob([], { type: 'application/msword' }))).toBe('报名表.doc')
})

test.each([
  ['opens if the page is still open', true, 1],
  ["doesn't open if the page was closed meanwhile", false, 0],
])('a downloaded file %s', async (_, isPageOpen, times) => {
  const { page } = mount({ render: () => null })
  const open = vi.spyOn(window, 'open').mockReturnValue(window)
  // On the second run, spyOn returns the spy that is already there; without clearing, it would
  // still count the call of the first case.
  open.mockClear()
  const server = createSlowServer()
  const openResult = openFrom('/kolt_rest/space/a', '合同.pdf')
  // Gives openFrom time to call fetch, before which there is no stream to send to.
  await new Promise((done) => setTimeout(done))
  server.send()
  // The stream stays open if the page is closed, so openResult can't settle by the end of the
  // data.
  if (!isPageOpen) page.close()
  else server.end()
  expect(await openResult).toBe(isPageOpen)
  expect(open).toHaveBeenCalledTimes(times)
})
