import { shallowRef } from 'vue'
import first from 'virtual:icons/first'
import { onNetworkChange } from '@/shell/network'

type Drawings = Awaited<typeof import('virtual:icons/first')>['default']

const byName = (drawings: Drawings) => drawings.flatMap(([names, path]) => names.split(' ').map((name): [string, string] => [name, path]))

const paths = shallowRef(new Map(byName(first)))
let asked = false
let complete = false
let stopWaiting = () => {}

async function fetchRest() {
  asked = true
  stopWaiting()
  try {
    const { default: rest } = await import('virtual:icons/rest')
    complete = true
    paths.value = new Map([...paths.value, ...byName(rest)])
  } catch {
    asked = false
    stopWaiting = onNetworkChange((connected) => connected && void fetchRest())
  }
}

/** The outline of an icon in a field of 256 by 256: empty until the drawings are there, a plain form for a name that nobody knows. */
export function iconPath(name: string): string {
  const path = paths.value.get(name)
  if (path || !name) return path ?? ''
  if (!asked) void fetchRest()
  return complete ? paths.value.get('form-slash')! : ''
}
