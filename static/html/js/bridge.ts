/** The app around a local page, which shows it in its web view. */
export const app = {
  post(record: object): void {
    parent.postMessage(record, location.origin)
  },
  /** What the app may ask this page to do. */
  offer(calls: Record<string, (...args: string[]) => void>): void {
    addEventListener('message', ({ source, origin, data }: MessageEvent<{ call?: string; args?: string[] } | null>) => {
      if (source !== parent || origin !== location.origin || !data?.call) return
      if (Object.hasOwn(calls, data.call)) calls[data.call]!(...(data.args ?? []))
    })
  },
}
