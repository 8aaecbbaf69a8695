/** Who has to do what at a node, and how; set by the editor's host. */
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
  /** Progress of the process: 0 not reached, 1 active, 2 done. */
  state?: number
  [more: string]: unknown
}

/**
 * "mNode" a task; "optNode" a joint: the point on a line where nodes can be inserted; "wNode" the start or end of a gateway; "jNode" the
 * condition at the head of a branch.
 */
export type NodeKind = 'start' | 'end' | 'mNode' | 'optNode' | 'wNode' | 'jNode'

export interface ChartNodeData {
  id: string
  /** The label; misspelt in stored charts. */
  lable?: string
  type?: NodeKind
  icon?: string
  /** The branch to which the node belongs; "init" at the top level. */
  groupId?: string
  data?: NodeSettings
  /** The node after which it was inserted. */
  sourceId?: string
  wNodeType?: 'start' | 'end'
  /** For the end of a gateway: the id of its start. */
  pairWNodeId?: string
  /** For a condition: the name of its branch. */
  title?: string
}

/** A chart as it is stored. */
export interface FlowChartElements {
  nodes: { data: ChartNodeData; grabbable?: boolean; classes?: string | string[]; position?: { x: number; y: number } }[]
  edges: { data: { id?: string; source: string; target: string; arrow?: string }; classes?: string | string[] }[]
}

/** The progress of a process at a node. The type "BlankNode" is a branch. */
export interface NodeStateRecord {
  id: string
  state: number
  type?: string
  outgoing?: { id: string }[]
}

export type Mark = 'passed' | 'active' | 'not-passed'
