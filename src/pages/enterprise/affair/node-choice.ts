import type { BackGroups, NodeGroup, TargetNode } from '@/http/groups/affair'

/** Which nodes an affair goes to next, and who handles it there. */
export interface NodeChoice {
  nodes: TargetNode[]
  /** The affair goes back, to a single node. */
  isBack: boolean
  /** The `nodePathKey` of each selected node, in the order of selection. */
  chosen: string[]
  /** Node id → selected identities. */
  persons: Record<string, string[]>
}

/** Some servers send it as a string. */
const executionModeOf = ({ executionMode }: TargetNode) => Number(executionMode)
/** Everyone handles it, or the first one who does: there is nothing to select. */
export const isAssignedToEveryone = (node: TargetNode): boolean => executionModeOf(node) === 3 || executionModeOf(node) === 4
/** Several branches may lead to the same node. */
export const nodePathKey = ({ nodeId, trackIdList }: TargetNode) => JSON.stringify([nodeId, trackIdList])
const preselectedKeys = (nodes: TargetNode[]) => nodes.filter(({ checked }) => checked).map(nodePathKey)
const isEnd = ({ nodeId }: TargetNode) => nodeId === 'end'
const idsOf = ({ orgIdentityList }: TargetNode) => (orgIdentityList ?? []).map(({ id }) => id)
/** An administrator has to assign people first. */
export const hasNoCandidates = (node: TargetNode): boolean => !isEnd(node) && !node.orgIdentityList?.length
const personsOf = ({ persons }: NodeChoice, { nodeId }: TargetNode) => persons[nodeId] ?? []

/** The preselected nodes and persons, and those selected earlier that are still offered. */
export function createNodeChoice({ targetNodeVoList }: NodeGroup, isBack: boolean, earlier?: NodeChoice): NodeChoice {
  const nodes = targetNodeVoList ?? []
  const choice: NodeChoice = { nodes, isBack, chosen: preselectedKeys(nodes), persons: {} }
  const replaced = preselectedKeys(earlier?.nodes ?? []).filter((key) => !choice.chosen.includes(key))
  // Nodes whose only person was selected automatically.
  const nodesWithOnlyPerson = (earlier?.nodes ?? []).filter((node) => node.checked && idsOf(node).length === 1).map(({ nodeId }) => nodeId)
  for (const node of nodes) {
    const all = idsOf(node)
    const keepsPersons = earlier && !replaced.includes(nodePathKey(node)) && !nodesWithOnlyPerson.includes(node.nodeId)
    const stillOffered = keepsPersons ? personsOf(earlier, node).filter((id) => all.includes(id)) : []
    const preselected = node.checked && all.length === 1 ? all : []
    const persons = isAssignedToEveryone(node) ? all : stillOffered.length ? stillOffered : preselected
    // Another branch may lead to the same node, with a preselected person.
    if (persons.length || !choice.persons[node.nodeId]) choice.persons[node.nodeId] = persons
  }
  const offered = (earlier?.chosen ?? []).filter((key) => !replaced.includes(key) && nodes.some((node) => nodePathKey(node) === key))
  if (isBack && offered.length) choice.chosen = offered
  else choice.chosen = [...new Set([...choice.chosen, ...offered])]
  return choice
}

export const isChosen = ({ chosen }: NodeChoice, node: TargetNode): boolean => chosen.includes(nodePathKey(node))
/** A preselected node stays selected until another one replaces it. */
export const isFixed = (choice: NodeChoice, node: TargetNode): boolean => node.checked && isChosen(choice, node)

function clearPersons({ nodes, persons }: NodeChoice): void {
  for (const node of nodes) if (!isAssignedToEveryone(node)) persons[node.nodeId] = []
}

export function toggleNode(choice: NodeChoice, node: TargetNode): void {
  const { nodeId } = node
  if (isFixed(choice, node)) return
  if (isChosen(choice, node)) {
    choice.chosen = choice.chosen.filter((way) => way !== nodePathKey(node))
    const preselected = (node.orgIdentityList ?? []).filter(({ checked }) => checked).map(({ id }) => id)
    if (!isAssignedToEveryone(node)) choice.persons[nodeId] = personsOf(choice, node).filter((id) => preselected.includes(id))
  } else if (choice.isBack) {
    clearPersons(choice)
    choice.chosen = [nodePathKey(node)]
  } else {
    choice.chosen.push(nodePathKey(node))
    if (executionModeOf(node) === 2) choice.persons[nodeId] = idsOf(node)
  }
}

export function togglePerson(choice: NodeChoice, node: TargetNode, person: string): void {
  if (isAssignedToEveryone(node)) return
  const { nodeId } = node
  const ticked = personsOf(choice, node)
  if (ticked.includes(person)) {
    choice.persons[nodeId] = ticked.filter((id) => id !== person)
    if (ticked.length === 1 && !node.checked) choice.chosen = choice.chosen.filter((way) => way !== nodePathKey(node))
    return
  }
  if (choice.isBack) clearPersons(choice)
  choice.persons[nodeId] = choice.isBack || executionModeOf(node) === 1 ? [person] : [...ticked, person]
  if (choice.isBack) choice.chosen = [nodePathKey(node)]
  else if (!isChosen(choice, node)) choice.chosen.push(nodePathKey(node))
}

export interface Destinations {
  /** Node id → identities. */
  destinationJson: Record<string, string[]>
  trackBranchNodes: string[]
  /** Each selected node has people to handle it. */
  allow: boolean
  /** The nodes without people. */
  text: string
  /** For one of them no people are offered. */
  isStuck: boolean
}

export function destinationsOf(choice: NodeChoice): Destinations {
  const chosen = choice.chosen.map((way) => choice.nodes.find((node) => nodePathKey(node) === way)!)
  const nodesWithoutPerson = chosen.filter((node) => !isEnd(node) && !personsOf(choice, node).length)
  return {
    destinationJson: Object.fromEntries(chosen.map((node) => [node.nodeId, isEnd(node) ? [] : personsOf(choice, node)])),
    trackBranchNodes: [...new Set(chosen.flatMap(({ trackIdList }) => trackIdList ?? []))],
    allow: !nodesWithoutPerson.length,
    isStuck: nodesWithoutPerson.some(hasNoCandidates),
    text: nodesWithoutPerson
      .map(({ branchName, nodeName }) => (branchName ? `${branchName}/${nodeName}` : nodeName))
      .filter(Boolean)
      .join('、'),
  }
}

export const groupLabels: Record<string, string> = {
  PreviousNode: '上一节点',
  StartNode: '发起节点',
  AssignNode: '指定节点',
  NextNode: '下一节点',
}

/** A group of nodes to go back to. The first node and person are preselected if there is nothing to choose. */
export function getBackGroup(groups: BackGroups, key: keyof BackGroups): NodeGroup {
  const nodes = groups[key]?.targetNodeVoList ?? []
  const [first] = nodes
  const all = first?.orgIdentityList ?? []
  const isOnlyOption = nodes.length === 1 && all.length > 0 && (all.length === 1 || executionModeOf(first!) === 3)
  if (!first || !(key === 'StartNode' || (key !== 'NextNode' && isOnlyOption))) return { targetNodeVoList: nodes }
  const chosen = { ...first, checked: true, orgIdentityList: all.map((person, i) => (i ? person : { ...person, checked: true })) }
  return { targetNodeVoList: [chosen, ...nodes.slice(1)] }
}
