import { shallowRef } from 'vue'
import first from 'virtual:icons/first'
import { onNetworkChange } from '@/shell/network'

type Drawings = Awaited<typeof import('virtual:icons/first')>['default']

const byName = (drawings: Drawings) => drawings.flatMap(([names, path]) => names.split(' ').map((name): [string, string] => [name, path]))

const paths = shallowRef(new Map(byName(first)))
let isRequested = false
let complete = false
let stopWaiting = () => {}

async function fetchRemaining() {
  isRequested = true
  stopWaiting()
  try {
    const { default: remaining } = await import('virtual:icons/rest')
    complete = true
    paths.value = new Map([...paths.value, ...byName(remaining)])
  } catch {
    isRequested = false
    stopWaiting = onNetworkChange((connected) => connected && void fetchRemaining())
  }
}

/** The path of an icon in a view box of 256 × 256: empty until the icons are loaded, a plain shape for an unknown name. */
export function iconPath(name: string): string {
  const path = paths.value.get(name)
  if (path || !name) return path ?? ''
  if (!isRequested) void fetchRemaining()
  return complete ? paths.value.get('form-slash')! : ''
}
