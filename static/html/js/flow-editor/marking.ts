/*
 * Marks on the graph how far a process has come. `sortStates` turns the list of records into sets
 * of ids. `traversingAllNodes4Show` works out from them which branches were taken, then walks back
 * from the done and active steps and marks the lines on the way. `adjustElesState` corrects these
 * marks by comparing neighbours, so it has to run afterwards. Marks stay on the elements until
 * they are overwritten or `clearElements` removes them.
 */
import type { Mark, NodeStateRecord } from './elements'
import type { FlowEdge, FlowGraph, FlowNode } from './graph'

interface States {
  /** Ids of the nodes that are done, and of the active ones. */
  passed: Set<string>
  active: Set<string>
  /** Gateways for which the server reports a taken branch. */
  decided: Set<string>
  /** Branches that were not taken, as "gateway>node after the branch". */
  untaken: Set<string>
}

export function sortStates(list: NodeStateRecord[]): States {
  const idsOf = (fits: (entry: NodeStateRecord) => boolean) => new Set(list.filter(fits).map(({ id }) => id))
  const isBranch = ({ type }: NodeStateRecord) => type === 'BlankNode'
  const taken = idsOf((entry) => isBranch(entry) && entry.state === 2)
  const blank = new Map(list.filter((entry) => isBranch(entry) && entry.state !== 2).map((entry) => [entry.id, entry]))
  const decided = new Set<string>()
  const untaken = new Set<string>()
  for (const { id, outgoing = [] } of list) {
    if (outgoing.length < 2) continue
    for (const branch of outgoing) {
      // Gateway g with the branches b1 (state 2) and b2 (state 0, leading to x) puts g into
      // `decided` and `g>x` into `untaken`.
      if (taken.has(branch.id)) decided.add(id)
      if (blank.has(branch.id)) untaken.add(`${id}>${blank.get(branch.id)!.outgoing?.[0]?.id}`)
    }
  }
  return {
    passed: idsOf((entry) => !isBranch(entry) && entry.state === 2),
    active: idsOf((entry) => !isBranch(entry) && entry.state === 1),
    decided,
    untaken,
  }
}

type Marked = { mark?: Mark }

function markAll(elements: Iterable<Marked>, mark: Mark): void {
  for (const element of elements) element.mark = mark
}

export function clearElements(elements: Iterable<Marked>): void {
  // Without a mark, `toElements` writes no progress class, unlike for `not-passed`.
  for (const element of elements) element.mark = undefined
}

/** Marks a node and the joints directly before it. */
export function markElements(node: FlowNode, mark: Mark): void {
  node.mark = mark
  markAll(
    node.predecessors.filter(({ type }) => type === 'optNode'),
    mark,
  )
}

/** The groups of the branches that the process has taken. */
export function getAllGroupIdsOfMarked(graph: FlowGraph, { passed, active, decided, untaken }: States): Set<string> {
  const tasks = graph.ofType('mNode')
  const reached = new Set(tasks.filter(({ id }) => passed.has(id) || active.has(id)).map(({ group }) => group))
  const withTasks = new Set(tasks.map(({ group }) => group))
  const gateways = graph.all.filter((node) => node.isGatewayStart)
  // Leads from the group of a branch to the group in which its gateway lies.
  const around = new Map(gateways.flatMap((gateway) => gateway.successors.map(({ group }) => [group, gateway.group])))

  const taken = new Set<string>()
  const markGroupOfParent = (group: string | undefined) => {
    // Climbs outwards: a task in c, with c inside b at the top level, adds c, b and `init`. The
    // loop ends at `init`, which has no entry in `around`, or at a group already taken, whose
    // parents were added with it.
    for (; group !== undefined && !taken.has(group); group = around.get(group)) taken.add(group)
  }
  for (const group of around.keys()) if (reached.has(group)) markGroupOfParent(group)
  if (passed.size || active.size) taken.add('init')

  // A branch without tasks has no state of its own.
  if (decided.size) {
    for (const gateway of gateways.filter(({ id }) => decided.has(id)))
      for (const condition of gateway.successors) {
        // The node after the branch's first joint, to match the part behind ">" in `untaken`. In
        // an empty branch, it is the gateway's end.
        const behind = condition.successors[0]?.successors[0]
        if (!withTasks.has(condition.group) && !untaken.has(`${gateway.id}>${behind?.id}`)) taken.add(condition.group)
      }
    return taken
  }
  // From here on, the taken empty branches are inferred, as the records name no taken branch.
  const isReached = beforeMarked(graph, ({ type, id }) => (type === 'mNode' || type === 'end') && (passed.has(id) || active.has(id)))
  for (const end of graph.all.filter((node) => node.isGatewayEnd)) {
    // A gateway counts if a done or active step lies behind it, or if only a joint separates it
    // from the end of the flow.
    if (!isReached.has(end) && end.successors[0]?.successors[0]?.type !== 'end') continue
    const groups = end.predecessors.map(({ group }) => group)
    // If none of the branches is known to be taken, an empty one is assumed; of several, the last.
    const empty = groups.findLast((group) => !withTasks.has(group))
    if (empty !== undefined && !groups.some((group) => taken.has(group))) taken.add(empty)
  }
  return taken
}

