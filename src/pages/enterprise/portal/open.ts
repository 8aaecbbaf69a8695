import { platesOf } from '@/components/portal/plates'
import type { PlateConfig, PortalConfig } from '@/http/groups/portal'
import { openWith } from '@/shell/page-api'

const folder = '/pages/enterprise/portal'

/** Lets the user add a plate to the portal. */
export const addPlate = (portal: PortalConfig) => openWith(`${folder}/portal-add/index`, { query: { ...portal } })

/** Lets the user sort the plates of the portal; the one with `plateConfId` is highlighted. */
export function sortPlates({ portalLayOut, portaletMap }: PortalConfig, systemid: string, plateConfId: string) {
  const layout = [...(portalLayOut ?? [])].sort((a, b) => a.sort - b.sort)
  const portaletMapList = platesOf(portaletMap).map(({ id, name }) => ({ id, name }))
  return openWith(`${folder}/portal-sort/index`, { query: { layout, portaletMapList, systemid, plateConfId } })
}

export const editPlate = (plateConf: PlateConfig, { portalConfId }: PortalConfig, systemid: string) =>
  openWith(`${folder}/portal-edit/index`, { query: { portalConfId, systemid, plateConf } })
