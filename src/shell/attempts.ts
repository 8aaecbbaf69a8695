import { ref } from 'vue'
import { onNetworkChange } from './network'

const retryCount = ref(0)
let stop: (() => void) | undefined

function noteReturn(connected: boolean): void {
  if (!connected) return
  retryCount.value++
  // What was asked for without a connection may fail only now.
  setTimeout(() => retryCount.value++, 2000)
}

/** Names a try to load a picture. One that has failed is no longer the present one once the connection is back. */
export function retryKeyOf(address: string): string {
  stop ??= onNetworkChange(noteReturn)
  return `${retryCount.value} ${address}`
}
