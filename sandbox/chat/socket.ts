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
  const known = [...signatures(world)].find(([, userID]) => userID === phone)?.[0]
  const userSig = known ?? crypto.randomUUID()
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
  const place = faults(world).findIndex((fault) => fault.op === op)
  return place < 0 ? undefined : faults(world).splice(place, 1)[0]
}

/** Breaks a person's connections, like a lost network. */
export function disconnectChat(world: World, userID: string): void {
  for (const phone of phones(world)) if (phone.userID === userID) phone.socket.terminate()
}

export function stateOf(world: World): ChatState {
  const state = chatOf(world)
  if (!state.rooms.size) addSamples(state)
  state.notify = (userID, news) => {
    for (const phone of phones(world)) if (phone.userID === userID) say(phone.socket, { news })
  }
  return state
}

const say = (socket: WebSocket, told: ServerMessage) => socket.send(JSON.stringify(told))

/** Only one device can use an account; the others are notified and disconnected. */
export function moveToDevice(world: World, userID: string, device: string): void {
  activeDevices(world).set(userID, device)
  for (const phone of phones(world)) {
    if (phone.userID !== userID || phone.device === device) continue
    phones(world).delete(phone)
    say(phone.socket, { elsewhere: true })
    phone.socket.close()
  }
}

function logIn(socket: WebSocket, asked: Operations['login'][0]): [World, News & { epoch: string }] {
  const { userID, userSig, device, since, epoch, goesOn } = asked
  const world = [...worlds.values()].find((it) => signatures(it).get(userSig) === userID)
  if (!world || !people(world).persons.some(({ phone }) => phone === userID)) return refuse('聊天登录已过期')
  const state = stateOf(world)
  signalTodos(state, userID)
  state.withPhone.add(userID)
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
  const answer = (op: Operation, data: unknown): unknown => {
    if (op === 'login') {
      const asked = data as Operations['login'][0]
      const [world, news] = logIn(socket, asked)
      login = { world, userID: asked.userID }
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
      const answered = answer(op, data)
      if (fault) socket.terminate()
      else say(socket, { id, data: answered })
    } catch (failure) {
      if (!(failure instanceof Refusal)) console.error(failure)
      say(socket, { id, refusal: failure instanceof Refusal ? failure.message : '聊天服务出错了，请稍后重试' })
    }
  })
}
