import type { ChartNodeData } from '../../../../../static/html/js/flow-editor/elements'
import { definePageApi } from '@/shell/page-api'

export interface FlowChartOpenParams {
  bizId: string
  functionId: string
  formId: string
  /** The parameters with which the affair itself was asked for, and the command for its chart. */
  query: { acture: string; subBpmDefId?: string; instanceId?: string; systemid?: string; [more: string]: unknown }
}

/** What the page of a node reads of its settings. */
export const nodeFields = ['nodeType', 'nodeDesc', 'state', 'executionMode', 'stepbackMode', 'bindView', 'role'] as const

export interface NodeDetailOpenParams {
  systemId?: string
  /** Of the process diagram; spelled so. */
  verson?: string
  bizId: string
  formId: string
  bpmDefId?: string
  instanceId?: string
  nodeDetail: { id: string; data: Partial<Pick<NonNullable<ChartNodeData['data']>, (typeof nodeFields)[number]>> }
}

export const flowChart = definePageApi<FlowChartOpenParams>('/pages/enterprise/affair/graph', 'acceptDataFromOpenerPage')
export const chartNode = definePageApi<NodeDetailOpenParams>('/pages/enterprise/affair/node-detail', 'acceptDataFromOpenerPage')

/** How far an affair has got. */
export const openFlowChart = (params: FlowChartOpenParams) => flowChart.open(params)
/** Who has to handle a node of it, and who did. */
export const openNodeDetail = (params: NodeDetailOpenParams) => chartNode.open(params)
