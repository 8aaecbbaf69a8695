/*
 * Defines the pages about one factory: its details, all its ratings, and a single rating. Both
 * rating pages take the `factoryMsg` along with the ratings.
 */
import type { FactoryMsg, KnownFactory } from '@/components/trading/factory'
import type { OutsourceScore, ServiceEnterpriseDetail } from '@/http/groups/trading'
import { definePageApi } from '@/shell/page-api'

export const factoryDetails = definePageApi<KnownFactory>('/pages/trading/factory-details/index', 'acceptDataFromOpenerPage')
export const showFactory = (factory: KnownFactory) => factoryDetails.open(factory)

/**
 * Both fields are optional, so the ratings page can be opened with either of them missing.
 */
type Ratings = Partial<Pick<ServiceEnterpriseDetail, 'categoryScoreVos' | 'outsourceScoreVos'>>

/** All ratings of a factory. */
export const allRatings = definePageApi<Ratings & { factoryMsg: FactoryMsg }>('/pages/trading/factory-details/comments', 'getAllMeg')
export const ratingDetail = definePageApi<{ item: OutsourceScore; factoryMsg: FactoryMsg }>(
  '/pages/trading/factory-details/comment-details',
  'getDetail',
)
