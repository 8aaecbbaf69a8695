/*
 * Checks the rules for handling an affair: who gets it next, how it is requested, which actions
 * its menu offers, and what happens to drafts. The tests for the next handlers write nodes as
 * short texts, which `parseNode` expands and `buildChoice` turns into a choice; `tick` then
 * replays taps and returns the resulting destinations. The other tests call the functions
 * directly, with objects cut down to the fields that matter for the case.
 */
import { describe, expect, test } from 'vitest'
import type { TargetNode } from '../src/http/groups/affair'
import { createAffair, type Affair, type Host, type PageInfo } from '../src/pages/enterprise/affair/affair'
import { AffairState, StepType } from '../src/pages/enterprise/affair/codes'
import { findChangedFields, reconstructDraftBase } from '../src/pages/enterprise/affair/draft-changes'
import { findMoreActions } from '../src/pages/enterprise/affair/more-actions'
import {
  getBackGroup,
  createNodeChoice,
  destinationsOf,
  toggleNode,
  togglePerson,
  type NodeChoice,
} from '../src/pages/enterprise/affair/node-choice'
import { getAffairRequest, readParams } from '../src/pages/enterprise/affair/params'
import { hasSameVersion, collectStepFields } from '../src/pages/enterprise/affair/submit-step'
import { shortSize } from '../src/pages/enterprise/affair/texts'

/** "a1: x y*": node a of mode 1 with the persons x and y, y preselected; "!" marks a preselected node. */
function parseNode(text: string): TargetNode {
  const [head = '', names = ''] = text.split(':')
  // The id is only the first letter, so `y*` has the id y, while the name keeps its star.
  const person = (name: string) => ({ id: name[0]!, name, masterDep: '', masterPost: '', checked: name.endsWith('*') })
  return {
    nodeId: head === 'end' ? head : head[0]!,
    nodeName: `节点${head[0]}`,
    branchName: '',
    executionMode: Number(head[1]) as 1,
    checked: head.endsWith('!'),
    trackIdList: [`track-${head[0]}`],
    orgIdentityList: names.split(' ').filter(Boolean).map(person),
  }
}
const buildChoice = (isBack: boolean, ...texts: string[]) => createNodeChoice({ targetNodeVoList: texts.map(parseNode) }, isBack)
/** Ticks in order: "a" is the node a, "ax" is its person x. */
function tick(choice: NodeChoice, ...taps: string[]) {
  // Destructuring splits the text into letters: "ax" gives a and x, while "a" leaves `person`
  // undefined and so toggles the node itself.
  for (const [id, person] of taps) {
    // The first letter is enough to find a node, so "e" finds `end`. Of two nodes with the same
    // letter, only the first can be reached this way.
    const target = choice.nodes.find(({ nodeId }) => nodeId[0] === id)!
    if (person) togglePerson(choice, target, person)
    else toggleNode(choice, target)
  }
  // Without taps, this shows what was preselected.
  return destinationsOf(choice)
}

