import type { NodeStateRecord } from './elements'
import type { FlowElement, FlowGraph } from './graph'

const key = __SETTINGS__.flowDebugKey

/** People who design flows can test how one looks while it is running. Never in an app for users. */
export const isDebugEnv = (): boolean => Boolean(key) && localStorage.getItem(key) !== null

/** Whether to show the server's states instead of test states. While debugging, only if the storage requests it, which works once. */
export function notCreateNodeArrWithState(): boolean {
  if (!isDebugEnv()) return true
  if (localStorage.getItem('current-debug-action') !== 'show-by-json') return false
  localStorage.removeItem('current-debug-action')
  return true
}

/** Test states from the browser's storage, which names nodes by their labels. */
export function testData(graph: FlowGraph): NodeStateRecord[] {
  const { finishedNodes = [], activeNodes = [] } = JSON.parse(localStorage.getItem('tamsel-node-state') ?? '{}') as Record<string, string[]>
  const idsOf = (labels: string[]) => labels.map((label) => graph.all.find(({ data }) => data.lable === label)?.id)
  const [finished, active] = [idsOf(finishedNodes), idsOf(activeNodes)]
  return graph.all.map(({ id }) => ({ id, state: finished.includes(id) ? 2 : active.includes(id) ? 1 : 0 }))
}

export const printEles = (elements: Iterable<FlowElement>): void => console.debug(Array.from(elements, ({ id }) => id))
