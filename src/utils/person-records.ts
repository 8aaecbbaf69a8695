/*
 * Maps each kind of personal record to its titles and its four endpoints, and loads the entries of
 * one kind through that map.
 */
import type { ApiCallOptions } from '@/http/endpoints'
import type { UnitRecord } from '@/store'

/** Personal records that the platform stores besides the account. */
export type RecordKind = 'address' | 'work' | 'education'

/** As stored; dates may include a time. */
export type PersonalEntry = Record<string, string | null | undefined> & { id?: string }

export const recordKinds: Record<RecordKind, { name: string; title: string }> = {
  address: { name: '地址', title: '我的地址' },
  work: { name: '工作经历', title: '工作经历' },
  education: { name: '教育经历', title: '教育经历' },
}

/** The endpoints for a kind of record. */
export function recordCalls(kind: RecordKind, { api }: HelperObject) {
  // Lists are read through `mine`, while changes go through `org.person`.
  const { mine, org } = api
  const { person } = org
  return {
    address: { list: mine.getAddress, save: person.saveAddress, update: person.updateAddress, remove: person.deleteAddress },
    work: { list: mine.getWorkExperiences, save: person.saveWork, update: person.updateWork, remove: person.deleteWork },
    education: { list: mine.getEducation, save: person.saveEducation, update: person.updateEducation, remove: person.deleteEducation },
  }[kind]
}

export async function listRecords(
  kind: RecordKind,
  { $d, vCurrentUnit }: { $d: HelperObject; vCurrentUnit: Partial<UnitRecord> },
  options?: ApiCallOptions,
): Promise<PersonalEntry[]> {
  // Only this one page is requested, so the query asks for at most 1000 entries.
  const query = { pageNum: 1, pageSize: 1000, systemid: vCurrentUnit.uniqueCode }
  const response = await recordCalls(kind, $d).list<PersonalEntry[] | { aaData?: PersonalEntry[] } | null>(query, [], options)
  // The entries are the response itself or its `aaData`; null or a missing `aaData` gives an empty
  // list, whereas a failed request rejects and is left to the caller.
  return Array.isArray(response) ? response : (response?.aaData ?? [])
}
