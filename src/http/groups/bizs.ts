import type { EndpointGroup } from '../endpoints'

export const bizs = {
  gets: [
    ['getCanUseBizApps', '/aggregation/app/menus'],
    ['getPDABizApps', '/bizs/accessible_pda_list'],
    ['getFrequentlyUsedBizApps', '/aggregation/menus/my_config_menus'],
    ['getFunctionId', '/bizs/run_{0}/pages/{1}/info'],
    ['getBizsRouter', '/bizs/run_{0}/pages/{1}/router'],
    ['getViewInfo', '/bizs/{0}/functions/{1}/info'],
    ['getBizRoles', '/bizs/{0}/roles/searchlist'],
    ['getMenu', '/purview/datas/tree'],
  ],
  posts: [['setFrequentlyUsedBizApps', '/portal_fast_menu/my_menu']],
} as const satisfies EndpointGroup
