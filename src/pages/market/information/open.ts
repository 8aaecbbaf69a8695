import { pages } from '@/shell/pages'

/** `type`: the code of a resource type, or "case". With a category only what belongs to it is listed. */
export const openInformation = (type: string, categoryId?: string) => pages.open('/pages/market/information/index', { type, categoryId })
