import { pages } from '@/shell/pages'

/** `type`: code of a resource type, or "case". `categoryId` limits the list to one category. */
export const openInformation = (type: string, categoryId?: string) => pages.open('/pages/market/information/index', { type, categoryId })
