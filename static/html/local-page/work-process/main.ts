import { request } from '@/shell/network'
import { app } from '../../js/bridge'
import type { FlowChartElements, NodeStateRecord } from '../../js/flow-editor/elements'
import { offerCurrentNode } from './current-node'

interface FlowRecord {
  bpmProcessDiagramVo: { processJson: string; verson?: string }
  originalJson?: FlowChartElements
}

const chart = window.Kolt_Flow_Editor
const largeText = new URLSearchParams(location.search).has('largeText')

async function doDrawFlow({ bpmProcessDiagramVo, originalJson }: FlowRecord): Promise<void> {
  const { nodes = [] } = JSON.parse(bpmProcessDiagramVo.processJson) as { nodes?: NodeStateRecord[] }
  await chart.init(document.getElementById('app')!, originalJson, nodes, { largeText })
  chart.addUserEvent(undefined, (nodeDetail) => app.post({ status: 'route', nodeDetail }))
  offerCurrentNode(chart.view!)
}

async function drawFlow(address: string, login: string): Promise<void> {
  try {
    const { statusCode, data } = await request({ url: address, header: { Cookie: login } })
    const answer = data as { code?: number; msg?: string; data?: FlowRecord }
    if (statusCode === 200 && answer.code === 0) {
      await doDrawFlow(answer.data!)
      return app.post({ status: 'loadEnd', verson: answer.data!.bpmProcessDiagramVo.verson })
    }
    if (statusCode === 200 && answer.msg) alert(answer.msg + address)
  } catch (failure) {
    console.error(failure)
  }
  app.post({ status: 'error' })
}

app.offer({ drawFlow: (address = '', login = '') => void drawFlow(address, login) })
app.post({ callback: 'drawFlow', status: 'loading' })
