import type { FlowEdge, FlowGraph, FlowNode } from './graph'
import { labelGap, labelOf, lineHeight, sizeOf } from './shapes'

/** The distance between nodes and between branches. */
const gap = 20
/** The space in which the lines of branches turn towards their gateway's end. */
const turn = 12

/** The size of a part of the flow. `half`: its height above and below its line, equal so that the lines of nested parts stay straight. */
interface Box {
  width: number
  half: number
  place(x: number, y: number): void
}
/** Successive nodes, up to one with several incoming edges. */
interface Run extends Box {
  end?: FlowNode
}

export interface Bounds {
  left: number
  top: number
  width: number
  height: number
}

export const sizeWithLabel = (node: FlowNode, isEditing: boolean): { width: number; half: number } => {
  const size = sizeOf(node, isEditing)
  const { lines, width } = labelOf(node)
  return { width: Math.max(size, width), half: size / 2 + (lines.length && labelGap + lines.length * lineHeight()) }
}

/**
 * Arranges a flow from left to right as nested boxes, with the branches in order. Returns `false` if the gateways don't pair like brackets.
 */
export function placeBoxes(graph: FlowGraph, isEditing: boolean): boolean {
  const boxed = new Set<FlowNode>()

  function boxOf(node: FlowNode): Box {
    boxed.add(node)
    const { width, half } = sizeWithLabel(node, isEditing)
    return { width, half, place: (x, y) => Object.assign(node, { x: x + width / 2, y }) }
  }

  function runFrom(first: FlowNode): Run | undefined {
    const row: Box[] = []
    let node: FlowNode | undefined = first
    let joined = false
    while (node && (joined || node.ins.length < 2)) {
      if (boxed.has(node)) return
      joined = false
      row.push(boxOf(node))
      if (node.outs.length < 2) {
        node = node.successors[0]
        continue
      }
      const branches: Run[] = []
      for (const successor of node.successors) {
        const branch = runFrom(successor)
        if (!branch?.end || branch.end === successor) return
        branches.push(branch)
      }
      node = branches[0]!.end!
      if (branches.some(({ end }) => end !== node) || node.ins.length !== branches.length) return
      row.push(stack(branches))
      joined = true
    }
    return { ...line(row), end: node }
  }

  const starts = graph.all.filter(({ ins }) => !ins.length)
  const run = starts.length === 1 && runFrom(starts[0]!)
  if (!run || run.end || boxed.size < graph.nodes.size) return false
  run.place(0, 0)
  for (const edge of graph.edges) edge.route = routeOf(edge, isEditing)
  return true
}

function line(row: Box[]): Box {
  return {
    width: row.reduce((sum, { width }) => sum + width, gap * (row.length - 1)),
    half: Math.max(0, ...row.map(({ half }) => half)),
    place(x, y) {
      for (const box of row) {
        box.place(x, y)
        x += box.width + gap
      }
    },
  }
}

function stack(branches: Box[]): Box {
  const height = branches.reduce((sum, { half }) => sum + 2 * half, gap * (branches.length - 1))
  return {
    width: Math.max(...branches.map(({ width }) => width)) + turn,
    half: height / 2,
    place(x, y) {
      let top = y - height / 2
      for (const box of branches) {
        box.place(x, top + box.half)
        top += 2 * box.half + gap
      }
    },
  }
}

/** A line turns directly after a fork or before a join; in between, it stays at the height of its branch. */
function routeOf({ source, target }: FlowEdge, isEditing: boolean): FlowEdge['route'] {
  const corner = target.ins.length > 1 ? target.x - sizeOf(target, isEditing) / 2 - turn : source.x + sizeOf(source, isEditing) / 2 + turn
  if (source.y === target.y)
    return [
      [source.x, source.y],
      [target.x, target.y],
    ]
  return [
    [source.x, source.y],
    [corner, source.y],
    [corner, target.y],
    [target.x, target.y],
  ]
}

/** For flows that aren't nested boxes. */
export async function placeLayered(graph: FlowGraph, isEditing: boolean): Promise<void> {
  const { Graph, layout } = await import('@dagrejs/dagre')
  const layered = new Graph<object, { x: number; y: number; width: number; height: number }, { points: { x: number; y: number }[] }>()
  layered.setGraph({ rankdir: 'LR', ranksep: 2 * gap, nodesep: gap, edgesep: gap })
  layered.setDefaultEdgeLabel(() => ({ points: [] }))
  for (const node of graph.all) {
    const { width, half } = sizeWithLabel(node, isEditing)
    layered.setNode(node.id, { x: 0, y: 0, width, height: 2 * half })
  }
  for (const { source, target } of graph.edges) layered.setEdge(source.id, target.id)
  layout(layered)
  for (const node of graph.all) {
    const { x, y } = layered.node(node.id)
    Object.assign(node, { x, y })
  }
  for (const edge of graph.edges) {
    const { source, target } = edge
    const bends = layered.edge(source.id, target.id).points.slice(1, -1)
    edge.route = [source, ...bends, target].map(({ x, y }) => [x, y])
  }
}

/** The area of the placed nodes with their labels. */
export function boundsOf(graph: FlowGraph, isEditing: boolean): Bounds {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity]
  for (const node of graph.all) {
    const { width, half } = sizeWithLabel(node, isEditing)
    left = Math.min(left, node.x - width / 2)
    right = Math.max(right, node.x + width / 2)
    top = Math.min(top, node.y - half)
    bottom = Math.max(bottom, node.y + half)
  }
  if (left > right) return { left: 0, top: 0, width: 0, height: 0 }
  return { left, top, width: right - left, height: bottom - top }
}
