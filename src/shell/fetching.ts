/** Milliseconds without progress after which a transfer ends. */
export const stallTimeout = 60_000

interface Fetching {
  signal?: AbortSignal
  /** Used instead of the global `fetch`. */
  fetchWith?: (url: string, init: RequestInit) => Promise<Response>
  onProgress?: (received: number, total: number) => void
}

/** Ends a transfer without progress. A large file may take any time, as long as `restart` is called. */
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

/** Downloads a complete file, whatever the HTTP status. */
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
  // On a phone, native code makes some requests, which can't be aborted.
  const ended = new Promise<never>((_, reject) => control.signal.addEventListener('abort', () => reject(new Error('abort'))))
  try {
    return await Promise.race([read(), ended])
  } finally {
    stallTimer.stop()
    signal?.removeEventListener('abort', end)
  }
}
