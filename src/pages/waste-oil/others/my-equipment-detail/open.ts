/*
 * Opens the page of one stored application by its id.
 */
import { pages } from '@/shell/pages'

export const openApplication = (id: string) => pages.open('/pages/waste-oil/others/my-equipment-detail/index', { id })
