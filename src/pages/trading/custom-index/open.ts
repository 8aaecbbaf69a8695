import { pages } from '@/shell/pages'

export const showDemand = (id: string) => pages.open('/pages/trading/custom-index/details', { id })
