import { readFileSync } from 'node:fs'

/** What Capacitor is told about an edition that speaks to a server ("https://…"). */
export function phoneConfig({ server, edition }) {
  const record = readFileSync(`src/edition/${edition}.ts`, 'utf8')
  const field = (name) => record.match(`\\b${name}: '([^']+)'`)[1]
  return {
    appId: field('packageName'),
    appName: field('name'),
    webDir: 'dist',
    server: {
      // Below the server's own name, so that its pages in a frame get the login's cookies. What the app has stored goes by it.
      hostname: `phone.${new URL(server).hostname}`,
      errorPath: 'old-web-view.html',
    },
    // The first that knows `color-mix`.
    android: { minWebViewVersion: 111 },
    plugins: {
      // Sends uploads and downloads through the phone: the server permits no foreign origins.
      CapacitorHttp: { enabled: true },
      // Dark signs on light pages, also when the phone is dark.
      SystemBars: { style: 'LIGHT', initialViewportFitValueHint: 'cover' },
    },
  }
}
