/*
 * Opens the directory's start page, or the page of a single level, which receives its `Level`
 * through a typed page API.
 */
import type { Level } from '@/components/im/people'
import { pages } from '@/shell/pages'
import { definePageApi } from '@/shell/page-api'

export const openDirectory = () => pages.open('/pages/im/components/addressList/index')

export const directoryLevel = definePageApi<Level>('/pages/im/components/addressList/companyItemInfo', 'setData')

/** Opens an organisation or department of the directory. */
export const openLevel = (level: Level) => directoryLevel.open(level)
