import type { ChartNodeData } from '../../../../../static/html/js/flow-editor/elements'
import { definePageApi } from '@/shell/page-api'

export interface FlowChartOpenParams {
  bizId: string
  functionId: string
  formId: string
  /** The query that has loaded the affair, with the command for its chart. */
  query: { acture: string; subBpmDefId?: string; instanceId?: string; systemid?: string; [more: string]: unknown }
}

/** The settings that the page of a node shows. */
export const nodeFields = ['nodeType', 'nodeDesc', 'state', 'executionMode', 'stepbackMode', 'bindView', 'role'] as const

export interface NodeDetailOpenParams {
  systemId?: string
  /** The version of the process diagram, spelled as the server does. */
  verson?: string
  bizId: string
  formId: string
  bpmDefId?: string
  instanceId?: string
  nodeDetail: { id: string; data: Partial<Pick<NonNullable<ChartNodeData['data']>, (typeof nodeFields)[number]>> }
}

export const flowChart = definePageApi<FlowChartOpenParams>('/pages/enterprise/affair/graph', 'acceptDataFromOpenerPage')
export const chartNode = definePageApi<NodeDetailOpenParams>('/pages/enterprise/affair/node-detail', 'acceptDataFromOpenerPage')

/** Opens the flow chart of an affair. */
export const openFlowChart = (params: FlowChartOpenParams) => flowChart.open(params)
/** Shows who has to handle a node, and who has. */
export const openNodeDetail = (params: NodeDetailOpenParams) => chartNode.open(params)
