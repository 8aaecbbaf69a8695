/** The maximum duration, and the minimum for sending, in ms. */
export const maxDuration = 60_000
export const minDuration = 1000

/** The hint for a finger `distance` px above the button, and whether releasing it sends. */
export function recordingHint(distance: number): { title: string; canSend: boolean } {
  if (distance > 100) return { title: '松开手指，取消发送', canSend: false }
  return { title: distance > 20 ? '上划可取消' : '正在录音', canSend: true }
}
