/*
 * Declares one GET around a fixed point; `{0}` fills `key`.
 */
import type { EndpointGroup } from '../endpoints'

export const map = {
  gets: [['inputTips', '/v3/place/around?key={0}&location=125.134612%2C42.905297']],
  posts: [],
} as const satisfies EndpointGroup
