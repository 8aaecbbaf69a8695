import { composeFlow, type FlowStep } from '../../static/html/js/flow-editor/compose'
import type { FlowChartElements, NodeStateRecord } from '../../static/html/js/flow-editor/elements'

interface SampleFlow {
  elements: FlowChartElements
  states: NodeStateRecord[]
}

const names = ['部门主管审批', '财务复核', '仓库确认库存', '总经理审批', '采购员询价', '质检报告', '知会行政', '合同用章']
let count = 0
const task = (nodeDesc = names[count % names.length]!): FlowStep => ({
  id: `task${++count}`,
  nodeDesc,
  nodeType: nodeDesc.startsWith('知会') ? '3' : nodeDesc.includes('审批') ? '2' : '1',
  executionMode: '1',
  stepbackMode: '4',
})
const tasks = (number: number): FlowStep[] => Array.from({ length: number }, () => task())

/** `number` tasks; of every ten, six are in branches. */
function longFlow(number: number): FlowStep[] {
  const steps: FlowStep[] = []
  for (let i = 0; i < number; i += 10) {
    const inner: FlowStep = { id: `inner${i}`, branches: [[task()], [task()]] }
    steps.push(...tasks(4), { id: `fork${i}`, titles: ['金额五万以上', '', '紧急'], branches: [tasks(2), [inner], tasks(2), []] })
  }
  return steps
}

/** The first `passed` tasks are done, the next one is pending. */
function runningFlow(steps: FlowStep[], passed: number): SampleFlow {
  const elements = composeFlow(steps)
  const ids = elements.nodes.filter(({ data }) => data.type === 'mNode').map(({ data }) => data.id)
  const states = ids.map((id, i) => ({ id, state: i < passed ? 2 : i === passed ? 1 : 0, type: 'UserTask' }))
  return { elements, states }
}

/** A branch that joins another one in its middle. */
function crossingFlow(): SampleFlow {
  const sample = runningFlow([task('采购申请'), { id: 'cross', branches: [tasks(3), tasks(2)] }, task('归档')], 3)
  const { nodes, edges } = sample.elements
  const [first, second] = nodes.filter(({ data }) => data.groupId === 'crossg2' && data.type === 'mNode')
  const other = nodes.filter(({ data }) => data.groupId === 'crossg1' && data.type === 'mNode')[1]!
  edges.push(
    { data: { source: `${first!.data.id}-1`, target: other.data.id } },
    { data: { source: `${second!.data.id}-1`, target: 'end' } },
  )
  return sample
}

export const sampleFlows: Record<string, () => SampleFlow> = {
  short: () => runningFlow([task('请假申请'), task('主管审批'), task('知会行政')], 1),
  parallel: () =>
    runningFlow(
      [
        task('采购申请'),
        { id: 'both', titles: ['标准采购', '加急'], branches: [tasks(2), tasks(1), []] },
        task('总经理审批'),
        task('归档'),
      ],
      3,
    ),
  '50': () => runningFlow(longFlow(50), 21),
  '200': () => runningFlow(longFlow(200), 95),
  crossing: crossingFlow,
}
