import type { ChartNodeData, FlowChartElements, NodeStateRecord } from './elements'
import { FlowGraph, type FlowNode } from './graph'
import { adjustElesState, sortStates, traversingAllNodes4Show } from './marking'
import { GraphView } from './view'

export interface ChartInitSettings {
  /** Only shows the chart: no tap does anything. */
  notNormalMode?: boolean
}

/** Shows a flow with how far a process has got in it; without a process the flow is edited. */
export class FlowEditor {
  view?: GraphView
  private settings: ChartInitSettings = {}
  private endTask = () => {}

  /** With the states of its nodes the chart is only read. Resolves once it is drawn. */
  async init(
    container: HTMLElement,
    elements?: FlowChartElements | null,
    states?: NodeStateRecord[] | null,
    settings: ChartInitSettings = {},
  ): Promise<void> {
    this.destroy()
    this.settings = settings
    const graph = new FlowGraph(elements ?? undefined)
    if (states) {
      showStates(graph, states)
      this.view = new GraphView(container, graph, false)
    } else {
      this.view = new GraphView(container, graph, true)
    }
    await this.view.layout()
  }

  /** Hears of the tapped tasks. */
  addUserEvent(_branchEditor: undefined, taskHandler?: (task: ChartNodeData) => void): void {
    const { view } = this
    if (!view || !taskHandler || this.settings.notNormalMode) return
    this.endTask()
    const told = (node?: FlowNode) => node?.type === 'mNode' && taskHandler(node.data)
    view.tapped.add(told)
    this.endTask = () => view.tapped.delete(told)
  }

  destroy(): void {
    this.view?.destroy()
    this.view = undefined
  }
}

function showStates(graph: FlowGraph, list: NodeStateRecord[]): void {
  const states = new Map(list.map(({ id, state }) => [id, state]))
  for (const node of graph.all) {
    node.mark = 'not-passed'
    for (const edge of node.outs) edge.mark = 'not-passed'
    if (node.data.data && states.has(node.id)) node.data.data.state = states.get(node.id)
  }
  traversingAllNodes4Show(graph, sortStates(list))
  adjustElesState(graph)
}
