import { pages } from '@/shell/pages'

/** `type`: "case" for a case of an enterprise; anything else is an information resource. */
export async function openNews(record: { id: string }, type = '') {
  const page = await pages.open('/pages/market/news/detail')
  page.emit('acceptDataFromOpenerPage', { ...record, type })
}
