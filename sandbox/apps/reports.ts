/*
 * Turns each report definition into a menu, deriving the ids of its menu, function and page from
 * the report's id. The last menu, 预算执行, is written out by hand and names no report.
 */
import type { SampleApp, SampleMenu } from '../apps'
import { picture } from '../pictures'
import { reports } from '../reports/samples'

export const app: SampleApp = {
  id: 'reports',
  name: '经营报表',
  icon: picture('logo', 'chart-pie-slice', '经营报表'),
  menus: [
    ...reports.map(({ id, name, icon, version, roles }): SampleMenu => ({
      id: `${id}-menu`,
      name,
      icon: picture('logo', icon, name),
      opens: 'report',
      functionId: `${id}-function`,
      pageId: `${id}-page`,
      report: { id, version },
      roles,
    })),
    { id: 'budget-menu', name: '预算执行', icon: picture('logo', 'piggy-bank', '预算执行') },
  ],
}
