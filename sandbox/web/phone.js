if (!isSecureContext) {
  // Replaces APIs that browsers don't provide over plain http, which phones in the same network use.
  const writeText = async (text) => {
    const { activeElement } = document
    const field = Object.assign(document.createElement('textarea'), { value: text, readOnly: true })
    field.style.cssText = 'position: fixed; top: 0; opacity: 0; font-size: 16px'
    document.body.append(field)
    field.select()
    const isCopied = document.execCommand('copy')
    field.remove()
    activeElement?.focus({ preventScroll: true })
    if (!isCopied) throw new Error('Nothing was copied')
  }
  Object.defineProperty(navigator, 'clipboard', { value: { writeText } })

  const files = new Map()
  const urlOf = (address) => new URL(address, location.href).href
  const cache = {
    keys: async () => [...files.keys()].map((url) => ({ url })),
    match: async (address) => files.get(urlOf(address))?.clone(),
    put: async (address, file) => void files.set(urlOf(address), file),
    delete: async (address) => files.delete(urlOf(address)),
  }
  window.caches = { open: async () => cache }
}

// Provides the location in tabs opened by `/kolt_map/drive`, and over plain http, where browsers provide none.
if (sessionStorage.drives || !isSecureContext) {
  const ask = async (take) => {
    const { latitude, longitude } = await fetch('/kolt_map/phone').then((answer) => answer.json())
    take({ coords: { latitude, longitude, accuracy: 10 }, timestamp: Date.now() })
  }
  const geolocation = {
    getCurrentPosition: ask,
    watchPosition: (take) => {
      void ask(take)
      return setInterval(ask, 1000, take)
    },
    clearWatch: clearInterval,
  }
  Object.defineProperty(navigator, 'geolocation', { value: geolocation })
}

// Restarts the app after the server has restarted. The page's security policy blocks Vite's own check, which waits for this handler.
import.meta.hot?.on('vite:ws:disconnect', async ({ webSocket }) => {
  const token = new URL(webSocket.url).searchParams.get('token')
  let client
  do {
    await new Promise((done) => setTimeout(done, 2000))
    client = await fetch('/@vite/client', { cache: 'no-store' }).then(
      (answer) => (answer.ok ? answer.text() : undefined),
      () => undefined,
    )
  } while (!client || client.includes(token))
  const { saveAndRestart } = await import('/src/shell/code.ts')
  await saveAndRestart()
})
