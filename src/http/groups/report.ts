import type { FunctionRecord } from '@/components/kolt-form/types'
import type { EndpointGroup } from '../endpoints'
import type { PenetrateTarget } from './portal'

export interface ReportAnswers {
  getReportPenetrateFormInfo: FunctionRecord
  penetrateByExponentsV3: PenetrateTarget | null
  penetrateByPerspectiveIdV3: PenetrateTarget | null
}

export const report = {
  gets: [
    ['reportData', '/report_run/{0}/show_reportinfos/'],
    ['reportExponents', '/report_run/{0}/show_exponents/'],
    ['reportPerspectives', '/report_run/{0}/show_perspectives/'],
    ['reportCheckPermission', '/report_run/{0}/hasPermission/'],
    ['reportInfo', '/report3/reportinfo3/{0}/'],
    ['reportSearchConfig', '/report3/{0}/condition/elements/'],
    ['reportMergeGatherElements', '/report3/reportinfo3/{0}/merge/gather/elements/'],
    ['conditionListV3', '/report3/{0}/reportcondition/conditions/'],
    ['penetrateByExponentsV3', '/report3/penetrate/{0}/exponent/config/'],
    ['penetrateByPerspectiveIdV3', '/report3/penetrate/{0}/perspective/config/'],
    ['getReportPenetrateFormInfo', '/bizs/{0}/functions/{1}/info'],
  ],
  posts: [
    ['reportCheckPermissionV2', '/report3/authorize/{0}/tab/'],
    ['reportDataV2', '/report3/reportinfo3/{0}/running/execute/'],
    ['perspectivesV3', '/report3/reportinfo3/{0}/perspective3/running/execute/'],
    ['exponentV3', '/report3/reportinfo3/{0}/exponent3/running/execute/'],
    ['conditionSaveV3', '/report3/{0}/reportcondition/save/'],
    ['conditionDeleteV3', '/report3/reportcondition/delete/{0}/'],
    ['conditionBatchDeleteV3', '/report3/reportcondition/list/delete/'],
    ['penetrateByReportV3', '/report3/penetrate/{0}/running/'],
  ],
} as const satisfies EndpointGroup
