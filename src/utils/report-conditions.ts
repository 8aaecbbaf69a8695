import type { ReportColumn, ReportOperator, ReportWhereCondition } from '@/http/groups/report'

/** A condition in the server's format; `label` is displayed instead of the value. */
export const whereCondition = (
  { columnName, columnType }: ReportColumn,
  compareOperator: ReportOperator,
  value: string,
  { label = null, joint = 'AND' }: { label?: string | null; joint?: 'AND' | 'OR' } = {},
): ReportWhereCondition => ({
  compareType: columnType,
  preColumn: {
    columnValue: '',
    originalTable: { tableIdentifier: 'RCTA', tableAliasName: 'RCTA', tableUniqueName: 'RCTA' },
    columnUniqueName: columnName,
    columnIdentifier: `RCTA.${columnName}`,
    columnAliasName: columnName,
  },
  postColumn: { columnValue: value, columnAliasName: label, originalTable: null, columnUniqueName: '', columnIdentifier: '' },
  compareOperator,
  conditionConnOperator: joint,
})

/** Whether a condition is for people or parts of the organisation: its value is a list of records, as JSON. */
export const isOrganisation = (type: string): boolean => ['STAFF', 'ORG', 'DEP', 'POST'].includes(type)
/** The selected records; `undefined` for other values, as in an administrator's query. */
export function parseSelection<T extends { name: string }>(value: string | number): T[] | undefined {
  try {
    const picked: unknown = JSON.parse(String(value))
    return Array.isArray(picked) ? (picked as T[]) : undefined
  } catch {
    return undefined
  }
}
export const isChoice = (type: string): boolean => ['PULL_DOWN', 'CHECKBOX', 'CASCADE_SELECT'].includes(type)
