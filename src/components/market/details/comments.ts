import type { ApiCallOptions } from '@/http/endpoints'

/** The two evaluations that stand on the page of a product, and how many there are. */
export const firstComments = ({ market }: HelperObject['api'], id: string, options: ApiCallOptions) =>
  market.getCommentsList({ pageSize: 2, pageNum: 1 }, [id], options)
