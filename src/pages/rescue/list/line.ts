import { dEnv } from '@/edition'
import { openSocket } from '@/shell/socket'

const channel = 'msg_to_merchant_channel'

/** The state of the task that a message is about; nothing for what is no such message. */
export function statusIn(text: string): string | undefined {
  try {
    return JSON.parse(JSON.parse(text).bizData).subPlanStatus.key
  } catch {
    return undefined
  }
}

/** The line on which the dispatch tells a worker what has changed. `renewed`: nobody knows what was said while it was broken. */
export class RescueLine {
  private socket?: { send(text: string): void; close(): void }
  private isOpen = false
  private wasOpen = false
  private asleepSince = Infinity

  constructor(
    private person: string,
    private changed: (status: string) => void,
    private renewed: () => void,
  ) {}

  /** Opens it unless it stands. */
  open(): void {
    if (this.socket) return
    const query = new URLSearchParams({ secret: __SETTINGS__.rescueSocketKey, personId: this.person, bizChannelId: channel })
    this.socket = openSocket(`${dEnv.SOCKET_URL}?${query}`, {
      opened: () => {
        this.isOpen = true
        this.socket!.send(JSON.stringify({ msgType: 'REDIS_PUB', personId: this.person, bizChannelId: channel }))
        if (this.wasOpen) this.renewed()
        this.wasOpen = true
      },
      heard: (text) => {
        const status = statusIn(text)
        if (status) this.changed(status)
      },
      closed: () => {
        this.isOpen = false
        this.socket = undefined
      },
    })
  }

  sleep(): void {
    this.asleepSince = Date.now()
  }

  /** A phone that slept for a while may believe in a line that is long dead; a glance at another app costs nothing. */
  wake(): void {
    if (Date.now() - this.asleepSince > 60_000) this.renew()
    else this.open()
  }

  renew(): void {
    if (this.isOpen) this.close()
    this.open()
  }

  close(): void {
    this.socket?.close()
    this.socket = undefined
    this.isOpen = false
  }
}
