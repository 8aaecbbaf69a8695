/** How long a transfer may stand still, in ms. */
export const patience = 60_000

interface Fetching {
  signal?: AbortSignal
  /** In place of the app's own `fetch`. */
  by?: (url: string, init: RequestInit) => Promise<Response>
  onProgress?: (received: number, total: number) => void
}

/** Ends a transfer that stands still: a large file may take its time, as long as it moves on. */
export function endSilence(end: () => void): { moves: () => void; stop: () => void } {
  let timer = setTimeout(end, patience)
  return {
    moves() {
      clearTimeout(timer)
      timer = setTimeout(end, patience)
    },
    stop: () => clearTimeout(timer),
  }
}

/** Fetches a file whole, whatever the status is. */
export async function fetchWhole(url: string, { signal, by = fetch, onProgress }: Fetching = {}): Promise<{ status: number; file: Blob }> {
  const control = new AbortController()
  const end = () => control.abort()
  const silence = endSilence(end)
  signal?.addEventListener('abort', end)
  const read = async () => {
    const response = await by(url, { signal: control.signal })
    const total = Number(response.headers.get('content-length') ?? 0)
    const parts: BlobPart[] = []
    let received = 0
    const reader = response.body?.getReader()
    for (let part = await reader?.read(); part && !part.done; part = await reader?.read()) {
      silence.moves()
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
    silence.stop()
    signal?.removeEventListener('abort', end)
  }
}
