/*
 * Runs the app in a desktop browser as if it were inside Capacitor's Android shell, with the phone
 * simulated in memory. `attach` injects the real bridge script into the page; a call from the app
 * then goes through the `callPhone` binding to `handleMessage`, which finds the handler in
 * `plugins` and returns the answer as JSON to `androidBridge.onmessage`. The web view's special
 * addresses go to `serve` instead, which shares the stored files and announced addresses with the
 * plug-ins. Tests set or read the public fields; `hasAgreed` has to be set before `attach`, which
 * writes it into the script. The functions at the end open, crash and restart the app.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import type { BrowserContext, Route } from 'playwright-core'
import { phoneConfig } from '../tools/android/config.mjs'
import { openPhone, type Phone } from './phone'
import { logIn } from './steps'

/**
 * One call from the bridge. The answer has to carry the same `callbackId`, by which the bridge
 * finds the waiting caller.
 */
interface Message {
  callbackId: string
  pluginId: string
  methodName: string
  options: Record<string, any>
}
/**
 * A handler may return a value or a promise; `handleMessage` awaits both and turns undefined into
 * an empty object.
 */
type Plugin = Record<string, (options: Message['options']) => unknown>

/**
 * The path is relative, so the tests have to run from the project's root folder.
 */
const bridge = readFileSync('node_modules/@capacitor/android/capacitor/src/main/assets/native-bridge.js', 'utf8')

