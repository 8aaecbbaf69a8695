/*
 * Builds the app when its output is out of date and serves it from memory through a Vite server.
 * `builtApp` compares the saved settings and the file times, builds if needed, reads the output
 * into a map and puts its own middleware in front of the sandbox plugin. Requests that the map
 * can't answer go on to the next handler.
 */
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { build, createServer, normalizePath, runnerImport } from 'vite'

export const folder = 'node_modules/.built'
/** The settings and the folder of the last build: a copied `node_modules` contains the build of another clone. */
const settingsFile = `${folder}/.settings`
const sources = [
  'index.html',
  'package-lock.json',
  'settings.ts',
  'vite.config.ts',
  'build',
  'public',
  'src',
  'static',
  'tools/components.mjs',
]
const types = { js: 'text/javascript', css: 'text/css', html: 'text/html', svg: 'image/svg+xml', json: 'application/json' }

/**
 * A missing file counts as time 0, so a missing `index.html` is older than any source and causes a
 * build.
 */
const timeOf = (path) => (existsSync(path) ? statSync(path).mtimeMs : 0)
/**
 * Includes the time of the folder itself, which also changes when a file in it is deleted. The
 * path must exist, or `statSync` throws.
 */
const newest = (path) =>
  Math.max(
    timeOf(path),
    ...(statSync(path).isDirectory() ? readdirSync(path, { recursive: true }).map((file) => timeOf(join(path, file))) : []),
  )

/** A server for the app as users get it, with the sandbox. Builds the app only if something has changed. */
export async function builtApp() {
  const { settings: appSettings } = (await runnerImport('./settings.ts')).module
  const settings = JSON.stringify([process.cwd(), appSettings])
  const isCurrentBuild = existsSync(settingsFile) && readFileSync(settingsFile, 'utf8') === settings
  if (!isCurrentBuild || timeOf(`${folder}/index.html`) < Math.max(...sources.map(newest))) {
    const { NODE_ENV } = process.env
    process.env.NODE_ENV = 'production'
    await build({ mode: 'bench', logLevel: 'error', build: { outDir: folder, emptyOutDir: true, reportCompressedSize: false } })
    process.env.NODE_ENV = NODE_ENV
    // Written only after the build: `emptyOutDir` would delete it earlier, and a failed build must
    // not count as current.
    writeFileSync(settingsFile, settings)
  }
  // Read now, as another run may build again in the meantime.
  const paths = readdirSync(folder, { recursive: true }).filter((path) => statSync(join(folder, path)).isFile())
  // The keys have forward slashes on Windows too, so that they match the paths of requests.
  const files = new Map(paths.map((path) => [normalizePath(path), readFileSync(join(folder, path))]))
  const serve = {
    name: 'built-app',
    enforce: 'pre',
    configureServer({ middlewares }) {
      middlewares.use((request, response, next) => {
        // Turns `/kolt_mobile/view/h5/assets/a.js` into `/assets/a.js`. This must precede the next
        // check, which would otherwise pass shared links on as `/kolt_` requests.
        const path = new URL(request.url, 'http://app').pathname.replace(/^\/kolt_mobile\/view\/h5\//, '/')
        if (path.startsWith('/kolt_')) return next()
        const type = types[path.split('.').at(-1)] ?? (path === '/' ? 'text/html' : 'application/octet-stream')
        // The modules that browser tests import from the running app.
        if (path.startsWith('/src/')) {
          // Hands out the objects of the running app, so that tests share its state instead of
          // loading second copies of the modules.
          response.setHeader('content-type', types.js)
          return response.end('export const { pages, bus, useStore, interactions } = window.bench')
        }
        const file = files.get(path === '/' ? 'index.html' : decodeURI(path.slice(1)))
        if (!file) return next()
        response.setHeader('content-type', type)
        if (path.startsWith('/assets/')) response.setHeader('cache-control', 'max-age=31536000, immutable')
        response.end(file)
      })
    },
  }
  const { module } = await runnerImport('./sandbox/plugin.ts')
  // The config file is not read, so the aliases are repeated here. Port 0 lets the system pick a
  // free port.
  const server = await createServer({
    configFile: false,
    root: process.cwd(),
    resolve: { alias: { '@': resolve('src'), '@edition': resolve(`src/edition/${appSettings.edition}.ts`) } },
    plugins: [serve, module.sandbox()],
    server: { port: 0, hmr: false, watch: null, cors: false },
    optimizeDeps: { noDiscovery: true },
    logLevel: 'error',
  })
  return server.listen()
}
