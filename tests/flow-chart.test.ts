// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { composeFlow, type FlowStep } from '../static/html/js/flow-editor/compose'
import '../static/html/js/flow-editor/conditions'
import type { NodeStateRecord } from '../static/html/js/flow-editor/elements'
import {
  changeEdge,
  delMNode,
  delNode,
  isCondBranchAfterDel,
  removeEles,
  resetGroupIdOfPrevInSameBranch,
} from '../static/html/js/flow-editor/deletion'
import { exportFlow } from '../static/html/js/flow-editor/export'
import { FlowGraph, type FlowEdge, type FlowElement, type FlowNode } from '../static/html/js/flow-editor/graph'
import { askSettings, insertAt, type Kind } from '../static/html/js/flow-editor/insertion'
import { placeBoxes, sizeWithLabel } from '../static/html/js/flow-editor/layout'
import { adjustElesState, sortStates, traversingAllNodes4Show } from '../static/html/js/flow-editor/marking'
import { refusalToWrap, wrapStretch } from '../static/html/js/flow-editor/wrapping'
import { getEndWNode, getLastStartWNode, getNextFlagNode, getNextNode, getNodesBetween } from '../static/html/js/flow-editor/walks'

/** "A [B|C D|]": after A either B, or C and D, or nothing. */
function parseFlow(text: string): FlowGraph {
  // All nested calls of `steps` take tokens from the front of this one array, so each continues
  // where the previous one stopped.
  const tokens = text.match(/\w+|[[|\]]/g) ?? []
  const steps = (): FlowStep[] => {
    const list: FlowStep[] = []
    // Stops at '|' or ']' without removing it, because the caller needs it to decide whether
    // another branch follows.
    while (tokens.length && !/[|\]]/.test(tokens[0]!)) {
      const token = tokens.shift()!
      if (token !== '[') list.push({ id: token, nodeDesc: token, nodeName: token })
      else {
        const branches = [steps()]
        // The loop removes the separator in either case; a ']' ends the gateway. Nothing between
        // two separators gives an empty list, which is a branch without a task.
        while (tokens.shift() === '|') branches.push(steps())
        // The number of tokens left shrinks with each gateway that is closed, so it makes the id
        // unique within a flow. In 'A [B|] C' one token is left after the bracket, which gives
        // 'gate1'.
        list.push({ branches, id: `gate${tokens.length}` })
      }
    }
    return list
  }
  return new FlowGraph(composeFlow(steps()))
}

/** The flow in the same notation, with the result of `markEdge` for each edge. Fails if its structure is broken. */
function outline(graph: FlowGraph, markEdge = (_: FlowEdge) => ''): string {
  // Walks one stretch of the flow along the first outgoing edge and calls itself for each branch
  // of a gateway. `group` is the group that the nodes of the stretch must have.
  const outlineFrom = (node: FlowNode, group: string): string => {
    let text = ''
    for (let edge = node.outs[0]; edge;) {
      const { target } = edge
      // The end of the enclosing gateway closes a branch. The mark of the edge into it is still
      // added, so '[=B=|C]' shows the edges before and after B.
      if (target.isGatewayEnd && target.ins.length > 1) return `${text}${markEdge(edge)}`.trim()
      expect(target.group, target.id).toBe(group)
      if (target.type === 'end') return `${text} ${markEdge(edge)}`.trim()
      let last = target
      if (target.type === 'mNode') text += ` ${markEdge(edge)}${target.data.lable}`
      if (target.isGatewayStart) {
        // The branches are printed by the nested calls, so the walk continues behind the matching
        // end.
        last = getEndWNode(graph, target)!
        // As many edges must enter the end as leave the start; otherwise a branch was lost or
        // doubled.
        expect(last.ins).toHaveLength(target.outs.length)
        const groups = target.successors.map((condition) => condition.group)
        // The groups of the branches must differ from each other and from the surrounding group,
        // so n branches give n + 1 different values.
        expect(new Set([...groups, group]).size).toBe(groups.length + 1)
        text += ` ${markEdge(edge)}[${target.outs.map((out) => outlineFrom(out.target, out.target.group)).join('|')}]`
      }
      // Exactly one joint must follow each task and each gateway, or nothing could be inserted
      // there.
      if (target.type === 'mNode' || target.isGatewayStart) expect(last.successors.map(({ type }) => type)).toEqual(['optNode'])
      edge = last.outs[0]
    }
    // Reached when a node has no outgoing edge although the end of the flow has not been found.
    throw new Error('The flow has no end')
  }
  return outlineFrom(graph.find('start')!, 'init')
}

