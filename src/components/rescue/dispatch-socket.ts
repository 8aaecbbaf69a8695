import type { ComponentCustomProperties } from 'vue'
import { dEnv } from '@/edition'
import { onNetworkChange } from '@/shell/network'
import type { Page } from '@/shell/page'
import { openSocket } from '@/shell/socket'
import { onAppState } from '@/shell/system'

const channel = 'msg_to_merchant_channel'

/** The task status in a message; undefined for others. */
function statusIn(text: string): string | undefined {
  try {
    return JSON.parse(JSON.parse(text).bizData).subPlanStatus.key
  } catch {
    return undefined
  }
}

/** Receives the new status of a task, or nothing after a reconnection: messages may have been missed. */
type DispatchListener = (status?: string) => void

/** Connection on which the dispatch centre reports changed tasks to a worker. */
class DispatchSocket {
  private socket?: { send(text: string): void; close(): void }
  private isOpen = false
  private wasOpen = false
  private backgroundSince = Infinity
  private stopCallbacks: (() => void)[]

  constructor(
    private person: string,
    private listener: DispatchListener,
  ) {
    // Reconnects without any tap: the phone may stay in its holder all night.
    const timer = setInterval(() => document.hidden || this.open(), 15_000)
    this.stopCallbacks = [
      () => clearInterval(timer),
      onAppState((isActive) => (isActive ? this.resume() : (this.backgroundSince = Date.now()))),
      onNetworkChange((isOnline) => isOnline && this.reconnect()),
    ]
    this.open()
  }

  /** Connects unless a socket exists. */
  open(): void {
    if (this.socket) return
    const query = new URLSearchParams({ secret: __SETTINGS__.rescueSocketKey, personId: this.person, bizChannelId: channel })
    this.socket = openSocket(`${dEnv.SOCKET_URL}?${query}`, {
      opened: () => {
        this.isOpen = true
        this.socket!.send(JSON.stringify({ msgType: 'REDIS_PUB', personId: this.person, bizChannelId: channel }))
        if (this.wasOpen) this.listener()
        this.wasOpen = true
      },
      received: (text) => {
        const status = statusIn(text)
        if (status) this.listener(status)
      },
      closed: () => {
        this.isOpen = false
        this.socket = undefined
      },
    })
  }

  /** After more than a minute in the background, the connection may be dead without the phone noticing, so it is renewed. */
  private resume(): void {
    if (Date.now() - this.backgroundSince > 60_000) this.reconnect()
    else this.open()
  }

  private reconnect(): void {
    if (this.isOpen) this.close()
    this.open()
  }

  private close(): void {
    this.socket?.close()
    this.socket = undefined
    this.isOpen = false
  }

  end(): void {
    this.stopCallbacks.forEach((end) => end())
    this.close()
  }
}

const listeners = new Map<Page, DispatchListener>()
let connection: DispatchSocket | undefined

/** Passes the messages of the dispatch centre to a page until it closes. All pages share one connection. */
export function onDispatchMessage(
  { $page: page, vUserInfo }: Pick<ComponentCustomProperties, '$page' | 'vUserInfo'>,
  heard: DispatchListener,
): void {
  listeners.set(page, heard)
  const person = String(vUserInfo.attributes?.mainIdentity?.orgPerson?.id ?? '')
  connection ??= new DispatchSocket(person, (status) => listeners.forEach((notify) => notify(status)))
  page.on(page.events, 'show', () => connection?.open())
  page.closeSignal.addEventListener('abort', () => {
    listeners.delete(page)
    if (listeners.size) return
    connection?.end()
    connection = undefined
  })
}