/** All nodes from which such a node can be reached. */
function beforeMarked(graph: FlowGraph, isMarked: (node: FlowNode) => boolean): Set<FlowNode> {
  const found = new Set<FlowNode>()
  const open = graph.all.filter(isMarked)
  for (let node = open.pop(); node; node = open.pop())
    for (const before of node.predecessors) {
      // Nodes already found aren't followed again, so the search also ends in a flow with loops.
      if (found.has(before)) continue
      found.add(before)
      open.push(before)
    }
  return found
}

/** Marks the progress of the process. */
export function traversingAllNodes4Show(graph: FlowGraph, states: States): void {
  const taken = getAllGroupIdsOfMarked(graph, states)
  const steps = graph.all.filter(({ type }) => type === 'mNode' || type === 'end')
  // "active" comes second, so it wins on lines that lead to both done and active steps.
  for (const mark of ['passed', 'active'] as const)
    for (const step of steps) if (states[mark].has(step.id)) markWayTo(step, mark, states, taken)
}

/** Marks a reached node and the lines to it from the tasks before it. */
function markWayTo(node: FlowNode, mark: Mark, { passed, active }: States, taken: Set<string>): void {
  if (taken.has(node.group)) markAll(node.ins, mark)
  markElements(node, mark)
  // Looping over a Set also visits what is added meanwhile, so `seen` is the queue as well as the
  // record of visited nodes.
  const seen = new Set([node])
  for (const step of seen) {
    for (const edge of step.ins) {
      const before = edge.source
      const isWay = taken.has(before.group) && taken.has(step.group)
      if (before.type !== 'mNode') {
        if (isWay) edge.mark = mark
        // Goes on even where the line isn't marked: this is how skipped tasks in other branches
        // are found. Tasks themselves end the walk.
        seen.add(before)
      } else if (passed.has(before.id)) {
        if (isWay) edge.mark = mark
      } else if (!active.has(before.id)) {
        markElements(before, 'not-passed')
        // Covers the lines leaving the skipped task, the nodes they lead to and the lines behind
        // those.
        for (const leaving of before.outs) markAll([leaving, leaving.target, ...leaving.target.outs], 'not-passed')
      }
    }
  }
}

/** Corrects marks that depend on the marks of other elements. */
export function adjustElesState(graph: FlowGraph): void {
  const edges = graph.edges
  const isMarked = ({ mark }: FlowEdge) => mark === 'passed' || mark === 'active'
  const joints = graph.ofType('optNode')
  const ends = graph.all.filter((node) => node.isGatewayEnd)

  // A joint can be marked as skipped by the task before it although the process went on from
  // there.
  for (const joint of joints) if (joint.mark === 'not-passed' && joint.outs.some(isMarked)) joint.mark = 'passed'
  for (const notice of graph.ofType('mNode')) {
    // The line behind the joint that follows the notice. If it is already marked, the notice's own
    // line takes the same mark, although the notice is still active.
    const following = notice.successors[0]?.outs[0]
    if (notice.mark === 'active' && notice.data.data?.nodeType === '3' && following && isMarked(following))
      markAll(notice.outs, following.mark!)
  }
  // The mark of the line into a condition decides about the lines behind it, so a skipped branch
  // doesn't look reached halfway.
  for (const { mark, target } of edges)
    if (mark === 'not-passed' && target.type === 'jNode') markAll(target.outs.filter(isMarked), 'not-passed')
  for (const condition of graph.ofType('jNode')) if (condition.ins.some(isMarked)) condition.mark = 'passed'
  for (const end of ends)
    if (end.mark === 'not-passed' && [...end.ins, ...end.outs].some(({ mark }) => mark === 'active')) end.mark = 'passed'
  // Needs the gateway ends as corrected just before. Where an inner gateway's end leads through a
  // joint to an outer one and both are passed, the joint and its lines become passed too.
  for (const end of ends) {
    if (end.mark !== 'passed') continue
    for (const joint of end.predecessors) {
      const before = joint.predecessors.filter((node) => node.isGatewayEnd && node.mark === 'passed')
      if (joint.type !== 'optNode' || joint.mark !== 'not-passed' || before.length !== 1) continue
      markAll([joint, ...joint.ins, ...joint.outs], 'passed')
    }
  }
}