function markProgress(graph: FlowGraph, nodeStates: Record<string, number>, more: NodeStateRecord[] = []): void {
  // Everything starts as 'not-passed', so a different mark afterwards comes from the two calls
  // below.
  for (const element of [...graph.all, ...graph.edges]) element.mark = 'not-passed'
  traversingAllNodes4Show(graph, sortStates([...Object.entries(nodeStates).map(([id, state]) => ({ id, state })), ...more]))
  adjustElesState(graph)
}

const createStep = async () => ({ nodeDesc: 'new', nodeName: 'new', nodeType: '1' })
/**
 * The first successor of a step is the joint behind it, which is what `insertAt`, `wrapStretch`
 * and `refusalToWrap` take as a position.
 */
const jointAfter = (graph: FlowGraph, id: string) => (id === 'start' ? graph.find('start')! : graph.find(id)!).successors[0]!

// The editor keeps these two on the window, so without a reset the branch titles of one test would
// still be there in the next.
beforeEach(() => {
  window.koltcyGroupData = {}
  window.koltcyOutgoing4WNode = {}
})

// State 2 stands for a passed step and 1 for an active one. A "=" belongs to the edge that leads
// to what follows it: with only A active, '=A B C' marks just the edge from the start. A "=" at
// the end is the edge into the end of the flow.
test.each<[string, Record<string, number>, string]>([
  ['A B C', { A: 1 }, '=A B C'],
  ['A B C', { A: 2, B: 2, C: 2, end: 2 }, '=A =B =C ='],
  ['A [B|C] D', { A: 2, B: 2, D: 1 }, '=A =[=B=|C] =D'],
  ['A [B|C] D', { A: 2, B: 1, C: 2 }, '=A =[=B|=C] D'],
  // Only the step after a branch without a task shows that the branch was taken.
  ['A [B|] C', { A: 2, C: 1 }, '=A =[B|=] =C'],
  ['A [B|] C', { A: 1 }, '=A [B|] C'],
  // Inner branches keep their colour although a shorter way around them exists.
  ['A [[B|C]|D|] E F', { A: 2, B: 2, C: 2, D: 2, E: 2, F: 1 }, '=A =[=[=B=|=C=]=|=D=|] =E =F'],
])('in the flow "%s" with the states %o, the edges that were taken are marked with "=": %s', (text, nodeStates, expected) => {
  const graph = parseFlow(text)
  markProgress(graph, nodeStates)
  expect(outline(graph, ({ mark }) => (mark === 'not-passed' ? '' : '='))).toBe(expected)
  for (const [id, state] of Object.entries(nodeStates)) expect(graph.find(id)!.mark).toBe(state === 2 ? 'passed' : 'active')
})

test.each([
  ['passed if its state is 2', 2, { A: 2, C: 1 }, ['passed', 'not-passed']],
  ['not passed if its state is 0', 0, { A: 2, B: 2, C: 1 }, ['not-passed', 'passed']],
])('a branch without a task is marked as %s', (_, state, nodeStates, expected) => {
  const graph = parseFlow('A [|B] C')
  const gateway = graph.all.find((node) => node.isGatewayStart)!
  // The branch without a task is a record of its own that leads straight to the end of the
  // gateway. It appears both in the list of the gateway's outgoing records, in the order of the
  // branches, and separately with its state.
  const emptyBranch = { id: 'around', type: 'BlankNode', state, outgoing: [{ id: getEndWNode(graph, gateway)!.id }] }
  markProgress(graph, nodeStates, [{ id: gateway.id, state: 2, outgoing: [emptyBranch, { id: 'B' }] }, emptyBranch])
  expect(gateway.successors.map((condition) => condition.mark)).toEqual(expected)
})

