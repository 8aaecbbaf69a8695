import { pageOf, pagedList, type PagedList } from '@/components/kolt-paging/paged-list'
import { quiet } from '@/http/endpoints'
import type { DemandRecord, DemandStatus } from '@/http/groups/market'

export interface DemandFilter {
  status?: DemandStatus | ''
  vagueSearch?: string
}

export interface Requirements {
  list: PagedList<DemandRecord>
  /** Loads the list with these values and the earlier ones. */
  refresh(values: DemandFilter): Promise<boolean>
  /** Updates the status; removes the requirement if it no longer matches the filter. */
  take(row: DemandRecord, status: DemandRecord['demandAllocatedStatus']): void
}

/** The buyer's requirements, page by page. */
export function requirements($d: HelperObject, auto = true): Requirements {
  const filterParam: DemandFilter = {}
  const list = pagedList<DemandRecord>(
    async ({ num, size }) => {
      return pageOf(await $d.api.market.getListApi({ ...filterParam, pageSize: size, pageNum: num }, [], quiet))
    },
    { auto },
  )
  return {
    list,
    refresh(values) {
      Object.assign(filterParam, values)
      return list.search()
    },
    take(row, status) {
      row.demandAllocatedStatus = status
      if (filterParam.status && filterParam.status !== status?.key) list.remove([row.id])
    },
  }
}
