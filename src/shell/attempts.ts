import { ref } from 'vue'
import { onNetworkChange } from './network'

const retryCount = ref(0)
let stop: (() => void) | undefined

function countReconnect(connected: boolean): void {
  if (!connected) return
  retryCount.value++
  // Requests that were sent without a connection may fail only now.
  setTimeout(() => retryCount.value++, 2000)
}

/** Identifies an attempt to load a picture. Changes when the connection is back, so that failed pictures load again. */
export function retryKeyOf(address: string): string {
  stop ??= onNetworkChange(countReconnect)
  return `${retryCount.value} ${address}`
}
