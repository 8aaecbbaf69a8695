import { openWith } from '@/shell/opening'

export const openAddressForm = (type: 'new' | 'edit') => openWith('/pages/internal-mall/address-edit/index', { query: { type } })
