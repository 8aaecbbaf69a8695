/*
 * Draws the flow that the host app passes as text and reports the result back. `drawFlow` is
 * offered before `loading` is posted, so the host can call it as soon as it gets that message. A
 * call ends with `loadEnd`, or with `error` if parsing or drawing fails.
 */
import { app } from '../../js/bridge'
import type { FlowChartElements, NodeStateRecord } from '../../js/flow-editor/elements'
import { offerCurrentNode } from './current-node'

interface FlowRecord {
  /** Before the process has started, there may be no states. */
  bpmProcessDiagramVo: { processJson?: string | null; verson?: string }
  originalJson?: FlowChartElements
}

const chart = window.Kolt_Flow_Editor
const largeText = new URLSearchParams(location.search).has('largeText')

async function doDrawFlow({ bpmProcessDiagramVo, originalJson }: FlowRecord): Promise<void> {
  // A null, missing or empty `processJson` is read as `{}`, which leads to an empty list of states
  // instead of a parse error.
  const { nodes } = JSON.parse(bpmProcessDiagramVo.processJson || '{}') as { nodes?: NodeStateRecord[] | null }
  // Without a list, the chart would be editable.
  const states = (nodes ?? []).map((node) => ({ ...node, state: Number(node.state), outgoing: node.outgoing ?? [] }))
  await chart.init(document.getElementById('app')!, originalJson, states, { largeText })
  chart.addUserEvent(undefined, (nodeDetail) => app.post({ status: 'route', nodeDetail }))
  // This reads the graph of the view, so it has to wait for `init`.
  offerCurrentNode(chart.view!, largeText)
}

async function drawFlow(text: string): Promise<void> {
  try {
    const flow = JSON.parse(text) as FlowRecord
    await doDrawFlow(flow)
    app.post({ status: 'loadEnd', verson: flow.bpmProcessDiagramVo.verson })
  } catch (failure) {
    console.error(failure)
    app.post({ status: 'error' })
  }
}

app.offer({ drawFlow: (text = '') => void drawFlow(text) })
app.post({ callback: 'drawFlow', status: 'loading' })
