/** Requests access, for which the phone may ask the user; `false` if the user has refused it. */
export async function mayUse(device: 'camera' | 'microphone'): Promise<boolean> {
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ video: device === 'camera', audio: device === 'microphone' })
    stream.getTracks().forEach((track) => track.stop())
    return true
  } catch (failure) {
    // A missing device isn't a refusal.
    return (failure as DOMException).name !== 'NotAllowedError'
  }
}
