import type { Level } from '@/components/im/people'
import { pages } from '@/shell/pages'

export const openDirectory = () => pages.open('/pages/im/components/addressList/index')

/** A level of the directory, with its departments and people. */
export async function openLevel(level: Level): Promise<void> {
  const line = await pages.open('/pages/im/components/addressList/companyItemInfo')
  line.emit('setData', level)
}
