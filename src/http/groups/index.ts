import type { AffairAnswers } from './affair'
import type { BizsAnswers } from './bizs'
import type { ScheduleAnswers } from './schedule'

export { affair } from './affair'
export { bizs } from './bizs'
export { form } from './form'
export { im } from './im'
export { mail } from './mail'
export { map } from './map'
export { market } from './market'
export { mine } from './mine'
export { order } from './order'
export { org } from './org'
export { others } from './others'
export { portal } from './portal'
export { qfPay } from './qfPay'
export { report } from './report'
export { rescue } from './rescue'
export { schedule } from './schedule'
export { service } from './service'
export { trading } from './trading'
export { wasteOil } from './wasteOil'

/** What the calls of a group answer; a group adds its own beside its table. */
export interface Answers {
  affair: AffairAnswers
  bizs: BizsAnswers
  schedule: ScheduleAnswers
}
