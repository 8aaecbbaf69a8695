import type { RecordReader } from '../forms/form'
import { isFork, startStep, stepsIn, type Branch, type Flow, type Fork, type Sequence, type Step } from './flow'
import { starter } from './assignees'

/** A point of the sequence: before the part at `at`, perhaps within a branch. */
interface Position {
  sequence: Sequence
  at: number
  within?: { position: Position; fork: Fork; branch: Branch }
}

/** A step to which an affair can be handed over; without one it ends. */
export interface Target {
  step?: Step
  /** The branches that are entered with it, the innermost last. */
  branches: Branch[]
}

/** What the rules ask about an affair. */
export interface Progress {
  read: RecordReader
  /** Somebody still has to handle it. */
  isOpen: (step: Step) => boolean
}

export const firstStep: Step = { id: startStep, name: '发起', kind: 'start', assigneeRule: starter, mode: 'one', back: 'starter' }
export const stepOf = ({ sequence }: Flow, id: string): Step | undefined => [firstStep, ...stepsIn(sequence)].find((step) => step.id === id)

function find(id: string, sequence: Sequence, within?: Position['within']): Position | undefined {
  for (const [at, part] of sequence.entries()) {
    const position = { sequence, at, within }
    if (!isFork(part)) {
      if (part.id === id) return position
      continue
    }
    for (const branch of part.branches) {
      const found = find(id, branch.sequence, { position, fork: part, branch })
      if (found) return found
    }
  }
  return undefined
}
const after = (position: Position): Position => ({ ...position, at: position.at + 1 })
const positionAfter = ({ sequence }: Flow, id: string): Position => (id === startStep ? { sequence, at: 0 } : after(find(id, sequence)!))

/** Where the sequence leads from here. At the end of a branch nowhere, as long as others of its fork are still under way. */
function targetsAt({ sequence, at, within }: Position, progress: Progress): Target[] {
  const part = sequence[at]
  if (!part) {
    if (!within) return [{ branches: [] }]
    const others = within.fork.branches.flatMap((branch) => stepsIn(branch.sequence))
    return others.some((step) => step.kind !== 'read' && progress.isOpen(step)) ? [] : targetsAt(after(within.position), progress)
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

/** Every step that can only be reached over this one, or lies behind it. */
export function stepsAfter(flow: Flow, id: string): Step[] {
  const found: Step[] = []
  for (
    let position: Position | undefined = positionAfter(flow, id);
    position;
    position = position.within && after(position.within.position)
  )
    found.push(...stepsIn(position.sequence.slice(position.at)))
  return found
}
