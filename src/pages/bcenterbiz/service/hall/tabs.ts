/** A folder of the service catalogue. */
export interface HallTab {
  name: string
  id: string
}

/** Without a catalogue, both tabs show its first folder. */
const defaultTabs: HallTab[] = ['企业服务', '社会服务'].map((name) => ({ name, id: '1' }))

export function tabsOf(catalogue: string | undefined): HallTab[] {
  const tabs = JSON.parse(catalogue || '[]') as HallTab[]
  return tabs.length ? tabs : defaultTabs
}
