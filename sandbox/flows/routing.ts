import type { RecordReader } from '../forms/form'
import { isFork, startStep, stepsIn, type Branch, type Flow, type Fork, type Sequence, type Step } from './flow'
import { starter } from './assignees'

/** A position in a sequence: before the part at index `at`, perhaps within a branch. */
interface Position {
  sequence: Sequence
  at: number
  within?: { position: Position; fork: Fork; branch: Branch }
}

/** A possible next step; without `step` the affair ends. */
export interface Target {
  step?: Step
  /** The branches that lead to it, the innermost last. */
  branches: Branch[]
}

/** The state of an affair that decides on its next steps. */
export interface Progress {
  read: RecordReader
  /** True if the step has open tasks. */
  isOpen: (step: Step) => boolean
}

export const firstStep: Step = { id: startStep, name: '发起', kind: 'start', assigneeRule: starter, mode: 'one', returnTo: 'starter' }
export const stepOf = ({ sequence }: Flow, id: string): Step | undefined => [firstStep, ...stepsIn(sequence)].find((step) => step.id === id)

function findPosition(id: string, sequence: Sequence, within?: Position['within']): Position | undefined {
  for (const [at, part] of sequence.entries()) {
    const position = { sequence, at, within }
    if (!isFork(part)) {
      if (part.id === id) return position
      continue
    }
    for (const branch of part.branches) {
      const found = findPosition(id, branch.sequence, { position, fork: part, branch })
      if (found) return found
    }
  }
  return undefined
}
const nextPosition = (position: Position): Position => ({ ...position, at: position.at + 1 })
const positionAfter = ({ sequence }: Flow, id: string): Position =>
  id === startStep ? { sequence, at: 0 } : nextPosition(findPosition(id, sequence)!)

/** The next steps from a position. None at the end of a branch while other branches of its fork are open. */
function targetsAt({ sequence, at, within }: Position, progress: Progress): Target[] {
  const part = sequence[at]
  if (!part) {
    if (!within) return [{ branches: [] }]
    const forkSteps = within.fork.branches.flatMap((branch) => stepsIn(branch.sequence))
    return forkSteps.some((step) => step.kind !== 'read' && progress.isOpen(step)) ? [] : targetsAt(nextPosition(within.position), progress)
  }
  if (!isFork(part)) return [{ step: part, branches: [] }]
  return part.branches
    .filter(({ when }) => !when || when(progress.read))
    .flatMap((branch) =>
      targetsAt({ sequence: branch.sequence, at: 0, within: { position: { sequence, at, within }, fork: part, branch } }, progress).map(
        (target) => ({
          ...target,
          branches: [branch, ...target.branches],
        }),
      ),
    )
}

export const targetsAfter = (flow: Flow, id: string, progress: Progress): Target[] => targetsAt(positionAfter(flow, id), progress)

/** All steps that come after this one. */
export function stepsAfter(flow: Flow, id: string): Step[] {
  const found: Step[] = []
  for (
    let position: Position | undefined = positionAfter(flow, id);
    position;
    position = position.within && nextPosition(position.within.position)
  )
    found.push(...stepsIn(position.sequence.slice(position.at)))
  return found
}
