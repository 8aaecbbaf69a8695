import { definePageApi } from '@/shell/page-api'

export const news = definePageApi<{ id: string; type: string }>('/pages/market/news/detail', 'acceptDataFromOpenerPage')

/** `type`: "case" for a case of an enterprise; anything else is an information resource. */
export const openNews = (record: { id: string }, type = '') => news.open({ ...record, type })
