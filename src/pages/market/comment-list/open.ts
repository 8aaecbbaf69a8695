import { pages } from '@/shell/pages'

/** Opens all evaluations of a product. */
export const openComments = (id: string) => pages.open('/pages/market/comment-list/index', { id })
