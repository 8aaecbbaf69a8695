import type { Read } from '../forms/form'
import { isFork, startStep, stepsIn, type Branch, type Flow, type Fork, type Road, type Step } from './flow'
import { starter } from './who'

/** A point of the road: before the part at `at`, perhaps within a branch. */
interface Spot {
  road: Road
  at: number
  within?: { spot: Spot; fork: Fork; branch: Branch }
}

/** A step to which an affair can be handed over; without one it ends. */
export interface Target {
  step?: Step
  /** The branches that are entered with it, the innermost last. */
  branches: Branch[]
}

/** What the rules ask about an affair. */
export interface Progress {
  read: Read
  /** Somebody still has to handle it. */
  isOpen: (step: Step) => boolean
}

export const firstStep: Step = { id: startStep, name: '发起', kind: 'start', who: starter, mode: 'one', back: 'starter' }
export const stepOf = ({ road }: Flow, id: string): Step | undefined => [firstStep, ...stepsIn(road)].find((step) => step.id === id)

function find(id: string, road: Road, within?: Spot['within']): Spot | undefined {
  for (const [at, part] of road.entries()) {
    const spot = { road, at, within }
    if (!isFork(part)) {
      if (part.id === id) return spot
      continue
    }
    for (const branch of part.branches) {
      const found = find(id, branch.road, { spot, fork: part, branch })
      if (found) return found
    }
  }
  return undefined
}
const after = (spot: Spot): Spot => ({ ...spot, at: spot.at + 1 })
const spotAfter = ({ road }: Flow, id: string): Spot => (id === startStep ? { road, at: 0 } : after(find(id, road)!))

/** Where the road leads from here. At the end of a branch nowhere, as long as others of its fork are still under way. */
function targetsAt({ road, at, within }: Spot, progress: Progress): Target[] {
  const part = road[at]
  if (!part) {
    if (!within) return [{ branches: [] }]
    const others = within.fork.branches.flatMap((branch) => stepsIn(branch.road))
    return others.some((step) => step.kind !== 'read' && progress.isOpen(step)) ? [] : targetsAt(after(within.spot), progress)
  }
  if (!isFork(part)) return [{ step: part, branches: [] }]
  return part.branches
    .filter(({ when }) => !when || when(progress.read))
    .flatMap((branch) =>
      targetsAt({ road: branch.road, at: 0, within: { spot: { road, at, within }, fork: part, branch } }, progress).map((target) => ({
        ...target,
        branches: [branch, ...target.branches],
      })),
    )
}

export const targetsAfter = (flow: Flow, id: string, progress: Progress): Target[] => targetsAt(spotAfter(flow, id), progress)

/** Every step that can only be reached over this one, or lies behind it. */
export function stepsAfter(flow: Flow, id: string): Step[] {
  const found: Step[] = []
  for (let spot: Spot | undefined = spotAfter(flow, id); spot; spot = spot.within && after(spot.within.spot))
    found.push(...stepsIn(spot.road.slice(spot.at)))
  return found
}
