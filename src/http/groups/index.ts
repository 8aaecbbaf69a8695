import type { AffairAnswers } from './affair'
import type { BizsAnswers } from './bizs'
import type { FormAnswers } from './form'
import type { ImAnswers } from './im'
import type { MailAnswers } from './mail'
import type { MarketAnswers } from './market'
import type { MineAnswers } from './mine'
import type { OrderAnswers } from './order'
import type { OrgAnswers } from './org'
import type { OthersAnswers } from './others'
import type { PortalAnswers } from './portal'
import type { PaymentAnswers } from './qfPay'
import type { ReportAnswers } from './report'
import type { RescueAnswers } from './rescue'
import type { ScheduleAnswers } from './schedule'
import type { ServiceAnswers } from './service'
import type { TradingAnswers } from './trading'
import type { WasteOilAnswers } from './wasteOil'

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

/** The response types of each group. */
export interface Answers {
  affair: AffairAnswers
  bizs: BizsAnswers
  form: FormAnswers
  im: ImAnswers
  mail: MailAnswers
  market: MarketAnswers
  mine: MineAnswers
  order: OrderAnswers
  org: OrgAnswers
  others: OthersAnswers
  portal: PortalAnswers
  qfPay: PaymentAnswers
  report: ReportAnswers
  rescue: RescueAnswers
  schedule: ScheduleAnswers
  service: ServiceAnswers
  trading: TradingAnswers
  wasteOil: WasteOilAnswers
}
