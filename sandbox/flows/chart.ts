/*
 * Turns a flow, with or without an affair, into the data of its chart. `asSteps` translates the
 * nested definition for the flow editor's composer, `statesOf` flattens it into nodes with their
 * progress, and `diagramOf` combines both. `handlingsAt` separately lists the tasks of one step
 * with their assignees. The affair is only read here.
 */
import type { AffairItem, NodeHandling, NodeState } from '../../src/http/groups/affair'
import { composeFlow, type FlowStep } from '../../static/html/js/flow-editor/compose'
import type { Affair } from '../affairs'
import { asIdentity } from '../groups/org'
import type { World } from '../core'
import dayjs from 'dayjs'
import { formAt, isFork, startStep, stepsIn, type Flow, type Fork, type Sequence, type Step } from './flow'
import { membershipOf } from './context'

const types = { start: '4', work: '1', approve: '2', read: '3' }
const executionModes = { one: '1', several: '2', all: '3', first: '4' }
const returnModes = { before: '1', starter: '2', named: '3', ask: '4' }

/**
 * Recurses into the branches of forks. A branch passes on just `form`, because nothing else of the
 * flow is read here; reading another property would need it passed on too.
 */
const asSteps = ({ form }: Flow, sequence: Sequence): FlowStep[] =>
  sequence.map((part) =>
    isFork(part)
      ? {
          id: part.id,
          titles: part.branches.map(({ title }) => title),
          branches: part.branches.map((branch) => asSteps({ form } as Flow, branch.sequence)),
        }
      : {
          id: part.id,
          nodeName: part.name,
          nodeDesc: part.name,
          nodeType: types[part.kind],
          executionMode: executionModes[part.mode],
          stepbackMode: returnModes[part.returnTo],
          role: [part.assigneeRule.role],
          bindView: `${form.biz}|${form.id}|${formAt(part.id)}`,
        },
  )

/** The progress of an affair at each step and branch. */
export function statesOf({ sequence }: Flow, affair?: Affair): NodeState[] {
  // Without an affair there are no tasks, so every node gets state 0.
  const tasks = affair?.tasks ?? []
  const stateAt = ({ id }: Step): 0 | 1 | 2 => {
    // Tasks that became unnecessary don't count: a step with nothing but "gone" tasks looks as if
    // it was never reached.
    const stepTasks = tasks.filter((task) => task.step === id && task.state !== 'gone')
    // 1 while a task is open, 2 when the remaining ones are done, 0 without tasks. One done and
    // one open task give 1.
    return stepTasks.some(({ state }) => state === 'open') ? 1 : stepTasks.length ? 2 : 0
  }
  const isTaken = (id: string) => !!affair?.branches.includes(id)
  // Lists a fork before the forks nested in its branches.
  const findForks = (parts: Sequence): Fork[] =>
    parts.filter(isFork).flatMap((fork) => [fork, ...fork.branches.flatMap((branch) => findForks(branch.sequence))])
  return [
    { id: startStep, type: 'StartNode', state: tasks.length ? 2 : 0, outgoing: [] },
    ...stepsIn(sequence).map((step): NodeState => ({ id: step.id, type: 'UserTask', state: stateAt(step), outgoing: [] })),
    ...findForks(sequence).flatMap((fork): NodeState[] => [
      {
        id: fork.id,
        type: 'Gateway',
        state: fork.branches.some(({ id }) => isTaken(id)) ? 2 : 0,
        outgoing: fork.branches.map(({ id }) => ({ id })),
      },
      ...fork.branches.map(({ id, sequence: branchSequence }): NodeState => {
        // The first part may itself be a fork; its id is then that of a gateway node.
        const [first] = branchSequence
        // An empty branch has no first part, so it leads to the fork's id with "e" appended: "g1"
        // gives "g1e".
        return { id, type: 'BlankNode', state: isTaken(id) ? 2 : 0, outgoing: [{ id: first?.id ?? `${fork.id}e` }] }
      }),
    ]),
    { id: 'end', type: 'EndNode', state: affair?.state === 'done' ? 2 : 0, outgoing: [] },
  ]
}

export const diagramOf = (flow: Flow, affair?: Affair): Pick<AffairItem, 'bpmProcessDiagramVo' | 'originalJson'> => ({
  bpmProcessDiagramVo: { bpmDefName: flow.name, verson: '3', processJson: JSON.stringify({ nodes: statesOf(flow, affair) }) },
  originalJson: composeFlow(asSteps(flow, flow.sequence)),
})

const states = { open: '处理中', done: '已处理', gone: '无需处理' }
function formatDuration(from: string, until: string | undefined): string {
  // An open task has no completion time, and `dayjs(undefined)` is the current time, so its
  // duration keeps growing. The difference is cut to whole minutes.
  const minutes = dayjs(until).diff(dayjs(from), 'minute')
  // 59 gives "59 分钟", 135 gives "2 小时 15 分钟".
  return minutes < 60 ? `${minutes} 分钟` : `${Math.floor(minutes / 60)} 小时 ${minutes % 60} 分钟`
}

/** Who was assigned a step, when, and with what result. */
export const handlingsAt = (world: World, affair: Affair, step: string): NodeHandling[] =>
  affair.tasks
    .filter((task) => task.step === step)
    .map((task) => {
      const { name, orgName, departments, posts } = asIdentity(world, membershipOf({ world }, task.membership))
      // Takes the first department and the first post; an identity that lacks either makes this
      // throw.
      const [assigneeNameDept, assigneeNamePost] = [departments, posts].map((list) => Object.values(list)[0]!.name) as [string, string]
      return {
        assigneeName: name,
        assigneeNamePost,
        assigneeNameDept,
        assigneeNameUnit: orgName,
        receiveTime: task.received,
        completeTime: task.completed ?? '',
        completeState: states[task.state],
        opinion: affair.opinions.find((opinion) => opinion.task === task.id)?.text ?? '',
        elapsedTime: formatDuration(task.received, task.completed),
      }
    })
