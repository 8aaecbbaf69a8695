/** Asks for the camera or the microphone, the phone asks the user if it has to; `false` when he has refused. */
export async function mayUse(device: 'camera' | 'microphone'): Promise<boolean> {
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ video: device === 'camera', audio: device === 'microphone' })
    stream.getTracks().forEach((track) => track.stop())
    return true
  } catch (failure) {
    // A phone without the device has nothing to refuse.
    return (failure as DOMException).name !== 'NotAllowedError'
  }
}
