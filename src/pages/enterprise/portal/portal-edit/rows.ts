import type { PlateConfig } from '@/http/groups/portal'

/** A plate with its items as rows, so that items changed by other users keep their changes. */
export const toRows = ({ extProps, ...plate }: PlateConfig) => ({
  ...plate,
  items: Object.entries(extProps ?? {}).map(([id, item]) => ({ id, item })),
})
export type PlateRows = ReturnType<typeof toRows>

export const toPlate = ({ items, ...plate }: PlateRows): PlateConfig => ({
  ...plate,
  extProps: Object.fromEntries(items.map(({ id, item }) => [id, item])),
})

/** What an item shows, with its name. A change of one field applies all. */
export const contentFields = ['name', 'detailName', 'detailId', 'reportName', 'reportId', 'reportVersion', 'hasDrill', 'iframeId']
