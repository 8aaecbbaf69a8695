/** What a person has to do at a node, and how; the host of an editor fills it in. */
export interface NodeSettings {
  nodeName?: string
  /** The title of the to-do. */
  subject?: string
  /** Shown under the node. */
  nodeDesc?: string
  /** "1" collaboration, "2" approval, "3" notice. */
  nodeType?: string
  informContent?: string
  role?: unknown[]
  /** Parts separated by "|"; the third one is the id of the view. */
  bindView?: unknown
  stepbackMode?: string | number
  executionMode?: string
  /** How far the running process has got: 0 not yet, 1 now, 2 done. */
  state?: number
  [more: string]: unknown
}

/** "mNode" a task, "optNode" a joint, "wNode" the start or end of a gateway, "jNode" the condition at the head of a branch. */
export type NodeKind = 'start' | 'end' | 'mNode' | 'optNode' | 'wNode' | 'jNode'

export interface ChartNodeData {
  id: string
  /** Spelled so. */
  lable?: string
  type?: NodeKind
  icon?: string
  /** The branch that the node belongs to; "init" at the top. */
  groupId?: string
  data?: NodeSettings
  /** The node after which it was inserted. */
  sourceId?: string
  wNodeType?: 'start' | 'end'
  /** Of the end of a gateway: its start. */
  pairWNodeId?: string
  /** Of a condition: the name of its branch. */
  title?: string
}

/** A chart as it is stored. */
export interface FlowChartElements {
  nodes: { data: ChartNodeData; grabbable?: boolean; classes?: string | string[]; position?: { x: number; y: number } }[]
  edges: { data: { id?: string; source: string; target: string; arrow?: string }; classes?: string | string[] }[]
}

/** How far a running process has got at a node. "BlankNode" stands for a branch. */
export interface NodeStateRecord {
  id: string
  state: number
  type?: string
  outgoing?: { id: string }[]
}

export type Mark = 'passed' | 'active' | 'not-passed'
