import type { NodeKind } from './elements'
import type { FlowElement, FlowGraph, FlowNode } from './graph'

/** A node and all nodes after it, up to `stop`. */
export function walkFrom(first: FlowNode, stop?: FlowNode): Set<FlowNode> {
  const found = new Set(first === stop ? [] : [first])
  for (const node of found) for (const next of node.successors) if (next !== stop) found.add(next)
  return found
}

export const getEndWNode = (graph: FlowGraph, start: FlowNode): FlowNode | undefined =>
  graph.all.find(({ data, group }) => data.pairWNodeId === start.id && group === start.group)

/** The nodes that are `steps` steps away, backwards if negative, and everything passed on the way. */
export function getNextNode(node: FlowNode, steps: number): { reached: FlowNode[]; passed: Set<FlowElement> } {
  let reached = [node]
  const passed = new Set<FlowElement>()
  for (let left = Math.abs(steps); left > 0; left--) {
    const edges = reached.flatMap(({ ins, outs }) => (steps > 0 ? outs : ins))
    reached = [...new Set(edges.map(({ source, target }) => (steps > 0 ? target : source)))]
    for (const element of [...reached, ...edges]) passed.add(element)
  }
  return { reached, passed }
}

/** The nodes between two nodes; `withEdges` adds the edges that are the only ones of their source. */
export function getNodesBetween(from?: FlowNode, to?: FlowNode, withEdges = false): Set<FlowElement> {
  if (!from || !to || from.successors.includes(to)) return new Set()
  const nodes = [...walkFrom(from, to)]
  const edges = nodes.flatMap(({ outs }) => (outs.length === 1 && outs[0]!.target !== to ? outs : []))
  return new Set([...nodes.slice(1), ...(withEdges ? edges : [])])
}

/** The gateway before a node, if only one way leads back to it. */
export function getLastStartWNode(node: FlowNode): FlowNode | undefined {
  let before = node.predecessors
  while (before.length === 1 && before[0]!.type !== 'wNode') before = before[0]!.predecessors
  return before.length === 1 ? before[0] : undefined
}

/** The way to the next node of a type; by default, to the next gateway, task or end. At a fork, the first branch counts. */
export function getNextFlagNode(node: FlowNode, type?: NodeKind): { last: FlowNode; passed: Set<FlowElement> } {
  const kinds: (NodeKind | undefined)[] = type ? [type] : ['wNode', 'mNode', 'end']
  for (let steps = 1; ; steps++) {
    const { reached, passed } = getNextNode(node, steps)
    if (!reached[0]) return { last: getNextNode(node, steps - 1).reached[0]!, passed }
    if (kinds.includes(reached[0].type)) return { last: reached[0], passed }
  }
}
