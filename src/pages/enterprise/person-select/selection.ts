/*
 * Converts between the stored form of a selection and the picker's records, and applies taps to
 * it. An earlier choice becomes a record, toggling yields new lists in a fixed order of kinds, and
 * the final list is turned into the result for the caller.
 */
import { nodeKinds, type NodeKind, type PickerKind, type PickerRecord } from './directory'

export interface PickerParams {
  selectType?: PickerKind
  multiple?: boolean
  /** Organisations, departments and posts can be selected as well as persons. */
  mix?: boolean
  resourceType?: readonly string[]
  chosen?: readonly EarlierChoice[]
  /** A flow whose participants are offered. */
  flow?: { id?: string; instanceId?: string }
  orgIdentityId?: string
  systemId?: string
  fromPage?: string
}

export interface PickedEntry {
  name: string
  sourceId: string
  type: string
  id?: string
  unitId?: string
  personId?: string
}

export type EarlierChoice = Pick<PickedEntry, 'sourceId' | 'name'> & Partial<PickedEntry>

/** Keeps an earlier selection under its stored name, even if it is no longer offered. */
export function toPickerRecord(
  { sourceId: id, name, type, personId = '', unitId = '' }: EarlierChoice,
  selectType: PickerKind,
): PickerRecord {
  // A stored type that is neither `person` nor a node kind falls back to what the picker selects:
  // `organization` in a staff picker gives `staff`.
  const kind = type === 'person' ? 'staff' : (nodeKinds.find((known) => known === type) ?? selectType)
  if (kind === 'staff') return { id, personId, name, kind, orgName: '', depName: '', postName: '' }
  return { id, name, kind: kind as NodeKind, unitId, orgName: '', num: 0, children: [], isFolder: false }
}

/** The selection; the three lists have the same order. */
export interface PickerResult {
  ids: string[]
  names: string[]
  objs: PickedEntry[]
}

export const kindTexts: Record<PickerKind, { title: string; empty: string }> = {
  staff: { title: '选择员工', empty: '无员工数据' },
  department: { title: '选择部门', empty: '无部门数据' },
  post: { title: '选择岗位', empty: '无岗位数据' },
  struct: { title: '选择组织', empty: '无组织数据' },
}

const partitions = ['本组织', '客户', '供应商', '分公司', '子公司', '参股公司', '合作伙伴']

/** The parts of the organisation to load, in the server's format. */
export function partitionsOf(resourceType: readonly string[] | undefined, kind: PickerKind): string {
  // A missing or empty list means the own organisation; 客户 and 供应商 become "客户,供应商".
  const wanted = resourceType?.join() || '本组织'
  // One match anywhere in the joined text replaces the whole request by the full list.
  if (!/全部|all/.test(wanted)) return wanted
  return (kind === 'struct' ? partitions : [...partitions, '外部资源']).join()
}

/**
 * Nodes come before persons; within a kind the given order stays.
 */
const kindOrder: PickerKind[] = [...nodeKinds, 'staff']
export const sortByKind = (records: PickerRecord[]): PickerRecord[] => kindOrder.flatMap((kind) => records.filter((it) => it.kind === kind))

/**
 * Leaves `chosen` unchanged and compares by id only. Tapping a selected record removes it, even in
 * single mode, where the list then becomes empty; tapping another one there replaces the
 * selection.
 */
export function toggleRecord(chosen: PickerRecord[], record: PickerRecord, multiple: boolean): PickerRecord[] {
  if (chosen.some(({ id }) => id === record.id)) return chosen.filter(({ id }) => id !== record.id)
  return multiple ? sortByKind([...chosen, record]) : [record]
}

/**
 * Persons are written with the type `person`, which `toPickerRecord` reads back as `staff`; nodes
 * keep their kind as type.
 */
export function toResult(chosen: PickerRecord[]): PickerResult {
  return {
    ids: chosen.map(({ id }) => id),
    names: chosen.map(({ name }) => name),
    objs: chosen.map((it) =>
      it.kind === 'staff'
        ? { name: it.name, sourceId: it.id, type: 'person', personId: it.personId }
        : { id: it.id, name: it.name, sourceId: it.id, type: it.kind, unitId: it.unitId },
    ),
  }
}
