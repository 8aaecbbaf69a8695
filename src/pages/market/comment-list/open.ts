/*
 * Opens the comment list page and passes it `id`.
 */
import { pages } from '@/shell/pages'

export const openComments = (id: string) => pages.open('/pages/market/comment-list/index', { id })
