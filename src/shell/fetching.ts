/** How long a transfer may stand still, in ms. */
export const stallTimeout = 60_000

interface Fetching {
  signal?: AbortSignal
  /** In place of the app's own `fetch`. */
  fetchWith?: (url: string, init: RequestInit) => Promise<Response>
  onProgress?: (received: number, total: number) => void
}

/** Ends a transfer that stands still: a large file may take its time, as long as it moves on. */
export function startStallTimer(end: () => void): { restart: () => void; stop: () => void } {
  let timer = setTimeout(end, stallTimeout)
  return {
    restart() {
      clearTimeout(timer)
      timer = setTimeout(end, stallTimeout)
    },
    stop: () => clearTimeout(timer),
  }
}

/** Fetches a file whole, whatever the status is. */
export async function fetchBlob(
  url: string,
  { signal, fetchWith = fetch, onProgress }: Fetching = {},
): Promise<{ status: number; file: Blob }> {
  const control = new AbortController()
  const end = () => control.abort()
  const stallTimer = startStallTimer(end)
  signal?.addEventListener('abort', end)
  const read = async () => {
    const response = await fetchWith(url, { signal: control.signal })
    const total = Number(response.headers.get('content-length') ?? 0)
    const parts: BlobPart[] = []
    let received = 0
    const reader = response.body?.getReader()
    for (let part = await reader?.read(); part && !part.done; part = await reader?.read()) {
      stallTimer.restart()
      parts.push(part.value as BlobPart)
      received += part.value.length
      onProgress?.(received, total)
    }
    return { status: response.status, file: new Blob(parts, { type: response.headers.get('content-type') ?? '' }) }
  }
  // A phone passes some calls on to its own side, which cannot be called off.
  const ended = new Promise<never>((_, reject) => control.signal.addEventListener('abort', () => reject(new Error('abort'))))
  try {
    return await Promise.race([read(), ended])
  } finally {
    stallTimer.stop()
    signal?.removeEventListener('abort', end)
  }
}
