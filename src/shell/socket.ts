export interface SocketHandlers {
  opened(): void
  heard(text: string): void
  /** Also called if the connection couldn't be opened. */
  closed(): void
}

export function openSocket(url: string, { opened, heard, closed }: SocketHandlers): { send(text: string): void; close(): void } {
  const socket = new WebSocket(url)
  socket.onopen = opened
  socket.onmessage = ({ data }) => heard(String(data))
  socket.onclose = closed
  return {
    send: (text) => socket.send(text),
    close() {
      socket.onopen = socket.onmessage = socket.onclose = null
      socket.close()
    },
  }
}
