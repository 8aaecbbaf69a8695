/*
 * Flattens nested steps into the node and edge lists of a stored flow. `run` walks a list and
 * calls itself for each branch, while `put` appends a node and connects it to the previous one.
 * Both depend on `last`, so the order of the calls determines the edges.
 */
import type { ChartNodeData, FlowChartElements, NodeKind, NodeSettings } from './elements'

/** A task, or a gateway with its branches from top to bottom; an empty branch skips the others. */
export type FlowStep = (NodeSettings & { id?: string }) | { id?: string; branches: FlowStep[][]; titles?: string[] }

/** Creates a flow as its editor would store it: `[{ nodeDesc: '申请' }, { branches: [[{ nodeDesc: '审批' }], []] }]`. */
export function composeFlow(steps: FlowStep[]): FlowChartElements {
  const flow: FlowChartElements = { nodes: [], edges: [] }
  let count = 0
  // Id of the node that the next `put` connects from; empty means no edge.
  let last = ''

  function put(id: string, type: NodeKind, groupId: string, more: Partial<ChartNodeData> = {}): void {
    flow.nodes.push({ data: { id, type, groupId, ...more }, grabbable: false })
    if (last) flow.edges.push({ data: { id: `e-${last}-${id}`, source: last, target: id, arrow: 'triangle-backcurve' } })
    last = id
  }

  function run(list: FlowStep[], group: string): void {
    for (const step of list) {
      // The counter runs through all branches, so generated ids differ; a step with its own id
      // doesn't advance it.
      const id = step.id ?? `node${++count}`
      if (!('branches' in step)) {
        const { id: _, ...settings } = step
        put(id, 'mNode', group, { lable: settings.nodeDesc, data: { nodeType: '2', ...settings } })
        put(`${id}-1`, 'optNode', group)
        continue
      }
      const { branches, titles = [] } = step as { branches: FlowStep[][]; titles?: string[] }
      const end = `${id}e`
      put(id, 'wNode', group, { wNodeType: 'start', data: { nodeType: '6' } })
      const ends = branches.map((branch, i) => {
        const own = `${id}g${i + 1}`
        // Each branch starts at the gateway again, not at the end of the branch before.
        last = id
        put(`${id}-${i + 1}`, 'jNode', own, { title: titles[i] })
        put(`${id}-${i + 1}-1`, 'optNode', own)
        run(branch, own)
        return last
      })
      // Keeps `put` from connecting only the last branch to the end; the loop below connects them
      // all. For `{ branches: [[task], []] }` without ids, the edges to `node1e` come from
      // `node2-1` and `node1-2-1`.
      last = ''
      put(end, 'wNode', group, { wNodeType: 'end', pairWNodeId: id, data: { nodeType: '6' } })
      for (const source of ends) flow.edges.push({ data: { id: `e-${source}-${end}`, source, target: end, arrow: 'triangle-backcurve' } })
      put(`${end}-1`, 'optNode', group)
    }
  }

  put('start', 'start', 'init', { data: { nodeName: '开始', nodeType: '4' } })
  put('start-1', 'optNode', 'init')
  run(steps, 'init')
  put('end', 'end', 'init', { data: { nodeName: '结束', nodeType: '5' } })
  return flow
}
