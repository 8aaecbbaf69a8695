/** The longest recording in ms, and the shortest that is sent. */
export const maxDuration = 60_000
export const minDuration = 1000

/** What a finger so many px above the press area means. */
export function recordingHint(distance: number): { title: string; canSend: boolean } {
  if (distance > 100) return { title: '松开手指，取消发送', canSend: false }
  return { title: distance > 20 ? '上划可取消' : '正在录音', canSend: true }
}
