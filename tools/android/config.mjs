import { readFileSync } from 'node:fs'
import { editionFault } from '../editions.mjs'

/** A name, as the app's own host lies below it; no path, as the app adds its own. */
function isServer(address) {
  if (!URL.canParse(address)) return false
  const { protocol, origin, hostname } = new URL(address)
  return protocol === 'https:' && origin === address && URL.canParse(`https://phone.${hostname}`)
}

/** Without them a phone would have no server, or could not log in to it. */
export const missingSettings = ({ SERVER = '', AES_KEY = '', EDITION = 'selvar' }) =>
  [
    !isServer(SERVER) && 'SERVER: the address of the platform, "https://" and a name, without a path',
    AES_KEY.length !== 16 && 'AES_KEY: the 16 characters by which that server reads passwords',
    editionFault(EDITION),
  ].filter(Boolean)

/** What Capacitor is told about an edition that speaks to a server ("https://…"). */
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
      // Below the server's own name, so that its pages in a frame get the login's cookies. What the app has stored goes by it.
      hostname: `phone.${new URL(server).hostname}`,
      errorPath: 'old-web-view.html',
    },
    android: {
      // The first that knows `color-mix`.
      minWebViewVersion: 111,
      // The app's own plug-in for downloads answers them.
      resolveServiceWorkerRequests: false,
    },
    plugins: {
      // The app closes it as soon as it has a page; where the web view is too old, nobody else would.
      SplashScreen: { launchShowDuration: 3000 },
      // Sends uploads and downloads through the phone: the server permits no foreign origins.
      CapacitorHttp: { enabled: true },
      // Dark signs on light pages, also when the phone is dark.
      SystemBars: { style: 'LIGHT', initialViewportFitValueHint: 'cover' },
    },
  }
}
