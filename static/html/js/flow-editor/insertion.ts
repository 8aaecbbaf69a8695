/*
 * Inserts tasks and gateways into a flow, at a joint or as further branches of a gateway.
 * `askSettings` has to finish first, since it waits for the host; the insertion itself is
 * synchronous. A `Fragment` collects the new nodes and edges by id, and `graph.add` then takes
 * them over. A new task has a joint on both sides, so that something can be inserted before and
 * after it later.
 */
import type { ChartNodeData, FlowChartElements, NodeSettings } from './elements'
import type { FlowGraph, FlowNode } from './graph'
import { makeId, makeJointId, ulid } from './ids'

/** What is added: 1 a task, 2 a gateway with a task and an empty branch, 3 a gateway with two tasks. */
export type Kind = 1 | 2 | 3

/** Creates the settings of a new node; without an argument, those of a task. */
export type GenerateSettings = (what?: 'wNode' | 'jNode' | 'optNode' | 'start' | 'end') => NodeSettings | Promise<NodeSettings>

export const defaultNodeSettings: GenerateSettings = async () => ({
  nodeName: '节点名称',
  subject: '待办标题',
  nodeDesc: '节点描述',
  nodeType: '1',
  informContent: '知会内容',
  role: [1],
  bindView: 1,
  stepbackMode: 4,
})

export interface FragmentSettings {
  tasks: NodeSettings[]
  gateways: NodeSettings[]
}

export async function askSettings(kind: Kind, generate: GenerateSettings): Promise<FragmentSettings> {
  // Asks for one after the other. Kind 1 gives one task, kind 2 one task and two gateway nodes,
  // kind 3 two of both; `addBranches` goes by the number of tasks.
  const tasks = [await generate()]
  if (kind === 3) tasks.push(await generate())
  return { tasks, gateways: kind === 1 ? [] : [await generate('wNode'), await generate('wNode')] }
}

/**
 * Types other than 1 and 2 share the third icon: "4" gives node3.svg, while a missing type gives
 * node2.svg.
 */
export const iconOf = ({ nodeType = '2' }: NodeSettings = {}): string => `/static/img/node${/^[12]$/.test(nodeType) ? nodeType : 3}.svg`

/** New nodes and edges, before they are added to the flow. */
export class Fragment {
  readonly elements: FlowChartElements = { nodes: [], edges: [] }

  constructor(private source: FlowNode) {}

  put(node: ChartNodeData): string {
    const { data } = node
    const text = { lable: data?.nodeDesc || '节点', sourceId: this.source.id, ...(node.type === 'mNode' && { icon: iconOf(data) }) }
    // The node's own fields come last, so they win over the derived ones.
    this.elements.nodes.push({ data: { ...text, ...node }, grabbable: false })
    return node.id
  }

  chain(...ids: string[]): void {
    // `slice(1)` shifts the index, so `ids[i]` is the node before `target`: a, b, c gives the
    // edges a to b and b to c.
    ids.slice(1).forEach((target, i) => {
      const source = ids[i]!
      this.elements.edges.push({ data: { id: `e-${source}-${target}`, source, target, arrow: 'triangle-backcurve' } })
    })
  }

  /** A branch from a gateway's start to its end; empty without a task. */
  branch(
    start: string,
    condition: string,
    groupId: string,
    before: string,
    end: string,
    task?: { id: string; data: NodeSettings; after: string },
  ) {
    this.put({ id: condition, type: 'jNode', groupId })
    this.put({ id: before, type: 'optNode', groupId })
    if (!task) return this.chain(start, condition, before, end)
    const { id, data, after } = task
    this.put({ id, type: 'mNode', groupId, data })
    this.put({ id: after, type: 'optNode', groupId })
    this.chain(start, condition, before, id, after, end)
  }
}

/** Adds nodes between a joint and its successors. */
export function insertAt(graph: FlowGraph, joint: FlowNode, kind: Kind, { tasks, gateways }: FragmentSettings): void {
  const { group: groupId, successors } = joint
  const fragment = new Fragment(joint)
  // The id of the joint behind the new part; it takes over the former successors.
  let last: string
  if (kind === 1) {
    const id = fragment.put({ id: makeId(), type: 'mNode', groupId, data: tasks[0] })
    last = fragment.put({ id: `${id}-1`, type: 'optNode', groupId })
    fragment.chain(joint.id, id, last)
  } else {
    // Start and end get copies, so they don't share an object even if the host returns the same
    // settings twice.
    const start = fragment.put({ id: makeId(), type: 'wNode', wNodeType: 'start', groupId, data: { ...gateways[0] } })
    const end = fragment.put({ id: makeId(), type: 'wNode', wNodeType: 'end', pairWNodeId: start, groupId, data: { ...gateways[1] } })
    const conditions = kind === 2 ? [`${start}-${ulid()}`, `${start}-${ulid()}`] : [`${start}-1`, `${start}-2`]
    const first = addBranches(fragment, start, end, conditions, tasks)
    // Inside the branches, the suffixes go up to 3 for kind 2 and up to 4 for kind 3, so this
    // number is free.
    last = fragment.put({ id: `${first}-${kind === 2 ? 4 : 5}`, type: 'optNode', groupId })
    fragment.chain(joint.id, start)
    fragment.chain(end, last)
  }
  for (const { id } of successors) fragment.chain(last, id)
  // Must happen before `graph.add`: afterwards, `joint.outs` would also hold the new edge, and it
  // would be cut too.
  for (const edge of joint.outs) graph.disconnect(edge)
  graph.add(fragment.elements)
}

/** Adds branches to a gateway: one with a task, one with a task and an empty one, or two with tasks. */
export function insertBranches(graph: FlowGraph, start: FlowNode, end: FlowNode, kind: Kind, { tasks }: FragmentSettings): void {
  const fragment = new Fragment(start)
  if (kind === 1) {
    // A gateway inserted as kind 3 already has conditions ending in `-1` and `-2`; `makeJointId`
    // then picks another id.
    const [condition, id] = [makeJointId(graph, start.id), makeId()]
    fragment.branch(start.id, condition, makeId(), `${condition}-1`, end.id, { id, data: tasks[0]!, after: `${id}-1` })
  } else addBranches(fragment, start.id, end.id, [makeId(), makeId()], tasks)
  graph.add(fragment.elements)
}

function addBranches(fragment: Fragment, start: string, end: string, conditions: string[], [one, two]: NodeSettings[]): string {
  // The id of a task is also the group of its branch. In the empty branch, `second` is only a
  // group, and the joint is named after the first task.
  const [first, second] = [makeId(), makeId()]
  fragment.branch(start, conditions[0]!, first, `${first}-1`, end, { id: first, data: one!, after: `${first}-3` })
  if (two) fragment.branch(start, conditions[1]!, second, `${second}-2`, end, { id: second, data: two, after: `${second}-4` })
  else fragment.branch(start, conditions[1]!, second, `${first}-2`, end)
  return first
}
