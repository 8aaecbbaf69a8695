/*
 * Loads an article or a case and gives both the same shape, so that the page needs no distinction.
 */
import { orErrorPage } from '@/http/endpoints'
import type { MarketCaseDetail, MarketResourceDetail, Recommended } from '@/http/groups/market'

/** An article or a case, in the form that the page shows. */
export interface Article extends Recommended {
  title: string
  /** HTML. */
  content: string
  publishDate: string
  publishEnterpriseName: string
  /** File ids, joined by ",". */
  annex?: string
}

/**
 * Renames the fields of a case and passes the others on; without an enterprise the publisher is
 * empty.
 */
export const fromCase = ({ name, describe, gmtCreate, enterpriseVo, ...rest }: MarketCaseDetail): Article => ({
  ...rest,
  title: name,
  content: describe,
  publishDate: gmtCreate,
  publishEnterpriseName: enterpriseVo?.enterpriseName ?? '',
})

export async function loadArticle({ $d }: { $d: HelperObject }, id: string, type?: string): Promise<Article> {
  const { getCaseDetail, getResourceDetail } = $d.api.market
  // Only 'case' is converted. Any other type, or none, loads a resource, whose fields must already
  // fit `Article`.
  return type === 'case'
    ? fromCase(await getCaseDetail([id], orErrorPage))
    : ((await getResourceDetail([id], orErrorPage)) satisfies MarketResourceDetail)
}
