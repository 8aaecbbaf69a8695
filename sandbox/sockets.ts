import type { WebSocket } from 'ws'
import { perWorld, type World } from './core'

/** Connected phones, each with the id of its person. */
const phones = perWorld((): Map<WebSocket, string> => new Map())

export function addConnection(world: World, socket: WebSocket, person: string): void {
  phones(world).set(socket, person)
  socket.on('close', () => phones(world).delete(socket))
}

/** Sends news to all connected phones of a person, as JSON text. */
export function sendToPerson(world: World, person: string, notification: unknown): void {
  for (const [socket, owner] of phones(world)) if (owner === person) socket.send(JSON.stringify(notification))
}

/** Breaks all connections of a person. */
export function disconnect(world: World, person: string): void {
  for (const [socket, owner] of phones(world)) if (owner === person) socket.terminate()
}
