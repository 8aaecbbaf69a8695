import './conditions'
import { FlowEdge, type FlowElement, type FlowGraph, type FlowNode } from './graph'
import { getEndWNode, walkFrom } from './walks'

/** Removes a task, or with its condition a whole branch, and the gateways that are no longer needed. */
export function delNode(graph: FlowGraph, node: FlowNode): void {
  const gateway = node.predecessors[0]
  if (node.type === 'jNode') {
    if (!gateway) return
    removeBranch(graph, gateway, node)
    dissolveSingle(graph, gateway)
  } else if (node.type === 'mNode') {
    const after = node.successors[0]
    const next = after?.successors[0]
    if (!next) return
    graph.changeTarget(node.ins, next)
    graph.remove([node, after])
    prune(graph, node.group)
    delRedundantNodes(graph)
  }
}

const gatewayStarts = (graph: FlowGraph) => graph.all.filter((node) => node.isGatewayStart)

function removeBranch(graph: FlowGraph, gateway: FlowNode, condition: FlowNode): void {
  const end = getEndWNode(graph, gateway)
  const branch = walkFrom(condition, end)
  if (end && isEmpty(branch)) delete window.koltcyOutgoing4WNode[end.id]
  for (const { group } of branch) delete window.koltcyGroupData[group]
  graph.remove(branch)
}

const isEmpty = (branch: Set<FlowNode>): boolean => ![...branch].some(({ type }) => type === 'mNode' || type === 'wNode')

/** From the inside out, leaves at most one branch without a task in every gateway around the group. */
function prune(graph: FlowGraph, group: string): void {
  for (let inner = group; ;) {
    const gateway = gatewayStarts(graph).find(({ successors }) => successors.some((condition) => condition.group === inner))
    if (!gateway) return
    maxKeepOneBranchWithoutMNode(graph, gateway, inner)
    inner = gateway.group
    dissolveSingle(graph, gateway)
  }
}

export function maxKeepOneBranchWithoutMNode(graph: FlowGraph, gateway: FlowNode, group: string): void {
  const end = getEndWNode(graph, gateway)
  const empty = gateway.successors.filter((condition) => isEmpty(walkFrom(condition, end)))
  if (empty.length < 2) return
  const kept = empty.length === gateway.outs.length ? empty[0] : empty.find((condition) => condition.group === group)
  for (const condition of empty) if (condition !== kept) removeBranch(graph, gateway, condition)
}

export function delRedundantNodes(graph: FlowGraph): void {
  for (const gateway of gatewayStarts(graph)) dissolveSingle(graph, gateway)
}

/** Removes a gateway with a single branch and moves the branch's nodes into the surrounding flow. */
function dissolveSingle(graph: FlowGraph, gateway: FlowNode): void {
  const end = getEndWNode(graph, gateway)
  if (!end || gateway.outs.length > 1) return
  const after = end.successors[0]
  const condition = gateway.successors[0]
  const joint = condition?.successors[0]
  const first = joint?.successors[0]
  const lastJoint = end.predecessors[0]
  const last = lastJoint?.predecessors[0]
  delete window.koltcyOutgoing4WNode[end.id]
  if (condition) delete window.koltcyGroupData[condition.group]

  if (!condition || !joint || !first || !lastJoint || !last || first === end) {
    const next = after?.successors[0]
    if (!next) return
    graph.changeTarget(gateway.ins, next)
    return graph.remove([gateway, end, after, ...(condition ? walkFrom(condition, end) : [])])
  }
  for (const node of walkFrom(first, lastJoint)) if (node.group === condition.group) node.group = gateway.group
  graph.changeTarget(gateway.ins, first)
  graph.changeSource(end.outs, last)
  graph.remove([gateway, condition, joint, lastJoint, end])
}

/** Connects the joint to `next` instead of the task. */
export function delMNode(graph: FlowGraph, joint: FlowNode, task: FlowNode, next: FlowNode): void {
  const edges = joint.outs.filter(({ target }) => target === task)
  graph.changeTarget(edges, next)
}

/** Whether the branch is empty after the task between these two nodes was deleted. */
export const isCondBranchAfterDel = (before: FlowNode, after: FlowNode): boolean =>
  before.type === 'jNode' && Boolean(before.predecessors[0]?.isGatewayStart) && after.isGatewayEnd

/**
 * Sets the group of `last` and its predecessors, up to `stop`, a gateway's end, a join or a node of the group; returns where it stopped.
 */
export function resetGroupIdOfPrevInSameBranch(last: FlowNode, group: string, stop: FlowNode): FlowNode[] {
  let nodes = [last]
  while (nodes.length === 1 && nodes[0]!.group !== group) {
    const [node] = nodes as [FlowNode]
    node.group = group
    if (node === stop || node.isGatewayEnd) break
    nodes = node.predecessors
  }
  return nodes
}

export function changeEdge(graph: FlowGraph, edges: FlowEdge[], source?: FlowNode, target?: FlowNode): void {
  console.debug('Moved', ...edges.map(({ id }) => id), 'to', source?.id, target?.id)
  if (source) graph.changeSource(edges, source)
  if (target) graph.changeTarget(edges, target)
}

export function removeEles(graph: FlowGraph, elements: Iterable<FlowElement>, reason: string): void {
  for (const element of elements) {
    console.debug('Removed', element.id, reason)
    if (element instanceof FlowEdge) graph.disconnect(element)
    else graph.remove([element])
  }
}
