import { ref } from 'vue'
import { onNetworkChange } from './network'

const returns = ref(0)
let stop: (() => void) | undefined

/** Names a try to load a picture. One that has failed is no longer the present one once the connection is back. */
export function attemptAt(address: string): string {
  stop ??= onNetworkChange((connected) => void (connected && returns.value++))
  return `${returns.value} ${address}`
}
