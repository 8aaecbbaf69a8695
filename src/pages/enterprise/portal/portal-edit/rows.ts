import type { PlateConfig } from '@/http/groups/portal'

/** A plate with its items as rows, so that those which others have changed keep their changes. */
export const toRows = ({ extProps, ...plate }: PlateConfig) => ({
  ...plate,
  items: Object.entries(extProps ?? {}).map(([id, item]) => ({ id, item })),
})
export type PlateRows = ReturnType<typeof toRows>

export const toPlate = ({ items, ...plate }: PlateRows): PlateConfig => ({
  ...plate,
  extProps: Object.fromEntries(items.map(({ id, item }) => [id, item])),
})

/** What an item shows; its name comes with it. */
export const contentFields = ['name', 'detailName', 'detailId', 'reportName', 'reportId', 'reportVersion', 'hasDrill', 'iframeId']
