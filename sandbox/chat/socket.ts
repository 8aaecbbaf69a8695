import type { WebSocket } from 'ws'
import type { News, Operation, Operations, ChatRequest, ServerMessage } from '../../src/chat/records'
import { perWorld, Refusal, refuse, worlds, type World } from '../core'
import { people } from '../people'
import type { Person } from '../records'
import { operations } from './service'
import { chatOf, newsFor, type ChatState } from './rooms'
import { addSamples, signalTodos } from './sample'

interface Phone {
  userID: string
  device: string
  socket: WebSocket
}
const phones = perWorld((): Set<Phone> => new Set())
const signatures = perWorld(() => new Map<string, string>())
/** By user: the device that used the account last, even if it is disconnected. */
const activeDevices = perWorld(() => new Map<string, string>())

/** The signature with which a person logs in to the chat service. */
export function signatureOf(world: World, { phone }: Person) {
  const existing = [...signatures(world)].find(([, userID]) => userID === phone)?.[0]
  const userSig = existing ?? crypto.randomUUID()
  signatures(world).set(userSig, phone)
  return { userSig, appId: '1400000000' }
}

/** Breaks the connection at the next request of a kind, before or after it is handled. */
export interface ChatFault {
  op: string
  break: 'before' | 'after'
}
export const faults = perWorld((): ChatFault[] => [])

function takeFault(world: World, op: string): ChatFault | undefined {
  const index = faults(world).findIndex((fault) => fault.op === op)
  return index < 0 ? undefined : faults(world).splice(index, 1)[0]
}

/** Breaks a person's connections, like a lost network. */
export function disconnectChat(world: World, userID: string): void {
  for (const phone of phones(world)) if (phone.userID === userID) phone.socket.terminate()
}

export function stateOf(world: World): ChatState {
  const state = chatOf(world)
  if (!state.rooms.size) addSamples(state)
  state.notify = (userID, news) => {
    for (const phone of phones(world)) if (phone.userID === userID) sendTo(phone.socket, { news })
  }
  return state
}

const sendTo = (socket: WebSocket, message: ServerMessage) => socket.send(JSON.stringify(message))

/** Only one device can use an account; the others are notified and disconnected. */
export function moveToDevice(world: World, userID: string, device: string): void {
  activeDevices(world).set(userID, device)
  for (const phone of phones(world)) {
    if (phone.userID !== userID || phone.device === device) continue
    phones(world).delete(phone)
    sendTo(phone.socket, { elsewhere: true })
    phone.socket.close()
  }
}

function logIn(socket: WebSocket, loginRequest: Operations['login'][0]): [World, News & { epoch: string }] {
  const { userID, userSig, device, since, epoch, goesOn } = loginRequest
  const world = [...worlds.values()].find((it) => signatures(it).get(userSig) === userID)
  if (!world || !people(world).persons.some(({ phone }) => phone === userID)) return refuse('聊天登录已过期')
  const state = stateOf(world)
  signalTodos(state, userID)
  state.loggedInUsers.add(userID)
  const phone = { userID, device, socket }
  phones(world).add(phone)
  socket.on('close', () => phones(world).delete(phone))
  // A device that only reconnects doesn't take the account back from a newer one.
  moveToDevice(world, userID, (goesOn && activeDevices(world).get(userID)) || device)
  return [world, { ...newsFor(state, userID, epoch === state.epoch ? since : Infinity), epoch: state.epoch }]
}

/** Serves a phone's connection, which must log in first. */
export function acceptChatSocket(socket: WebSocket): void {
  let login: { world: World; userID: string } | undefined
  const handleRequest = (op: Operation, data: unknown): unknown => {
    if (op === 'login') {
      const loginRequest = data as Operations['login'][0]
      const [world, news] = logIn(socket, loginRequest)
      login = { world, userID: loginRequest.userID }
      return news
    }
    if (!login || !Object.hasOwn(operations, op)) return refuse('请先登录')
    return operations[op](stateOf(login.world), login.userID, data as never)
  }
  socket.on('message', (text) => {
    const { id, op, data } = JSON.parse(String(text)) as ChatRequest
    const fault = login && takeFault(login.world, op)
    if (fault?.break === 'before') return socket.terminate()
    try {
      const result = handleRequest(op, data)
      if (fault) socket.terminate()
      else sendTo(socket, { id, data: result })
    } catch (failure) {
      if (!(failure instanceof Refusal)) console.error(failure)
      sendTo(socket, { id, refusal: failure instanceof Refusal ? failure.message : '聊天服务出错了，请稍后重试' })
    }
  })
}
