/** The app that shows this local page in a frame. */
export const app = {
  post(record: object): void {
    parent.postMessage(record, location.origin)
  },
  /** Sets the functions that the app may call in this page. */
  offer(calls: Record<string, (...args: string[]) => void>): void {
    addEventListener('message', ({ source, origin, data }: MessageEvent<{ call?: string; args?: string[] } | null>) => {
      if (source !== parent || origin !== location.origin || !data?.call) return
      if (Object.hasOwn(calls, data.call)) calls[data.call]!(...(data.args ?? []))
    })
  },
}
