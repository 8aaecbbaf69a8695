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
