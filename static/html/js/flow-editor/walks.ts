import type { FlowGraph, FlowNode } from './graph'

/** A node and all that follow it, until one where the walk stops. */
export function walkFrom(first: FlowNode, stop?: FlowNode): Set<FlowNode> {
  const found = new Set(first === stop ? [] : [first])
  for (const node of found) for (const next of node.successors) if (next !== stop) found.add(next)
  return found
}

export const getEndWNode = (graph: FlowGraph, start: FlowNode): FlowNode | undefined =>
  graph.all.find(({ data, group }) => data.pairWNodeId === start.id && group === start.group)