test('placeBoxes arranges the branches of a flow in order without overlaps, and returns false if a branch leads into another', () => {
  const graph = parseFlow('A [B|C [D|E F|]|] G')
  expect(placeBoxes(graph, true)).toBe(true)
  const boxes = graph.all.map((node) => ({ ...sizeWithLabel(node, true), x: node.x, y: node.y, id: node.id }))
  // The coordinates are centres, `width` is a full width and `half` half a height. Two boxes are
  // apart if their centres are far enough from each other in at least one direction.
  for (const a of boxes)
    for (const b of boxes)
      if (a !== b)
        expect(Math.abs(a.x - b.x) >= (a.width + b.width) / 2 || Math.abs(a.y - b.y) >= a.half + b.half, `${a.id} ${b.id}`).toBe(true)
  const height = (id: string) => graph.find(id)!.y
  // Steps outside any gateway share the height 0, and earlier branches have smaller values than
  // later ones.
  expect([height('A'), height('G')]).toEqual([0, 0])
  expect(height('B')).toBeLessThan(height('D'))
  expect(height('D')).toBeLessThan(height('E'))

  // This edge leaves the branch of B and enters that of E, so the branches no longer form separate
  // boxes.
  graph.connect(jointAfter(graph, 'B'), graph.find('E')!)
  expect(placeBoxes(graph, true)).toBe(false)
})

// Kind 1 inserts a task, kind 2 a gateway with a new task and an empty branch, and kind 3 a
// gateway with two new tasks.
test.each<[string, string, Kind, string]>([
  ['', 'start', 1, 'new'],
  ['A B', 'A', 2, 'A [new|] B'],
  ['A [B|C]', 'B', 3, 'A [B [new|new]|C]'],
])('in the flow "%s", inserting after "%s" an element of the kind %i results in "%s"', async (text, at, kind, expected) => {
  const graph = parseFlow(text)
  insertAt(graph, jointAfter(graph, at), kind, await askSettings(kind, createStep))
  expect(outline(graph)).toBe(expected)
})

// The wrapped steps become the last branch, behind what the kind adds: one new task for 1, a new
// task and an empty branch for 2, two new tasks for 3. The first position lies before the stretch,
// and the second is the joint behind its last step.
test.each<[string, string, string, Kind, string]>([
  ['A B C', 'start', 'B', 3, '[new|new|A B] C'],
  ['A B C', 'A', 'B', 2, 'A [new||B] C'],
  ['A [B|C] D', 'start', 'A', 1, '[new|A] [B|C] D'],
])('in the flow "%s", a gateway around the steps after %s up to %s (kind %i) results in "%s"', async (text, from, to, kind, expected) => {
  const graph = parseFlow(text)
  await wrapStretch(graph, jointAfter(graph, from), jointAfter(graph, to), kind, createStep)
  expect(outline(graph)).toBe(expected)
})

test('adding branches to a gateway adds no second branch without a task', async () => {
  const graph = parseFlow('A [B|] C')
  const end = graph.all.find((node) => node.isGatewayEnd)!
  // The stretch is exactly one gateway, so its branches are extended instead of a second gateway
  // being put around it. Kind 2 would bring an empty branch too, but one exists already and only
  // the new task is added.
  await wrapStretch(graph, jointAfter(graph, 'A'), end.successors[0]!, 2, createStep)
  expect(outline(graph)).toBe('A [B||new] C')
})

test('a selection that runs backwards or into a different branch is refused', async () => {
  const graph = parseFlow('A [B|] C')
  expect(refusalToWrap(jointAfter(graph, 'C'), jointAfter(graph, 'A'))).toBe('只能从左向右操作！')
  expect(refusalToWrap(jointAfter(graph, 'A'), jointAfter(graph, 'B'))).toBe('不是同一分支，不能操作！')
})

