import type { Level } from '@/components/im/people'
import { pages } from '@/shell/pages'
import { definePageApi } from '@/shell/page-api'

export const openDirectory = () => pages.open('/pages/im/components/addressList/index')

export const directoryLevel = definePageApi<Level>('/pages/im/components/addressList/companyItemInfo', 'setData')

/** A level of the directory, with its departments and people. */
export const openLevel = (level: Level) => directoryLevel.open(level)
