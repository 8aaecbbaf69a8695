import { readFileSync } from 'node:fs'
import { editionFault } from '../editions.mjs'

/** A host name, as the app's own host is a subdomain of it; no path, as the app adds its own. */
function isServer(address) {
  if (!URL.canParse(address)) return false
  const { protocol, origin, hostname } = new URL(address)
  return protocol === 'https:' && origin === address && URL.canParse(`https://phone.${hostname}`)
}

/** Without these, a phone would have no server or couldn't log in to it. */
export const missingSettings = ({ SERVER = '', AES_KEY = '', EDITION = 'selvar' }) =>
  [
    !isServer(SERVER) && 'SERVER: the address of the platform, such as https://app.example.com',
    AES_KEY.length !== 16 && 'AES_KEY: the 16 characters with which the server decrypts passwords',
    editionFault(EDITION),
  ].filter(Boolean)

/** Capacitor's configuration for an edition and a server ("https://…"). */
export function phoneConfig({ server, edition }) {
  const read = (file, name) => readFileSync(file, 'utf8').match(`\\b${name}: '?([^',]+)`)[1]
  const record = `src/edition/${edition}.ts`
  const system = 'src/shell/system.ts'
  return {
    appId: read(record, 'packageName'),
    appName: read(record, 'name'),
    version: { name: read(system, 'versionName'), code: Number(read(system, 'versionCode')) },
    webDir: 'dist',
    server: {
      // A subdomain of the server, so that its pages in frames get the login's cookies. With another name, the app's stored data would be
      // lost.
      hostname: `phone.${new URL(server).hostname}`,
      errorPath: 'old-web-view.html',
    },
    android: {
      // The first version with `color-mix`.
      minWebViewVersion: 111,
      // `DownloadsPlugin` handles them.
      resolveServiceWorkerRequests: false,
    },
    plugins: {
      // The app closes it with its first page; the time limit is for web views that are too old.
      SplashScreen: { launchShowDuration: 3000 },
      // Sends uploads and downloads through native code, as the server allows no foreign origins.
      CapacitorHttp: { enabled: true },
      // Dark icons on light pages, even in dark mode.
      SystemBars: { style: 'LIGHT', initialViewportFitValueHint: 'cover' },
    },
  }
}
