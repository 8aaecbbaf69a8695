import type { WebSocket } from 'ws'
import { perWorld, type World } from './frame'

/** The open phones of each person. */
const phones = perWorld((): Map<WebSocket, string> => new Map())

export function listen(world: World, socket: WebSocket, person: string): void {
  phones(world).set(socket, person)
  socket.on('close', () => phones(world).delete(socket))
}

/** Sends news to every open phone of a person, as JSON text. */
export function tell(world: World, person: string, news: unknown): void {
  for (const [socket, owner] of phones(world)) if (owner === person) socket.send(JSON.stringify(news))
}

/** The lines of a person break. */
export function hangUp(world: World, person: string): void {
  for (const [socket, owner] of phones(world)) if (owner === person) socket.terminate()
}