describe('next handlers', () => {
  // Each row has the offered nodes, the taps and the expected persons by node. For example, "a"
  // selects a2 with x, y and z, and "ay" then removes y, which leaves x and z.
  test.each([
    ['without a tick no node is selected', ['a1: x'], [], {}],
    ['if a preselected node has only one person, this person is preselected, too', ['a1!: x', 'b1: y'], [], { a: ['x'] }],
    ['in a node for one person, only the last ticked person is selected', ['a1!: x y'], ['ax', 'ay'], { a: ['y'] }],
    ['in a node for several persons, all are ticked at first, and each can be unticked', ['a2: x y z'], ['a', 'ay'], { a: ['x', 'z'] }],
    ['in a node that always goes to all persons, no person can be unticked', ['a3!: x y'], ['ax'], { a: ['x', 'y'] }],
    ['ticking a person also selects the node', ['a1: x', 'b1: y'], ['by', 'ax'], { b: ['y'], a: ['x'] }],
    ['unticking the last person also deselects the node', ['a1: x', 'b1!: y'], ['ax', 'ax'], { b: ['y'] }],
    ['the end node needs no person', ['end'], ['e'], { end: [] }],
  ])('%s', (_, texts, taps, destinations) => {
    expect(tick(buildChoice(false, ...texts), ...taps)).toMatchObject({ destinationJson: destinations, allow: true })
  })

  test('when an affair is sent back, ticking another node replaces the selected node', () => {
    expect(tick(buildChoice(true, 'a1!: x', 'b1: y', 'c3: v w'), 'by').destinationJson).toEqual({ b: ['y'] })
    // Node c has mode 3, so ticking it brings in both of its persons at once.
    expect(tick(buildChoice(true, 'a1!: x', 'b1: y', 'c3: v w'), 'by', 'c').destinationJson).toEqual({ c: ['v', 'w'] })
    // Returning to a through the node alone doesn't bring back its preselected person x, so the
    // step isn't allowed until someone is ticked.
    expect(tick(buildChoice(true, 'a1!: x', 'b1: y'), 'by', 'a')).toMatchObject({ destinationJson: { a: [] }, allow: false })
  })

  test('the message about missing persons lists the selected nodes without a person, except the end node', () => {
    const choice = buildChoice(false, 'a1: x', 'b1: y', 'end')
    choice.nodes[0]!.branchName = '分支'
    // The tracks follow the order of the taps and include the end node, although the message
    // leaves it out.
    expect(tick(choice, 'a', 'e', 'b')).toMatchObject({
      allow: false,
      text: '分支/节点a、节点b',
      trackBranchNodes: ['track-a', 'track-e', 'track-b'],
      isStuck: false,
    })
    // Node a has nobody to offer here, whereas x and y could still be ticked above.
    expect(tick(buildChoice(false, 'a1!', 'end!'))).toMatchObject({ allow: false, isStuck: true })
  })

  test('if two branches lead to the same node, only the ticked branch is selected', () => {
    // Both nodes have the id a and the same persons, so only `trackIdList` tells the branches
    // apart.
    const [minor, major] = ['a1: x y', 'a1: x y'].map((text, i) => ({ ...parseNode(text), trackIdList: [`branch${i}`] }))
    const choice = createNodeChoice({ targetNodeVoList: [minor!, major!] }, false)
    // `tick` would find the first branch, so the second one is passed directly.
    togglePerson(choice, major!, 'y')
    // The reload offers the branches in reverse order, so a tick that was kept by position would
    // end up on the wrong branch.
    const reloadedChoice = createNodeChoice({ targetNodeVoList: [major!, minor!] }, false, choice)
    for (const it of [choice, reloadedChoice])
      expect(destinationsOf(it)).toMatchObject({ destinationJson: { a: ['y'] }, trackBranchNodes: ['branch1'] })
  })

  test("if only the first of two branches to a node is preselected, the node's only person is selected", () => {
    // The two nodes share one key in `destinationJson`, so an unselected second branch must not
    // displace the person of the first.
    const targetNodeVoList = ['a1!: x', 'a1: x'].map((text, i) => ({ ...parseNode(text), trackIdList: [`branch${i}`] }))
    expect(destinationsOf(createNodeChoice({ targetNodeVoList }, false)).destinationJson).toEqual({ a: ['x'] })
  })

  test('a reload keeps the ticks of all nodes and persons that are still offered', () => {
    const previousChoice = buildChoice(false, 'a1!: x y', 'b2: v w', 'c1: z')
    tick(previousChoice, 'ay', 'b', 'cz')
    // Node c and person v are no longer offered, so their ticks disappear. Person u is new and
    // stays unticked, although ticking b had selected all its persons before.
    const reloadedChoice = createNodeChoice({ targetNodeVoList: ['b2: w u', 'a1!: x y', 'd1: t'].map(parseNode) }, false, previousChoice)
    expect(destinationsOf(reloadedChoice).destinationJson).toEqual({ a: ['y'], b: ['w'] })
  })

  test('the only person of a preselected node is deselected if a reload offers others, too', () => {
    const previousChoice = buildChoice(false, 'a1!: x')
    const reload = (text: string) => createNodeChoice({ targetNodeVoList: [parseNode(text)] }, false, previousChoice)
    // Nobody ticked x; it was selected as the only choice. With y on offer as well, the user has
    // to decide, so the list becomes empty and the step isn't allowed.
    expect(destinationsOf(reload('a1!: x y'))).toMatchObject({ destinationJson: { a: [] }, allow: false })
    expect(destinationsOf(reload('a1!: x')).destinationJson).toEqual({ a: ['x'] })
  })

  test('if a reload preselects a different node, the previously preselected node is deselected', () => {
    const previousChoice = buildChoice(false, 'a1!: x', 'b1: y')
    const reloadedChoice = createNodeChoice({ targetNodeVoList: ['a1: x', 'b1!: y'].map(parseNode) }, false, previousChoice)
    // The new preselection also brings its only person y, without a tap.
    expect(destinationsOf(reloadedChoice).destinationJson).toEqual({ b: ['y'] })
  })

  // A single previous node is preselected with its only person or, in mode 3, with all persons,
  // but not if one of two has to be chosen. Of two start nodes the first is taken, and of two
  // assignable nodes none.
  test.each([
    ['PreviousNode', ['a1: x'], { a: ['x'] }],
    ['PreviousNode', ['a1: x y'], {}],
    ['PreviousNode', ['a3: x y'], { a: ['x', 'y'] }],
    ['AssignNode', ['a1: x', 'b1: y'], {}],
    ['StartNode', ['a1: x', 'b1: y'], { a: ['x'] }],
    ['NextNode', ['a1: x'], {}],
  ] as const)('sending an affair back with the option %s and the nodes %j preselects %j', (key, texts, destinations) => {
    const group = getBackGroup({ [key]: { targetNodeVoList: texts.map(parseNode) } }, key)
    expect(destinationsOf(createNodeChoice(group, true)).destinationJson).toEqual(destinations)
  })
})

