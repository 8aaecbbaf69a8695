/*
 * Wraps the stretch between two joints of a flow into a branch of a new gateway, or adds branches
 * if the stretch is a gateway already. `wrapStretch` awaits everything it needs from the host
 * before it touches the graph, so it checks afterwards that the stretch is still the same. It then
 * adds the new nodes, hangs the stretch between them and relabels the new branch.
 */
import './conditions'
import type { FlowGraph, FlowNode } from './graph'
import { makeId } from './ids'
import { askSettings, Fragment, insertBranches, type GenerateSettings, type Kind } from './insertion'
import { getEndWNode, walkFrom } from './walks'

/** Why the nodes between two joints can't be put into a gateway. */
export function refusalToWrap(from: FlowNode, to: FlowNode): string | undefined {
  if (from.group !== to.group) return '不是同一分支，不能操作！'
  if (from === to || !walkFrom(from).has(to)) return '只能从左向右操作！'
}

/** Puts the nodes between two joints into a branch of a new gateway. If they are a gateway already, it gets more branches. */
export async function wrapStretch(graph: FlowGraph, from: FlowNode, to: FlowNode, kind: Kind, generate: GenerateSettings): Promise<void> {
  // Kept as a function so that the ends can be read again after the waiting.
  const stretch = () => [from.successors[0], to.predecessors[0]] as const
  const [first, last] = stretch()
  if (!first || !last || first === to) return

  if (first.isGatewayStart && getEndWNode(graph, first) === last) {
    // A branch counts as a way around if no `mNode` comes before `last`. If there is one, kind 2
    // is reduced to 1.
    const hasWayAround = first.successors.some((condition) => ![...walkFrom(condition, last)].some(({ type }) => type === 'mNode'))
    const added = kind === 2 && hasWayAround ? 1 : kind
    const settings = await askSettings(added, generate)
    if (graph.find(first.id) === first) insertBranches(graph, first, last, added, settings)
    return
  }

  const gateways = [await generate('wNode'), await generate('wNode')]
  const [condition, before, after] = [await generate('jNode'), await generate('optNode'), await generate('optNode')]
  const settings = await askSettings(kind, generate)
  // The flow may have changed while the host created the settings.
  const [stillFirst, stillLast] = stretch()
  if (stillFirst !== first || stillLast !== last || graph.find(from.id) !== from || refusalToWrap(from, to)) return

  const { group } = from
  const fragment = new Fragment(from)
  const start = fragment.put({ id: makeId(), type: 'wNode', wNodeType: 'start', groupId: group, data: gateways[0] })
  const end = fragment.put({ id: makeId(), type: 'wNode', wNodeType: 'end', pairWNodeId: start, groupId: group, data: gateways[1] })
  const own = makeId()
  const head = fragment.put({ id: makeId(), type: 'jNode', groupId: own, data: condition })
  const upper = fragment.put({ id: makeId(), type: 'optNode', groupId: own, data: before })
  const lower = fragment.put({ id: makeId(), type: 'optNode', groupId: own, data: after })
  graph.add(fragment.elements)
  const node = (id: string) => graph.find(id)!

  insertBranches(graph, node(start), node(end), kind, settings)
  // The old edges are moved, not replaced: afterwards the way is from, start, head, upper, first …
  // last, lower, end, to.
  graph.changeSource(first.ins, node(upper))
  graph.changeTarget(last.outs, node(lower))
  for (const [a, b] of [
    [from.id, start],
    [start, head],
    [head, upper],
    [lower, end],
    [end, to.id],
  ] as const)
    graph.connect(node(a), node(b))
  // This follows successors, so it needs the finished connections. Without it, the wrapped nodes
  // would keep the group of `from`.
  relabelBranch(graph, node(head))
}

/** Gives a branch a new group; gateways inside it keep the groups of their branches. */
export function relabelBranch(graph: FlowGraph, condition: FlowNode): void {
  const group = makeId()
  let node: FlowNode | undefined = condition
  // Inner gateways are skipped as a whole, so the first end reached is the one that closes this
  // branch.
  while (node && !node.isGatewayEnd) {
    if (node.type === 'jNode' && window.koltcyGroupData[node.group]) {
      window.koltcyGroupData[group] = { ...window.koltcyGroupData[node.group], id: group }
      delete window.koltcyGroupData[node.group]
    }
    // This has to come before the group changes, because `getEndWNode` only finds an end in the
    // same group as its start.
    const end: FlowNode | undefined = node.isGatewayStart ? getEndWNode(graph, node) : undefined
    for (const member of [node, end]) if (member) member.group = group
    node = (end ?? node).successors[0]
  }
}
