// Answers the addresses of files that the app has saved in this browser.
addEventListener('install', () => skipWaiting())
addEventListener('activate', (event) => event.waitUntil(clients.claim()))
addEventListener('fetch', (event) => {
  const { origin, pathname } = new URL(event.request.url)
  if (origin !== location.origin || !pathname.startsWith('/saved-files/')) return
  event.respondWith(
    caches
      .open('saved-files')
      .then((kept) => kept.match(pathname))
      .then((file) => file ?? new Response('', { status: 404 })),
  )
})
