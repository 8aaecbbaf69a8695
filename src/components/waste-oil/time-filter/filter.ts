/** What narrows a list: a period or a time range, and what the list adds. */
export interface ListFilter {
  /** "yyyy-MM-dd HH:mm:ss" */
  gmtCreateStartStr: string
  gmtCreateEndStr: string
  createTimeSearch: string
  type?: string
  /** A province, a city and a district, "" where none is chosen. */
  region?: string[]
}
export const noFilter = (): ListFilter => ({ gmtCreateStartStr: '', gmtCreateEndStr: '', createTimeSearch: '' })

export const isNarrowed = (filter: ListFilter): boolean => Object.values(filter).flat().some(Boolean)

/** As the server reads it: what is empty stays out. */
export const toQuery = ({ region: _, ...texts }: ListFilter): Record<string, string> =>
  Object.fromEntries(Object.entries(texts).filter(([, text]) => text))
