import { definePageApi } from '@/shell/page-api'

export const news = definePageApi<{ id: string; type: string }>('/pages/market/news/detail', 'acceptDataFromOpenerPage')

/** `type`: "case" for an enterprise's case, anything else for an article. */
export const openNews = (record: { id: string }, type = '') => news.open({ ...record, type })
