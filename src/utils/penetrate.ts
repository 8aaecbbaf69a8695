/*
 * Opens a report page for an indicator or a column whose `canPenetrate` is set: both exported
 * functions start the request and hand its promise to one helper, which waits for the target
 * before it opens the page.
 */
import type { ComponentCustomProperties } from 'vue'
import type { PenetrateTarget, PlateItem } from '@/http/groups/portal'

type Caller = Pick<ComponentCustomProperties, '$d' | '$page' | '$pages'>

async function openReport(
  by: 'exponent' | 'perspective',
  target: Promise<PenetrateTarget | null>,
  { $page, $pages }: Caller,
): Promise<void> {
  // The HTTP layer has already reported a failure.
  const found = await target.catch(() => null)
  // The user may have left during the request; then no report opens.
  if (!found || !$page.isTop) return
  const page = await $pages.open('/pages/enterprise/report-v2/index/index', { reportId: found.reportId, byPenetrate: by })
  // The address carries only the id and the origin; the whole target follows as an event once
  // `open` has resolved.
  page.emit('acceptDataFromOpenerPage', found)
}

/** Opens the rows behind an indicator. */
export async function penetrateByExponentsV3(
  { canPenetrate, detailId, id }: Pick<PlateItem, 'id' | 'detailId'> & { canPenetrate?: boolean },
  caller: Caller,
): Promise<void> {
  // An empty `detailId` also falls back to `id`.
  if (canPenetrate) await openReport('exponent', caller.$d.api.report.penetrateByExponentsV3([detailId || id]), caller)
}

/** Opens the rows behind a column of a perspective. */
export async function penetrateByPerspectiveIdV3(column: { canPenetrate?: boolean }, id: string, caller: Caller): Promise<void> {
  if (column.canPenetrate) await openReport('perspective', caller.$d.api.report.penetrateByPerspectiveIdV3([id]), caller)
}
