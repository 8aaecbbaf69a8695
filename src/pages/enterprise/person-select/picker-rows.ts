import { includesText } from '@/utils/texts'
import type { PickerPerson, PickerRecord } from './directory'

export interface RecordRow {
  type: 'node' | 'person'
  /** Includes the group, because a record can be in two groups of a list. */
  id: string
  record: PickerRecord
  canChoose: boolean
  hasNextLevel: boolean
  /** Persons in the node; 0 is not shown. */
  memberCount: number
  /** The parent and organisation of a department, if the level doesn't show them. */
  place?: string
}
export type PickerRow = { type: 'title'; id: string; text: string } | RecordRow

/** In rpx; in the large-text mode 1.3 times as much. */
export const heights: Record<PickerRow['type'], number> = { title: 76, node: 108, person: 132 }

export const departmentAndPost = ({ depName, postName }: PickerPerson): string => [depName, postName].filter(Boolean).join('/')

export function matches(record: PickerRecord, text: string): boolean {
  if (record.kind !== 'staff') return includesText(record.name, text)
  return [record.name, record.depName, record.postName, record.orgName].some((it) => includesText(it, text))
}