describe('getAffairRequest', () => {
  // The three function ids have different values, so the expected `functionId` shows which one was
  // chosen.
  const ids = {
    bpmDefId: 'def',
    instanceId: 'i',
    taskId: 't',
    messageId: 'm',
    functionId: 'start',
    bpmDoneFunctionId: 'done',
    bpmViewFunctionId: 'view',
  }
  const running = { acture: 'dataDoneFunctionShowBpmDef', subBpmDefId: 'def' }
  // The state may be a number or a text. In the last row, the ids m2 and t2 from the draft's `ext`
  // replace those of the page, and `instanceId` isn't sent.
  test.each([
    [
      'loads a to-do with the function for its step, in its enterprise',
      { state: 0, systemid: 's' },
      'done',
      { ...running, instanceId: 'i', taskId: 't', messageId: 'm', systemid: 's' },
    ],
    [
      'loads a handled affair with the function that shows it',
      { state: '2', systemid: 's' },
      'view',
      { ...running, instanceId: 'i', taskId: 't', messageId: 'm' },
    ],
    [
      'starts an affair with the record from the page parameters',
      { state: 1, formDataId: 'r' },
      'start',
      { acture: 'dataCreateFunctionShowBpmDef', formDataId: 'r' },
    ],
    ['starts an affair from a draft', { state: 4, ext: '{"opinion":"同意"}' }, 'start', { acture: 'dataCreateFunctionShowBpmDef' }],
    [
      'loads the draft of a to-do with its task, but without the opinion',
      { state: 4, ext: '{"messageId":"m2","taskId":"t2","opinion":"同意"}' },
      'start',
      { ...running, messageId: 'm2', taskId: 't2' },
    ],
  ])('%s', (_, params, functionId, query) => {
    expect(getAffairRequest(readParams({ ...ids, ...params }))).toEqual({ functionId, query })
  })
})

// The expected texts are in menu order, so a changed order fails, too. In the fourth row `imGroup`
// is false: 讨论 is missing, but 会议 remains.
test.each([
  [{ state: 0 }, 1, true, '数据锁定 查看流程 保存草稿 讨论 会议 转交'],
  [{ state: 0, bpmStopFunctionId: 'stop' }, 2, true, '数据锁定 查看流程 撤销 转交'],
  [{ state: 2, bpmStopFunctionId: 'stop' }, 1, true, '数据锁定 查看流程 讨论 会议 取回'],
  [{ state: 3 }, 1, false, '数据锁定 查看流程 会议 取回'],
  [{ state: 1, beFrom: 'form' }, 4, true, '数据锁定 查看流程'],
  [{ state: 4 }, 4, true, '数据锁定 查看流程 保存草稿'],
] as const)('the menu of an affair with %j at a node of type %i has only the allowed actions', (ids, nodeType, imGroup, texts) => {
  // Both keys are given as undefined first, so that a row only needs to name the ones it sets.
  const entries = findMoreActions({ bpmStopFunctionId: undefined, beFrom: undefined, ...ids }, nodeType, { imGroup, imMeet: true })
  expect(entries.map(({ text }) => text).join(' ')).toBe(texts)
})

// 51 bytes are about 0.05KB but are shown as 0.1KB, not as 0.0KB. Exactly 1024KB still counts as
// KB; one more byte switches to M.
test.each([
  [51, '0.1KB'],
  [2048, '2.0KB'],
  [1048576, '1024.0KB'],
  [1048577, '1.0M'],
])('%i bytes are shown as %s', (bytes, text) => expect(shortSize(bytes)).toBe(text))

test.each([
  ['from the page parameters', { bpmDefId: 'opened' }, 'opened'],
  ['from the loaded affair if the page parameters contain none', {}, 'item'],
])('submitting a step sends the process id %s', (_, ids, expected) => {
  // The loaded affair has the id `item` in both rows, so the first row proves that the page
  // parameter wins.
  const affair = { params: readParams({ state: AffairState.todo, ...ids }), pageInfo: { value: { bpmDefId: 'item' } } }
  expect(collectStepFields(affair as unknown as Affair, { title: '', type: StepType.forward })).toMatchObject({ subBpmDefId: expected })
})

