/*
 * Turns the edited graph into the shapes and settings for the process engine. Joints and
 * conditions are left out: `nextSteps` walks through them, so a shape's `outgoing` points straight
 * to the next step. The texts of the conditions don't come from the graph but from two globals of
 * `window`, which must exist before `exportFlow` runs.
 */
import type { BranchGroupData } from './conditions'
import type { NodeSettings } from './elements'
import type { FlowGraph, FlowNode } from './graph'

interface Outgoing {
  id: string
  /** The condition of this branch. */
  el: string
  branchTitle: string
}
interface Shape {
  id: string
  name?: string
  type?: string
  outgoing?: Outgoing[]
}
/** A flow in the format of the process engine. */
export interface FlowExport {
  nodeSetting: Record<string, NodeSettings | undefined>
  childShapes: Shape[]
  koltcyGroupData: Record<string, BranchGroupData>
}

const shapeTypes: Record<string, string> = {
  1: 'UserTask',
  2: 'UserTask',
  3: 'ServiceTask',
  4: 'StartNoneEvent',
  5: 'EndNoneEvent',
  6: 'InclusiveGateway',
}

const isStep = ({ type }: FlowNode): boolean => type !== 'optNode' && type !== 'jNode'

/** The next steps, each with the condition before it. */
function nextSteps(node: FlowNode, condition?: FlowNode): { step: FlowNode; condition?: FlowNode }[] {
  // Gateway, condition c, joint, task t gives t with c; with several conditions on the way, the
  // one nearest to the step counts.
  return node.successors.flatMap((next) =>
    isStep(next) ? { step: next, condition } : nextSteps(next, next.type === 'jNode' ? next : condition),
  )
}

export function exportFlow(graph: FlowGraph): FlowExport {
  const { koltcyGroupData, koltcyOutgoing4WNode } = window
  const steps = graph.all.filter(isStep)
  const sources = new Set([...graph.edges].map(({ source }) => source))
  const childShapes = [...sources].filter(isStep).flatMap((node): Shape[] => {
    const next = nextSteps(node)
    if (!next.length) return []
    const isFork = node.type === 'wNode' && next.length > 1
    const outgoing = next.map(({ step, condition }) => {
      // Conditions are looked up only at a fork. If the branch's group has no entry, the one under
      // the next step's id is used.
      const found = isFork ? ((condition && koltcyGroupData[condition.group]) ?? koltcyOutgoing4WNode[step.id]) : undefined
      return { id: step.id, el: found?.data4Save || found?.elHtml || '', branchTitle: found?.branchTitle ?? '' }
    })
    return [{ id: node.id, name: node.data.data?.nodeName, type: shapeTypes[node.data.data?.nodeType ?? ''], outgoing }]
  })
  return {
    nodeSetting: Object.fromEntries(steps.map(({ id, data }) => [id, data.data])),
    childShapes: [...childShapes, { id: 'end', name: '结束', type: 'EndNoneEvent' }],
    koltcyGroupData,
  }
}
