/*
 * Opens the address form, telling it by `type` whether to add or edit.
 */
import { openWith } from '@/shell/page-api'

export const openAddressForm = (type: 'new' | 'edit') => openWith('/pages/internal-mall/address-edit/index', { query: { type } })