test.each([
  ['as text', '2026-01-05 09:00:00'],
  ['as a number', new Date(2026, 0, 5, 9).getTime()],
])('files of a draft show size, author and time, even if the server sends the time %s', async (_, createTime) => {
  const item = { formInfoVo: { function: { handlerName: '', config: {} } }, formData: {} }
  // `size` is null on purpose: the expected 29696 can only come from `fileSize`.
  const files = [{ id: 'f1', fileName: '证明.pdf', fileSize: 29696, size: null, createTime }]
  const affairs = { getProcessData: async () => item, getBpmDraftss: async () => ({ ext: { bpmFiles: files } }) }
  // The file itself names no author, so name and logo have to come from the current user.
  const vUserInfo = { accountName: '李敏', attributes: { mainIdentity: { orgPerson: { logoResource: 'logo' } } } }
  const host = { $d: { api: { affair: affairs } }, $page: { access: {} }, vUserInfo } as unknown as Host
  const affair = createAffair(host, readParams({ state: AffairState.draft, id: 'd1', bizId: 'b' }))
  await affair.pageInfo.load()
  expect(affair.newFiles).toMatchObject([{ size: 29696, name: '李敏', logo: 'logo', createTime: '2026-01-05 09:00:00' }])
})

test.each([
  ['is unchanged if only computed values differ', { version: 4 }, { version: 4 }, true],
  ['is changed if its version differs', { version: 5 }, { version: 4 }, false],
  ['counts as changed if it has no version', { version: null }, { version: null }, false],
])('an affair %s', (_, now, before, isUnchanged) => {
  // Each call creates a different random `rv`, so two items can only count as the same if the
  // fields are ignored and the version decides.
  const item = (version: object) => ({ form: { runningData: { ...version, formElements: [{ un: 'days', rv: Math.random() }] } } })
  expect(hasSameVersion(item(now) as unknown as PageInfo, item(before) as unknown as PageInfo)).toBe(isUnchanged)
})

test('reconstructDraftBase takes the fields that the user has changed from the current record, and all other fields from the draft', () => {
  const values = (all: Record<string, string>) => Object.entries(all).map(([un, rv]) => ({ un, sv: rv, rv }))
  type Rows = Record<string, Record<string, string>>
  const record = (own: Record<string, string>, rows: Rows, deleted: string[] = []) => {
    // A row whose key starts with "new" gets no id, like a row that has not been saved yet.
    const selectDatas = Object.entries(rows).map(([id, cells]) => ({ ...(!id.startsWith('new') && { id }), formElements: values(cells) }))
    const deleteDatas = deleted.map((id) => ({ formElements: values({ id }) }))
    const rv = { insertDatas: [], updateDatas: [], deleteDatas, selectDatas }
    return { version: 1, hasQfPaymentPlugin: false, formElements: [...values(own), { un: 'rows', sv: null, rv }] }
  }
  const originalRecord = record({ reason: 'a', phone: '1' }, { r1: { count: '1', note: '' }, r2: { count: '2' }, r3: { count: '3' } })
  const draft = record({ reason: 'b', phone: '1' }, { r1: { count: '10', note: '' }, r2: { count: '2' }, new: { count: '4' } }, ['r3'])
  // Compared with the original, the draft has a new reason and 10 instead of 1 in r1. The added
  // row and the deleted r3 aren't listed as changed fields.
  const changed = findChangedFields(draft, originalRecord)
  expect(changed).toEqual(['reason', 'rows.r1.count'])

  const now = record({ reason: 'c', phone: '2' }, { r1: { count: '5', note: 'x' }, r3: { count: '3' }, r4: { count: '6' } })
  // The result is a base to compare the draft with: where the user made a change, it has the
  // current value, elsewhere the draft's own.
  const before = reconstructDraftBase(draft, now, (name) => changed.includes(name))
  // In r1, count is 5 from the current record and note is empty as in the draft. r2 stays although
  // the current record has lost it, and r3 is back because the draft deletes it. The draft's new
  // row and the unknown r4 are left out.
  const rows = { r1: { count: '5', note: '' }, r2: { count: '2' }, r3: { count: '3' } }
  // With no fields of its own, the record has `rows` as its first element.
  const { rv } = record({}, rows).formElements[0]!
  expect(before.formElements).toEqual([
    ...values({ reason: 'c', phone: '1' }),
    { un: 'rows', sv: null, rv: { selectDatas: (rv as any).selectDatas } },
  ])
})
