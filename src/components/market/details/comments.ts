import type { ApiCallOptions } from '@/http/endpoints'

/** Loads the two evaluations for the page of a product, and their total number. */
export const firstComments = ({ market }: HelperObject['api'], id: string, options: ApiCallOptions) =>
  market.getCommentsList({ pageSize: 2, pageNum: 1 }, [id], options)