/** The plug-in methods that the phone announces to its web view, read from the plug-ins' sources. */
function readPlugins() {
  // `JSON.stringify` drops an undefined `rtype`, so the two listener methods are announced without
  // a return type.
  const method = (name: string, rtype?: string) => ({ name, rtype })
  const common = [
    method('addListener'),
    method('removeListener'),
    ...['removeAllListeners', 'checkPermissions', 'requestPermissions'].map((name) => method(name, 'promise')),
  ]
  // `readdirSync` throws for a folder that doesn't exist, so such folders are left out first.
  const folders = ['node_modules/@capacitor', 'node_modules/@aparajita', 'android/app/src/main/java'].filter((folder) => existsSync(folder))
  const files = folders.flatMap((folder) => readdirSync(folder, { recursive: true }).map((file) => `${folder}/${String(file)}`))
  return files.flatMap((file) => {
    const source = /\.(java|kt)$/.test(file) ? readFileSync(file, 'utf8') : ''
    // The lazy `[^]*?` also crosses line breaks, so the match runs from the annotation at the
    // start of a line to the class name after it. Files without such a class add no plug-in.
    const own = source.match(/^@CapacitorPlugin[^]*?\bclass (\w+)/m)
    if (!own) return []
    const methods = source.matchAll(/@PluginMethod(?:\(returnType = PluginMethod\.RETURN_(\w+)\))?\s[^{]*?(?:void|fun) (\w+)\(/g)
    // A name in the annotation takes precedence over the class name. Calls arrive under this name,
    // so the keys of `plugins` have to match it.
    const name = own[0].match(/\bname = "(\w+)"/)?.[1] ?? own[1]!
    return { name, methods: [...common, ...[...methods].map(([, type = 'promise', name]) => method(name!, type.toLowerCase()))] }
  })
}

const mimeTypes: Record<string, string> = { png: 'image/png', jpg: 'image/jpeg', svg: 'image/svg+xml', pdf: 'application/pdf' }

/** Simulates an Android phone behind Capacitor's own bridge, as far as the journeys need it. */
export class NativePhone {
  /** Stored files: address → content. */
  readonly files = new Map<string, Buffer>()
  /** The photo album: name → content. */
  readonly album = new Map<string, Buffer>()
  /** The user has accepted the terms of the first start. */
  hasAgreed = true
  /**
   * When set, the app gets it twice: as an `appUrlOpen` event as soon as it listens for that, and
   * as the answer to `getLaunchUrl`.
   */
  launchUrl = ''
  /** The text size of the system; 1 is normal. */
  textScale = 1
  /**
   * This flag and the next only record the app's request; the page stays open.
   */
  hasExited = false
  isMinimized = false
  /** Files that were opened in another app. */
  readonly openedFiles: string[] = []
  /** Server paths that the app has requested from its own address by mistake. */
  readonly strayRequests: string[] = []
  /** What the app has sent to its server, without GET requests. */
  readonly sentRequests: { url: string; data: unknown }[] = []
  /** The length of the longest single message from the page. */
  maxMessageLength = 0
  /** Uploads end when this settles, and fail if it rejects. */
  uploadResult: Promise<unknown> = Promise.resolve()
  /** May change the data of a server response. */
  onResponse = (_url: string, _response: any): void => {}
  /**
   * The original `addListener` calls, kept because `sendEvent` addresses the app by their
   * `callbackId`.
   */
  private listeners: Message[] = []
  /** Addresses that the app may fetch next. */
  private announcedUrls: string[] = []
  /**
   * Set by `attach`, so events and server requests work only after it has run.
   */
  private context!: BrowserContext
  private server = ''
  private app = ''

  /** Serves the app from the phone's own address, and returns that address. */
  attach = async (context: BrowserContext, address: string): Promise<string> => {
    // App and server share the port of the test address and differ in the host name, so they are
    // different origins for the browser, as on a real phone.
    const { port } = new URL(address)
    const { server, plugins } = phoneConfig({ server: 'http://server.localhost', edition: 'selvar' })
    this.context = context
    this.server = `http://server.localhost:${port}`
    this.app = `http://${server.hostname}:${port}`
    await context.exposeBinding('callPhone', async ({ frame }, text: string) => {
      // This counts UTF-16 units of the JSON text, not bytes; base64 data in a message counts in
      // full.
      this.maxMessageLength = Math.max(this.maxMessageLength, text.length)
      // Android responds only to the main frame.
      const response = frame.parentFrame() ? undefined : await this.handleMessage(JSON.parse(text))
      // Nothing is sent back for a call from a subframe or for `addListener`, whose callback has
      // to wait for events.
      if (response)
        await frame.evaluate((payload) => (globalThis as any).androidBridge.onmessage({ data: payload }), JSON.stringify(response))
    })
    // The script runs in each new document before the page's own scripts, and the origin check
    // leaves others, such as `about:blank`, alone. The globals have to precede the bridge, which
    // reads them as it starts: `androidBridge` makes it choose the Android platform.
    await context.addInitScript(`if (location.origin === '${this.app}') {
      server = '${this.server}'
      if (${this.hasAgreed}) localStorage.hasAgreed = true
      androidBridge = { postMessage: callPhone }
      Capacitor = { DEBUG: false, isLoggingEnabled: false, Plugins: {}, PluginHeaders: ${JSON.stringify(readPlugins())} }
      CapacitorNativeConfig = { cookiesEnabled: false, httpEnabled: ${plugins.CapacitorHttp?.enabled} }
      WEBVIEW_SERVER_URL = '${this.app}'
      ${bridge}
    }`)
    // Only these special paths on the app's own origin are intercepted; its pages and scripts
    // still come from the test server.
    await context.route(
      ({ origin, pathname }) => origin === this.app && /^\/_?(kolt|capacitor)_/.test(pathname),
      (route) => this.serve(route),
    )
    return `${this.app}/`
  }

  /**
   * Turns a plug-in call into the answer that the bridge expects. A failure becomes an answer too,
   * so the app's promise rejects instead of staying open.
   */
  private async handleMessage({ callbackId, pluginId, methodName, options }: Message) {
    if (methodName === 'addListener') {
      this.listeners.push({ callbackId, pluginId, methodName, options })
      return this.launchUrl && options.eventName === 'appUrlOpen'
        ? this.sendEvent(pluginId, 'appUrlOpen', { url: this.launchUrl })
        : undefined
    }
    const payload = { callbackId, pluginId, methodName, save: false }
    try {
      // A plug-in or method without a handler succeeds with an empty object, so the app can call
      // more than is simulated here.
      return { ...payload, success: true, data: (await this.plugins[pluginId]?.[methodName]?.(options)) ?? {} }
    } catch (failure) {
      // An error without a code of its own is reported as `ConnectException`. Playwright adds a
      // call log below the first line of its messages, which the app shouldn't see.
      const { message, code = 'ConnectException', data } = failure as Error & { code?: string; data?: object }
      return { ...payload, success: false, error: { message: message.split('\n')[0], code, data } }
    }
  }

  /** Sends an event to its listeners in the app. */
  async sendEvent(pluginId: string, eventName: string, data: object): Promise<void> {
    const matching = this.listeners.filter((it) => it.pluginId === pluginId && it.options.eventName === eventName)
    for (const { callbackId } of matching) {
      // `save: true` makes the bridge keep the callback for further events; the answers to
      // ordinary calls have `save: false`.
      const text = JSON.stringify({ callbackId, pluginId, methodName: 'addListener', save: true, success: true, data })
      await this.context.pages()[0]!.evaluate((payload) => (globalThis as any).androidBridge.onmessage({ data: payload }), text)
    }
  }

  /** Sends a request outside the web view: with all cookies, and without CORS. */
  private async fetchFromServer(url: string, { headers, ...options }: Parameters<BrowserContext['request']['fetch']>[1] = {}) {
    const { host, port } = new URL(url)
    // The cookies are looked up under the original address, before the host is replaced, as they
    // are stored for that host.
    const cookies = await this.context.cookies(url)
    const cookie = cookies.map(({ name, value }) => `${name}=${value}`).join('; ')
    // Only browsers resolve names below "localhost".
    return this.context.request.fetch(url.replace(host, `localhost:${port}`), { ...options, headers: { ...headers, host, cookie } })
  }

  /**
   * Serves both writing and appending. For an append to a file that doesn't exist, `before` is
   * undefined, so the default applies and the file is created.
   */
  private writeFile = ({ directory, path, data }: Message['options'], before: Buffer = Buffer.alloc(0)) => {
    const uri = `file:///${directory}/${path}`
    // The limit holds for each part of the path, in UTF-8 bytes: 85 Chinese characters of 3 bytes
    // make 255 and pass, 86 make 258 and fail. The check comes before the write, so a failed call
    // stores nothing.
    if (path.split('/').some((name: string) => Buffer.byteLength(name) > 255)) throw new Error('ENAMETOOLONG (File name too long)')
    this.files.set(uri, Buffer.concat([before, Buffer.from(data, 'base64')]))
    return { uri }
  }

  /**
   * The handlers by plug-in and method. What they return becomes `data` in the answer.
   */
  private plugins: Record<string, Plugin> = {
    Album: { save: ({ uri, name }) => void this.album.set(name, this.files.get(uri)!) },
    CapacitorCookies: {
      // The app passes further cookie attributes inside `path`, so `SameSite` is read from there.
      setCookie: ({ url, key, value, path = '/' }) =>
        this.context.addCookies([{ url, name: key, value, sameSite: path.includes('; SameSite=Strict') ? 'Strict' : 'None' }]),
      // `clearCookies` removes all cookies and restores the others, even those deleted in the meantime.
      deleteCookie: ({ url, key }) => this.context.addCookies([{ url, name: key, value: '', expires: 1 }]),
    },
    CapacitorHttp: {
      request: async ({ url, method, headers = {}, data, dataType }) => {
        // Recorded before sending, so requests that fail are listed too.
        if (method !== 'GET') this.sentRequests.push({ url, data })
        const type = Object.entries<string>(headers).find(([name]) => name.toLowerCase() === 'content-type')?.[1]
        // Multipart data brings its own header, since the boundary there has to match the one in
        // the body. Other data is sent only if the app names a content type.
        const body = dataType === 'formData' ? this.toMultipart(data) : { headers, data: type ? data : undefined }
        const response = await this.fetchFromServer(url, { method, ...body })
        const payload = response.headers()['content-type']?.includes('json') ? await response.json() : await response.text()
        // Runs before the app gets the payload, so a test can change a JSON object in place; a
        // text can't be changed this way.
        this.onResponse(url, payload)
        return { url, status: response.status(), headers: response.headers(), data: payload }
      },
    },
    Filesystem: {
      requestPermissions: () => ({ publicStorage: 'granted' }),
      writeFile: (options) => this.writeFile(options),
      appendFile: (options) => this.writeFile(options, this.files.get(`file:///${options.directory}/${options.path}`)),
      getUri: ({ directory, path }) => ({ uri: `file:///${directory}/${path}` }),
      deleteFile: ({ directory, path }) => void this.files.delete(`file:///${directory}/${path}`),
      rename: ({ directory, from, to }) => {
        const [source, target] = [from, to].map((path) => `file:///${directory}/${path}`)
        this.files.set(target!, this.files.get(source!)!)
        this.files.delete(source!)
      },
      rmdir: ({ directory, path }) => {
        // The slash at the end keeps a folder `a` from also matching files in `ab`. A `Map` allows
        // deletion while its keys are iterated.
        for (const file of this.files.keys()) if (file.startsWith(`file:///${directory}/${path}/`)) this.files.delete(file)
      },
      readdir: ({ directory, path }) => {
        // Both `docs` and `docs/` end in exactly one slash here.
        const start = `file:///${directory}/${path}`.replace(/\/*$/, '/')
        const found = [...this.files].filter(([file]) => file.startsWith(start))
        // Files in subfolders are listed with their relative path, such as `sub/a.pdf`. An unknown
        // folder gives an empty list, not an error.
        return { files: found.map(([file, { length }]) => ({ name: file.slice(start.length), size: length, mtime: 0, uri: file })) }
      },
    },
    Downloads: { announce: ({ url }) => void this.announcedUrls.push(url) },
    FileViewer: { openDocumentFromLocalPath: ({ path }) => void this.openedFiles.push(path) },
    FileTransfer: {
      // For a file of 4000 bytes, the app sees progress at 1000, then the upload waits for
      // `uploadResult`, and 4000 follows only after the server has accepted the file.
      uploadFile: async ({ url, path, fileKey, mimeType }) => {
        const buffer = this.files.get(path)!
        const sendProgress = (bytes: number) =>
          this.sendEvent('FileTransfer', 'progress', { type: 'upload', url, bytes, contentLength: buffer.length })
        await sendProgress(buffer.length / 4)
        // A promise that a test leaves pending holds the upload at a quarter; a rejected one ends
        // it before the server gets a request.
        await this.uploadResult
        const name = path.split('/').at(-1)
        const response = await this.fetchFromServer(url, { method: 'POST', multipart: { [fileKey]: { name, mimeType, buffer } } })
        // Playwright doesn't throw for an error status, so this does; `handleMessage` passes
        // `data` on to the app.
        if (!response.ok()) throw Object.assign(new Error(), { data: { httpStatus: response.status(), body: await response.text() } })
        await sendProgress(buffer.length)
        return { responseCode: String(response.status()), response: await response.text() }
      },
    },
    SecureStorage: { internalGetItem: () => ({ data: null }) },
    BiometricAuthNative: { checkBiometry: () => ({ isAvailable: false, biometryTypes: [] }) },
    App: {
      exitApp: () => void (this.hasExited = true),
      minimizeApp: () => void (this.isMinimized = true),
      getLaunchUrl: () => ({ url: this.launchUrl }),
    },
    TextSize: { get: () => ({ scale: this.textScale }) },
    Network: { getStatus: () => ({ connected: true, connectionType: 'wifi' }) },
  }

  /** File names are encoded with one byte for each character. */
  private toMultipart(parts: Record<'key' | 'value' | 'fileName' | 'contentType', string>[]) {
    const boundary = crypto.randomUUID()
    // With `latin1`, Node keeps only the low byte of a character: U+82CF becomes the byte CF. A
    // name with such characters therefore arrives intact only if the app has already turned its
    // bytes into single characters.
    const buffers = parts.flatMap(({ key, value, fileName, contentType }) => [
      Buffer.from(`--${boundary}\r\nContent-Disposition: form-data; name="${key}"; filename="${fileName}"\r\n`, 'latin1'),
      Buffer.from(`Content-Type: ${contentType}\r\n\r\n`),
      Buffer.from(value, 'base64'),
      Buffer.from('\r\n'),
    ])
    const data = Buffer.concat([...buffers, Buffer.from(`--${boundary}--\r\n`)])
    return { data, headers: { 'content-type': `multipart/form-data; boundary=${boundary}` } }
  }

  /** Requests that the phone itself answers: stored files, and fetches from other hosts. */
  private async serve(route: Route): Promise<void> {
    const { pathname, searchParams } = new URL(route.request().url())
    const file = decodeURIComponent(pathname.replace('/_capacitor_file_', 'file://'))
    if (pathname.startsWith('/_capacitor_http')) {
      const index = this.announcedUrls.indexOf(searchParams.get('u')!)
      if (index < 0) return route.fulfill({ status: 403 })
      try {
        // `splice` takes the address off the list before the request, so a second fetch, even
        // after a failure, needs a new announcement.
        const response = await this.fetchFromServer(this.announcedUrls.splice(index, 1)[0]!)
        // The page gets this answer from its own origin, so the server's CORS header has no place
        // in it.
        const { 'access-control-allow-origin': _, ...headers } = response.headers()
        return await route.fulfill({ status: response.status(), headers, body: await response.body() })
      } catch {
        // No connection, or the phone is closed already.
        return route.abort().catch(() => {})
      }
    }
    if (this.files.has(file)) return route.fulfill({ body: this.files.get(file), contentType: mimeTypes[file.split('.').at(-1)!] ?? '' })
    if (pathname.startsWith('/kolt')) this.strayRequests.push(pathname)
    return route.fulfill({ status: 404 })
  }
}

/** Opens the installed app, logged in as 李敏. */
export async function openNativePhone(native = new NativePhone()) {
  // `attach` is an arrow function in a field, so it keeps its `this` when passed on its own.
  const phone = await openPhone({ attach: native.attach, path: '#/pages/bcenterbiz/login/index/index' })
  await phone.top.getByRole('checkbox').click()
  await logIn(phone, '13800000001')
  // This text appears after the login, so tests start from a loaded home page.
  await phone.top.getByText('苏州澄湖精密机械有限公司').waitFor()
  return { native, phone }
}

/** The input that the app has saved for recovery. */
export const readSavedInput = ({ page }: Phone) =>
  page.evaluate(async () => {
    // Handles success only: if a request fails, the promise stays pending and the test runs into
    // its timeout.
    const done = <T>(request: IDBRequest<T>) => new Promise<T>((resolve) => (request.onsuccess = () => resolve(request.result)))
    const db = await done(indexedDB.open('typed'))
    const texts = await done(db.transaction('copies').objectStore('copies').getAll())
    // An open connection would block a later upgrade or deletion of the database by the app.
    db.close()
    return texts.join('')
  })

/** Simulates an empty battery: the app gets no event before it ends. The browser then restores the tab. */
export async function crash({ page }: Phone) {
  // In the capture phase, `window` comes before `document`, so the app's handlers there don't see
  // these events and can't save at the last moment.
  await page.evaluate(() => {
    for (const name of ['visibilitychange', 'pagehide', 'beforeunload'])
      addEventListener(name, (event) => event.stopImmediatePropagation(), { capture: true })
  })
  await page.goto('about:blank')
  await page.goBack()
}

/** The phone ends the app in the background; the user opens it again. */
export async function endApp({ page, top }: Phone) {
  // Unlike in `crash`, the app is told that it goes to the background and can still save. The
  // property has to be overridden because the page stays visible in the test browser; the override
  // ends with the document.
  await page.evaluate(() => {
    Object.defineProperty(document, 'hidden', { configurable: true, value: true })
    document.dispatchEvent(new Event('visibilitychange'))
  })
  // The part after `#` holds the current page. Without it, the app begins at its start page, as
  // after a tap on its icon.
  const [start] = page.url().split('#')
  await page.goto('about:blank')
  await page.goto(start!)
  const skip = top.getByText('跳过')
  // Either the start screen or the offer to continue may come first. `first()` is needed because
  // Playwright rejects a locator that matches both.
  await skip
    .or(page.getByRole('button', { name: '继续填写' }))
    .first()
    .waitFor()
  if (await skip.isVisible()) await skip.click()
}
