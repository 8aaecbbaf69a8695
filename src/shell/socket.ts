/**
 * Wraps a WebSocket in three callbacks and hands back only sending and closing.
 */
export interface SocketHandlers {
  opened(): void
  received(text: string): void
  /** Also called if the connection couldn't be opened. */
  closed(): void
}

export function openSocket(url: string, { opened, received, closed }: SocketHandlers): { send(text: string): void; close(): void } {
  const socket = new WebSocket(url)
  socket.onopen = opened
  socket.onmessage = ({ data }) => received(String(data))
  socket.onclose = closed
  return {
    send: (text) => socket.send(text),
    close() {
      // Detached before closing, so the caller's own `close` never triggers `closed`, and late
      // messages are dropped.
      socket.onopen = socket.onmessage = socket.onclose = null
      socket.close()
    },
  }
}
