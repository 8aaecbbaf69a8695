addEventListener('install', () => skipWaiting())
addEventListener('activate', (event) => event.waitUntil(clients.claim()))

/** A phone's app comes from "phone." before the name of its server. */
const isServer = (hostname) => location.hostname === `phone.${hostname}`
const isMedia = ({ destination }) => ['image', 'video', 'audio', 'track'].includes(destination)

addEventListener('fetch', (event) => {
  const { request } = event
  const { origin, hostname, pathname, searchParams } = new URL(request.url)
  const range = request.headers.get('range')
  if (origin === location.origin) {
    if (pathname.startsWith('/saved-files/')) event.respondWith(savedFile(pathname, range))
    if (pathname === '/exit') event.respondWith(exit(searchParams.get('to')))
  } else if (isMedia(request) && !isServer(hostname)) event.respondWith(fetchWithoutLogin(request, range))
})

/** Another host may lead on to a call of this one, which must not be made in the user's name. */
async function fetchWithoutLogin(request, range) {
  // A changed request loses its referrer policy and its range.
  const options = { credentials: 'omit', referrerPolicy: request.referrerPolicy }
  // iPhones play only videos that arrive in the requested parts. Only hosts that allow other origins accept the range.
  const part = range && (await fetch(request.url, { ...options, headers: { range } }).catch(() => undefined))
  return part || fetch(request, options)
}

/** A file that the app has saved in this browser, or the part of it that a player requests. */
async function savedFile(pathname, range) {
  const kept = await caches.open('saved-files')
  const response = await kept.match(pathname)
  if (!response) return new Response('', { status: 404 })
  const [, start, end] = /^bytes=(\d+)-(\d*)$/.exec(range) ?? []
  if (!start) return response
  const file = await response.blob()
  const part = file.slice(Number(start), end ? Number(end) + 1 : file.size)
  const headers = new Headers(response.headers)
  headers.set('content-range', `bytes ${start}-${Number(start) + part.size - 1}/${file.size}`)
  return new Response(part, { status: 206, headers })
}

/** A page without an origin: the browser takes what it leads to for another site's wish. */
function exit(to) {
  const { protocol, href } = new URL(to)
  if (!/^https?:$/.test(protocol)) return Response.error()
  const address = href.replace(/&/g, '&amp;').replace(/"/g, '&quot;')
  return new Response(`<meta http-equiv="refresh" content="0;url=${address}">`, {
    headers: {
      'content-type': 'text/html;charset=utf-8',
      'content-security-policy': 'sandbox allow-scripts allow-downloads',
      'referrer-policy': 'no-referrer',
    },
  })
}