// An emptied branch stays as a way around the others, as in 'A [|C] D', and merges with an empty
// branch that was there before. If no task is left in the gateway, it disappears. In the last row
// the emptied inner gateway leaves an empty branch in the outer one.
test.each<[string, string, string]>([
  ['A B C', 'B', 'A C'],
  ['A [B|] C', 'B', 'A C'],
  ['A [B|C] D', 'B', 'A [|C] D'],
  ['A [B C||] D', 'B', 'A C D'],
  ['A [B|C D|] E', 'B', 'A [|C D] E'],
  ['A [[B|]|C D] E', 'B', 'A [|C D] E'],
])('in the flow "%s", deleting the task %s results in "%s"', (text, id, expected) => {
  const graph = parseFlow(text)
  delNode(graph, graph.find(id)!)
  expect(outline(graph)).toBe(expected)
})

// A gateway needs two branches: if only one is left, its steps move into the surrounding flow,
// together with any gateway inside them.
test.each<[string, number, string]>([
  ['A [B|] C', 0, 'A C'],
  ['A [B|C [D|E]] F', 0, 'A C [D|E] F'],
  ['A [B|C|D] E', 1, 'A [B|D] E'],
])('in the flow "%s", deleting the branch with the index %i results in "%s"', (text, index, expected) => {
  const graph = parseFlow(text)
  const gateway = jointAfter(graph, 'A').successors[0]!
  // Read before the deletion, because the groups are needed afterwards to tell which data should
  // be gone.
  const conditions = gateway.successors
  for (const { group } of conditions) window.koltcyGroupData[group] = { branchTitle: group }
  delNode(graph, conditions[index]!)
  expect(outline(graph)).toBe(expected)
  // The data of the deleted branch has to go, and if the gateway itself has been dissolved, that
  // of the remaining branch as well.
  expect(Object.keys(window.koltcyGroupData)).toEqual(
    getEndWNode(graph, gateway) ? conditions.filter((_, i) => i !== index).map(({ group }) => group) : [],
  )
})

test('the export for the process engine contains tasks, gateways and conditions, but not the points where nodes can be inserted', () => {
  const graph = parseFlow('A [B|]')
  const [start, end] = graph.all.filter(({ type }) => type === 'wNode').map(({ id }) => id)
  const [first, second] = graph.find(start)!.successors.map(({ group }) => group)
  // The second branch has no `data4Save`, so its `elHtml` is exported as the condition instead.
  window.koltcyGroupData = {
    [first!]: { elHtml: '<b>金额</b>', data4Save: '${a > 1}', branchTitle: '大额' },
    [second!]: { elHtml: '其他', branchTitle: '小额' },
  }
  const { childShapes, nodeSetting } = exportFlow(graph)
  const { nodes, edges } = graph.toElements()
  // Reversing the edges shows their effect on the order: gateways come first, then tasks, then
  // start and end, with the later gateway and the later task in front.
  const backwards = exportFlow(new FlowGraph({ nodes, edges: edges.toReversed() })).childShapes
  expect(backwards.map(({ id }) => id)).toEqual([end, start, 'B', 'A', 'start', 'end'])
  expect(Object.keys(nodeSetting).sort()).toEqual(['A', 'B', start, end, 'start', 'end'].sort())
  // An absent condition or title leaves only spaces, which `trim` removes. The connections skip
  // joints and conditions, so A leads straight to the gateway, and the text of a condition moves
  // to the connection of its branch.
  const connections = childShapes.map(({ id, outgoing }) => [
    id,
    outgoing?.map((connection) => [connection.id, connection.el, connection.branchTitle].join(' ').trim()),
  ])
  expect(Object.fromEntries(connections)).toEqual({
    start: ['A'],
    A: [start],
    [start!]: ['B ${a > 1} 大额', `${end} 其他 小额`],
    B: [end],
    [end!]: ['end'],
    end: undefined,
  })
})

/**
 * The empty strings are falsy on purpose: tasks and gateways fall through to the second half of
 * the expression in `toSigns`, which needs more than the type.
 */
const kinds = { start: 'start', end: 'end', optNode: '.', jNode: '?', mNode: '', wNode: '' }
/** Tasks by name, "." a joint (`optNode`), "?" a condition, "<" and ">" a gateway, "-" an edge. */
const toSigns = (elements: Iterable<FlowElement | undefined>) =>
  Array.from(elements, (it) => {
    // Edges are recognised by having no `type`. A missing element becomes 'none', so a walk that
    // finds nothing still shows up in the result.
    if (!it || !('type' in it)) return it ? '-' : 'none'
    return kinds[it.type!] || (it.type === 'mNode' ? it.id : it.isGatewayEnd ? '>' : '<')
  }).join(' ')

