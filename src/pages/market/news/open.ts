import { doorTo } from '@/shell/opening'

export const news = doorTo<{ id: string; type: string }>('/pages/market/news/detail', 'acceptDataFromOpenerPage')

/** `type`: "case" for a case of an enterprise; anything else is an information resource. */
export const openNews = (record: { id: string }, type = '') => news.open({ ...record, type })
