/*
 * Holds a flow as linked nodes and edges. An edge is recorded in three places: the graph's
 * `edges`, the `outs` of its source and the `ins` of its target. The methods of `FlowGraph` keep
 * these in step, so links have to be changed through them and not on the nodes. `add` reads stored
 * elements and `toElements` writes them; both pass on a node's `data` as the same object.
 */
import type { ChartNodeData, FlowChartElements, Mark, NodeKind } from './elements'

export class FlowNode {
  mark?: Mark
  highlighted = false
  x = 0
  y = 0
  ins: FlowEdge[] = []
  outs: FlowEdge[] = []

  constructor(readonly data: ChartNodeData) {}

  get id(): string {
    return this.data.id
  }

  get type(): NodeKind | undefined {
    return this.data.type
  }

  get group(): string {
    return this.data.groupId ?? ''
  }

  /**
   * Writes into `data`, so the new group is part of what `toElements` returns.
   */
  set group(id: string) {
    this.data.groupId = id
  }

  get successors(): FlowNode[] {
    return this.outs.map(({ target }) => target)
  }

  get predecessors(): FlowNode[] {
    return this.ins.map(({ source }) => source)
  }

  get isGatewayStart(): boolean {
    return this.type === 'wNode' && this.data.wNodeType === 'start'
  }

  get isGatewayEnd(): boolean {
    return this.type === 'wNode' && this.data.wNodeType === 'end'
  }
}

export class FlowEdge {
  mark?: Mark
  /** The points of its line, from the centre of its source to that of its target. */
  route: [x: number, y: number][] = []

  constructor(
    public source: FlowNode,
    public target: FlowNode,
  ) {}

  /**
   * Derived from the current ends, so it changes when the edge gets another source or target.
   */
  get id(): string {
    return `e-${this.source.id}-${this.target.id}`
  }
}

export type FlowElement = FlowNode | FlowEdge

const without = <T>(list: T[], item: T): T[] => list.filter((it) => it !== item)
const marks: Mark[] = ['passed', 'active', 'not-passed']

/** The nodes of a flow and the edges between them. A gateway's branches have the order of its edges. */
export class FlowGraph {
  readonly nodes = new Map<string, FlowNode>()
  /** Edges with the same source have the order of its `outs`. */
  readonly edges = new Set<FlowEdge>()

  constructor({ nodes = [], edges = [] }: Partial<FlowChartElements> = {}) {
    this.add({ nodes, edges })
  }

  /**
   * A new array in the order of insertion, so nodes can be removed while a caller loops over it.
   */
  get all(): FlowNode[] {
    return [...this.nodes.values()]
  }

  find(id: string | undefined): FlowNode | undefined {
    return id === undefined ? undefined : this.nodes.get(id)
  }

  ofType(type: NodeKind): FlowNode[] {
    return this.all.filter((node) => node.type === type)
  }

  ofGroup(group: string): FlowNode[] {
    return this.all.filter((node) => node.group === group)
  }

  add({ nodes, edges }: FlowChartElements): void {
    for (const { data, classes, position } of nodes) {
      const node = new FlowNode(data)
      // Classes may be a string, a list or missing: `['passed-ele highlight']` becomes
      // `passed-ele` and `highlight`.
      const names = [classes ?? []].flat().join(' ').split(' ')
      node.mark = marks.find((mark) => names.includes(`${mark}-ele`))
      node.highlighted = names.includes('highlight')
      if (position) Object.assign(node, { x: position.x, y: position.y })
      this.nodes.set(node.id, node)
    }
    // Comes after the nodes because the ends are looked up by id. They may also be nodes that were
    // in the graph before; an edge with an unknown end is skipped.
    for (const { data } of edges) {
      const [source, target] = [this.find(data.source), this.find(data.target)]
      if (source && target) this.connect(source, target)
    }
  }

  connect(source: FlowNode, target: FlowNode): void {
    // A second edge between the same two nodes would have the same id.
    if (source.successors.includes(target)) return
    const edge = new FlowEdge(source, target)
    this.edges.add(edge)
    source.outs.push(edge)
    target.ins.push(edge)
  }

  disconnect(edge: FlowEdge): void {
    // `without` creates a new array, so a loop over the old `outs` or `ins` can disconnect edges
    // without skipping one.
    edge.source.outs = without(edge.source.outs, edge)
    edge.target.ins = without(edge.target.ins, edge)
    this.edges.delete(edge)
  }

  /** Gives edges another target; their order at the source stays. */
  changeTarget(edges: FlowEdge[], target: FlowNode): void {
    for (const edge of edges) {
      edge.target.ins = without(edge.target.ins, edge)
      edge.target = target
      target.ins.push(edge)
    }
  }

  /** Gives edges another source; their order at the target stays. */
  changeSource(edges: FlowEdge[], source: FlowNode): void {
    for (const edge of edges) {
      edge.source.outs = without(edge.source.outs, edge)
      edge.source = source
      source.outs.push(edge)
      // Deleting and adding again moves the edge to the end of the set, which matches its new
      // place at the end of `outs`.
      this.edges.delete(edge)
      this.edges.add(edge)
    }
  }

  /** Removes nodes and their edges. */
  remove(nodes: Iterable<FlowNode>): void {
    for (const node of nodes) {
      for (const edge of [...node.ins, ...node.outs]) this.disconnect(edge)
      this.nodes.delete(node.id)
    }
  }

  toElements(): FlowChartElements {
    const classesOf = (mark?: Mark, highlighted = false) => [mark && `${mark}-ele`, highlighted && 'highlight'].filter(Boolean).join(' ')
    return {
      nodes: this.all.map(({ data, mark, highlighted, x, y }) => ({
        data,
        position: { x, y },
        grabbable: false,
        classes: classesOf(mark, highlighted),
      })),
      edges: [...this.edges].map(({ id, source, target, mark }) => ({
        data: { id, source: source.id, target: target.id, arrow: 'triangle-backcurve' },
        classes: classesOf(mark),
      })),
    }
  }
}
