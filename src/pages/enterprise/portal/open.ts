import { platesOf } from '@/components/portal/plates'
import type { PlateConfig, PortalConfig } from '@/http/groups/portal'
import { openWith } from '@/shell/page-api'

const folder = '/pages/enterprise/portal'

/** The user chooses a new plate for the portal. */
export const addPlate = (portal: PortalConfig) => openWith(`${folder}/portal-add/index`, { query: { ...portal } })

/** The user orders the plates of the portal; `plateConfId` is the one that is marked. */
export function sortPlates({ portalLayOut, portaletMap }: PortalConfig, systemid: string, plateConfId: string) {
  const layout = [...(portalLayOut ?? [])].sort((a, b) => a.sort - b.sort)
  const portaletMapList = platesOf(portaletMap).map(({ id, name }) => ({ id, name }))
  return openWith(`${folder}/portal-sort/index`, { query: { layout, portaletMapList, systemid, plateConfId } })
}

export const editPlate = (plateConf: PlateConfig, { portalConfId }: PortalConfig, systemid: string) =>
  openWith(`${folder}/portal-edit/index`, { query: { portalConfId, systemid, plateConf } })
