/** Filter of a list: a period or time range, and fields that the list adds. */
export interface ListFilter {
  /** "yyyy-MM-dd HH:mm:ss" */
  gmtCreateStartStr: string
  gmtCreateEndStr: string
  createTimeSearch: string
  type?: string
  /** Ids of province, city and district, "" for none. */
  region?: string[]
}
export const noFilter = (): ListFilter => ({ gmtCreateStartStr: '', gmtCreateEndStr: '', createTimeSearch: '' })

export const isNarrowed = (filter: ListFilter): boolean => Object.values(filter).flat().some(Boolean)

/** In the server's format, without empty values. */
export const toQuery = ({ region: _, ...texts }: ListFilter): Record<string, string> =>
  Object.fromEntries(Object.entries(texts).filter(([, text]) => text))
