addEventListener('install', () => skipWaiting())
addEventListener('activate', (event) => event.waitUntil(clients.claim()))

/** A phone's app comes from "phone." before the name of its server. */
const isServer = (hostname) => location.hostname === `phone.${hostname}`
const isMedia = ({ destination }) => ['image', 'video', 'audio', 'track'].includes(destination)

addEventListener('fetch', (event) => {
  const { origin, hostname, pathname, searchParams } = new URL(event.request.url)
  if (origin === location.origin) {
    if (pathname.startsWith('/saved-files/')) event.respondWith(savedFile(pathname))
    if (pathname === '/exit') event.respondWith(exit(searchParams.get('to')))
  } else if (isMedia(event.request) && !isServer(hostname)) {
    // Another host may lead on to a call of this one, which must not be made in the user's name.
    event.respondWith(fetch(event.request, { credentials: 'omit' }))
  }
})

/** Files that the app has saved in this browser. */
async function savedFile(pathname) {
  const kept = await caches.open('saved-files')
  return (await kept.match(pathname)) ?? new Response('', { status: 404 })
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
