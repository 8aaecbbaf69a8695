export interface Region {
  text: string
  value: string
  children?: Region[]
}

/** The provinces with their cities and districts; loaded by those who ask for them. */
export async function loadRegions(): Promise<Region[]> {
  const { useCascaderAreaData } = await import('@vant/area-data')
  return useCascaderAreaData() as Region[]
}

/** The positions of a province, a city and a district by their names; the first one for a name that is not there. */
export function findRegion(regions: readonly Region[], names: readonly string[]): number[] {
  let level: readonly Region[] = regions
  return names.map((name) => {
    const index = Math.max(
      0,
      level.findIndex(({ text }) => text === name),
    )
    level = level[index]?.children ?? []
    return index
  })
}
