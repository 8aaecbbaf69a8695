export interface Region {
  text: string
  value: string
  children?: Region[]
}

/** Provinces with their cities and districts, loaded on demand. */
export async function loadRegions(): Promise<Region[]> {
  const { useCascaderAreaData } = await import('@vant/area-data')
  return useCascaderAreaData() as Region[]
}

/** Indexes of a province, a city and a district by name; 0 for an unknown name. */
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
