import { includesText } from '@/utils/texts'
import type { PickerPerson, PickerRecord } from './directory'

export interface RecordRow {
  type: 'node' | 'person'
  /** One record can stand in two groups of a list. */
  id: string
  record: PickerRecord
  canChoose: boolean
  /** There is a level below. */
  hasNextLevel: boolean
  /** How many persons stand below; 0 is not shown. */
  memberCount: number
  /** Where a department is, if its level doesn't tell. */
  place?: string
}
export type PickerRow = { type: 'title'; id: string; text: string } | RecordRow

/** In rpx; the large display mode needs a third more. */
export const heights: Record<PickerRow['type'], number> = { title: 76, node: 108, person: 132 }

export const departmentAndPost = ({ depName, postName }: PickerPerson): string => [depName, postName].filter(Boolean).join('/')

export function matches(record: PickerRecord, text: string): boolean {
  if (record.kind !== 'staff') return includesText(record.name, text)
  return [record.name, record.depName, record.postName, record.orgName].some((it) => includesText(it, text))
}
