// In a tab that `/kolt_map/drive` has opened, the sandbox says where the phone is.
if (sessionStorage.drives) {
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

// The page's policy forbids Vite's own way to find out that the server was started anew; it waits until this has ended.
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
  const { openAnew } = await import('/src/shell/code.ts')
  await openAnew()
})
