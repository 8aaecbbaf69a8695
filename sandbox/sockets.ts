import type { WebSocket } from 'ws'
import { perWorld, type World } from './core'

/** The open phones of each person. */
const phones = perWorld((): Map<WebSocket, string> => new Map())

export function addConnection(world: World, socket: WebSocket, person: string): void {
  phones(world).set(socket, person)
  socket.on('close', () => phones(world).delete(socket))
}

/** Sends news to every open phone of a person, as JSON text. */
export function sendToPerson(world: World, person: string, news: unknown): void {
  for (const [socket, owner] of phones(world)) if (owner === person) socket.send(JSON.stringify(news))
}

/** The lines of a person break. */
export function disconnect(world: World, person: string): void {
  for (const [socket, owner] of phones(world)) if (owner === person) socket.terminate()
}