// All walks use 'A [B C|] D'. A joint lies between a condition and the first task of its branch,
// so two steps back from B lead over '.' to '?'. Negative numbers walk backwards. Where the flow
// splits, the branches are followed side by side, which is why both conditions come before the
// joints behind them. The two ends of a stretch are left out of the nodes between them.
test.each<[string, (node: (id: string) => FlowNode) => Iterable<FlowElement | undefined>, string]>([
  ['the node itself after 0 steps', (node) => getNextNode(node('A'), 0).reached, 'A'],
  ['the nodes after three steps', (node) => getNextNode(node('A'), 3).reached, '? ?'],
  ['the elements passed on two steps back', (node) => getNextNode(node('B'), -2).passed, '. - ? -'],
  ['the nodes between two tasks', (node) => getNodesBetween(node('B'), node('C')), '.'],
  ['the nodes and edges between two tasks', (node) => getNodesBetween(node('B'), node('C'), true), '. -'],
  ['nothing between neighbouring nodes', (node) => getNodesBetween(node('B'), node('B').successors[0]), ''],
  ["nothing between a task and a task that doesn't exist", (node) => getNodesBetween(node('B'), undefined), ''],
  ['all nodes between two tasks before and after a gateway', (node) => getNodesBetween(node('A'), node('D')), '. < ? ? . . B > . . C .'],
  ['the gateway before a task', (node) => [getLastStartWNode(node('C')), getLastStartWNode(node('D'))], '< >'],
  [
    'no gateway before the first task',
    (node) => [getLastStartWNode(node('A')), getLastStartWNode(node('D').predecessors[0]!.predecessors[0]!)],
    'none none',
  ],
  [
    'the next task, gateway or end',
    (node) => [getNextFlagNode(node('B')).last, getNextFlagNode(node('C')).last, getNextFlagNode(node('D')).last],
    'C > end',
  ],
  ['the elements up to the next condition', (node) => getNextFlagNode(node('A'), 'jNode').passed, '. - < - ? ? - -'],
  ['the end if no condition follows', (node) => [getNextFlagNode(node('D'), 'jNode').last], 'end'],
])('a walk through a flow finds %s', (_, find, expected) => {
  const graph = parseFlow('A [B C|] D')
  expect(toSigns(find((id) => graph.find(id)!))).toBe(expected)
})

test('a page that contains the flow editor can delete the only task of a gateway, and then the gateway', () => {
  const graph = parseFlow('A [B|] C')
  const task = graph.find('B')!
  const [before, after] = [task.predecessors[0]!, task.successors[0]!]
  const [condition, end] = [before.predecessors[0]!, after.successors[0]!]
  expect([isCondBranchAfterDel(condition, end), isCondBranchAfterDel(graph.find('A')!, end)]).toEqual([true, false])
  // First the joint before the task is linked to the end of the gateway, then the task and the
  // joint behind it are removed. The joint before it stays, so the branch can still take a new
  // task. Unlike `delNode`, which turns the same flow into 'A C', these steps keep the gateway
  // with two empty branches.
  delMNode(graph, before, task, end)
  removeEles(graph, [task, after], 'test')
  expect(outline(graph)).toBe('A [|] C')

  const gateway = graph.find('A')!.successors[0]!.successors[0]!
  // The edges into the gateway are led to C before anything is removed, so the flow is never cut.
  changeEdge(graph, gateway.ins, undefined, graph.find('C'))
  // `getNodesBetween` leaves out both ends, so the gateway has to be named separately, while C is
  // kept.
  removeEles(graph, [gateway, ...getNodesBetween(gateway, graph.find('C'))], 'test')
  expect(outline(graph)).toBe('A C')

  const last = graph.find('C')!.successors[0]!
  // The walk goes back from the joint to C and returns only C, but the joint gets the new group
  // too, as the next check shows.
  expect(toSigns(resetGroupIdOfPrevInSameBranch(last, 'own', graph.find('C')!))).toBe('C')
  expect(toSigns(graph.ofGroup('own'))).toBe('C .')
})
