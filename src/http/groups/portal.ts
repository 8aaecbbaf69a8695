import type { EndpointGroup } from '../endpoints'

export const portal = {
  gets: [
    ['getList', '/iframePortalet/getList'],
    ['getPortalConf', '/portalV3/person/conf'],
    ['getPortalData', '/portalV3/person/conf/{0}/portalet/data/info'],
    ['getPerspectiveDetail', '/report_perspective/{0}/executeone'],
    ['getAddPortalTemp', '/portalConfTemp/addPortalTemp'],
    ['getNormData', '/reportPortalet/getReportNormList'],
    ['getChartData', '/reportPortalet/getReportChartList'],
    ['getTableData', '/reportPortalet/getReportList'],
    ['getIframeData', '/iframePortalet/getList'],
    ['getBpmData', '/bpm/run_ext/bpmRun/instances/finished_form_info'],
    ['getPlateConf', '/portalV3/person/conf/{0}/portalet/info'],
  ],
  posts: [
    ['savePortalConf', '/portal/person/conf/save'],
    ['delPortalet', '/portalV3/person/del/portalet'],
    ['savePortalInfo', '/portalV3/conf/{0}/portalet/info'],
    ['addPortal', '/portalV3/conf/addPortal'],
    ['changeSort', '/portalV3/conf/portal/changeSort'],
    ['getPerspectiveDetailForReport3', '/report3/reportinfo3/{0}/perspective3/single/running/execute/'],
  ],
} as const satisfies EndpointGroup
