/*
 * Links flat organisation answers into trees and files persons under the nodes they belong to.
 * Trees and persons share one index by id, which also serves later lookups. Trees have to be added
 * before persons: a person is only filed under posts and departments that are already indexed, and
 * the check whether a person is on offer compares with the names of the top nodes gathered so far.
 */
import type { IdentityRecord, OrgTreeNode } from '@/http/groups/org'

export const nodeKinds = ['struct', 'department', 'post'] as const
export type NodeKind = (typeof nodeKinds)[number]
export type PickerKind = NodeKind | 'staff'

export interface PickerNode {
  id: string
  name: string
  kind: NodeKind
  unitId: string
  orgName: string
  num: number
  parentId?: string
  children: PickerNode[]
  /** Groups other nodes and can't be selected itself. */
  isFolder: boolean
  /** Created by the app, not by the server. */
  isGenerated?: boolean
  /** How its persons are requested; without it they come with those of the enterprise. */
  loadsPersonsBy?: 'unit' | 'node'
}

export interface PickerPerson {
  id: string
  personId: string
  name: string
  kind: 'staff'
  orgName: string
  depName: string
  postName: string
}

export type PickerRecord = PickerNode | PickerPerson

const externalName = '外部资源'
const externalCodes = ['externalresourcesdepartment', 'externalresourcespost']

/**
 * Takes the last id that has a record: with ids a, b, c and records for a and b, the name of b.
 */
const deepestName = (ids: string[] = [], records: Record<string, { name: string }> = {}): string =>
  records[ids.findLast((id) => records[id]) ?? '']?.name ?? ''

export const withDescendants = (nodes: PickerNode[]): PickerNode[] => nodes.flatMap((node) => [node, ...withDescendants(node.children)])

/** The loaded trees of an organisation, and the persons of each node. */
export class Directory {
  private records = new Map<string, PickerRecord>()
  /**
   * Keyed by node id, then by person id, so a person who is added to a node repeatedly is listed
   * once.
   */
  private members = new Map<string, Map<string, PickerPerson>>()
  private topNames = new Set<string>()

  constructor(private kind: PickerKind) {}

  find(id: string): PickerRecord | undefined {
    return this.records.get(id)
  }

  /** The parent and the organisation of a department: many departments have the same name. */
  locationOf({ parentId = '', orgName }: PickerNode): string {
    // The set drops the parent's name if it equals that of the organisation.
    return [...new Set([this.find(parentId)?.name, orgName])].filter(Boolean).join(' · ')
  }

  /** Links the flat response to a tree and returns its top nodes. */
  addTree(answer: OrgTreeNode[] | null | undefined): PickerNode[] {
    const found = answer ?? []
    const nodes = found.map((it) => this.toNode(it))
    // Must run before the folder is inserted, because `nodes` and `found` are matched by index.
    const wrapped = nodes.filter((node, i) => this.belongsInFolder(node, found[i]!))
    const first = wrapped[0]
    if (first) {
      const name = this.kind === 'struct' ? '本组织' : externalName
      // The copy keeps the `parentId` of the first wrapped node, so the folder takes that node's
      // place in the tree.
      const folder: PickerNode = {
        ...first,
        id: '-1',
        name,
        num: 0,
        children: [],
        isFolder: true,
        isGenerated: true,
        loadsPersonsBy: undefined,
      }
      nodes.splice(nodes.indexOf(first), 0, folder)
      for (const node of wrapped) node.parentId = folder.id
    }
    // Covers this answer only, so a parent from another tree is not linked.
    const byId = new Map(nodes.map((node) => [node.id, node]))
    for (const node of nodes) {
      // A node whose parent is absent from the answer is neither a child nor a top node, but can
      // still be found by id.
      if (node.parentId) byId.get(node.parentId)?.children.push(node)
      if (!node.isGenerated) this.records.set(node.id, node)
    }
    const tops = nodes.filter(({ parentId }) => !parentId)
    for (const { name } of tops) this.topNames.add(name)
    return tops
  }

  private toNode({ structType, structSubtype, uniqueCode, ...it }: OrgTreeNode): PickerNode {
    const isRoot = structType?.key === 'RootStruct'
    const isFolder = structType?.key === 'VirtualStruct'
    const kind = nodeKinds.find((known) => known === structSubtype?.key?.toLowerCase()) ?? 'struct'
    // External departments and posts, and solid units that are neither department nor post,
    // request their persons by node.
    const loadsSeparately = externalCodes.includes(uniqueCode) || (structType?.key === 'SolidStruct' && kind === 'struct')
    return {
      id: this.kind !== 'struct' || isFolder ? it.id : isRoot ? it.unitId : uniqueCode,
      name: it.name ?? '',
      kind,
      unitId: it.unitId,
      orgName: it.orgName ?? '',
      num: it.num,
      parentId: it.parentId || undefined,
      children: [],
      isFolder,
      loadsPersonsBy: isRoot ? 'unit' : loadsSeparately ? 'node' : undefined,
    }
  }

  /**
   * Also changes the node: an external department gets the kind `department`, without which
   * `addPersons` would not file persons under it.
   */
  private belongsInFolder(node: PickerNode, { structType, uniqueCode }: OrgTreeNode): boolean {
    if (this.kind === 'struct') return structType?.key === 'RootStruct'
    if (this.kind !== 'department' || uniqueCode !== externalCodes[0]) return false
    node.kind = 'department'
    return true
  }

  /** Adds persons to their posts, their departments and the departments above; `levelId`: the node whose persons were requested. */
  addPersons(answer: IdentityRecord[] | null | undefined, levelId?: string): PickerPerson[] {
    return (answer ?? []).map((it) => {
      const person: PickerPerson = {
        id: it.id,
        personId: it.personId,
        name: it.name ?? '',
        kind: 'staff',
        orgName: it.orgName ?? '',
        depName: deepestName(it.departmentIds, it.departments),
        postName: deepestName(it.postIds, it.posts),
      }
      this.records.set(person.id, person)
      if (levelId) this.addMember(levelId, person)
      for (const id of it.postIds ?? []) if (this.isA('post', id)) this.addMember(id, person)
      // Climbs from each department to its ancestors and stops at the first id that isn't an
      // indexed department, such as the generated folder. With B below A, the ids A and B reach A
      // twice, yet the person counts once there.
      for (let id of it.departmentIds ?? []) {
        while (this.isA('department', id)) {
          this.addMember(id, person)
          id = (this.records.get(id) as PickerNode).parentId ?? ''
        }
      }
      return person
    })
  }

  private isA(kind: NodeKind, id: string): boolean {
    return this.records.get(id)?.kind === kind
  }

  private addMember(id: string, person: PickerPerson): void {
    const list = this.members.get(id)
    if (list) list.set(person.id, person)
    else this.members.set(id, new Map([[person.id, person]]))
  }

  /**
   * Returns a new array, empty for a node without filed persons.
   */
  membersOf(id: string): PickerPerson[] {
    return [...(this.members.get(id)?.values() ?? [])]
  }

  /** Whether a person who was loaded by id belongs to the organisations on offer. */
  isOffered({ orgName, departments = {} }: IdentityRecord): boolean {
    // One external department is enough to judge a person by the external name instead of the
    // organisation's.
    return this.topNames.has(Object.values(departments).some(({ name }) => name === externalName) ? externalName : orgName)
  }
}
