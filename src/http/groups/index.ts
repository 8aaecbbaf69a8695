/*
 * Gathers the endpoint groups in one place: the tables are re-exported as values, while the
 * response types come in through type-only imports and are joined in `Responses`. Its keys repeat
 * the names of the exported tables, so a group and an endpoint name together lead to a response
 * type. `map` is exported without an entry, as it declares no response types.
 */
import type { AffairResponses } from './affair'
import type { BizsResponses } from './bizs'
import type { FormResponses } from './form'
import type { ImResponses } from './im'
import type { MailResponses } from './mail'
import type { MarketResponses } from './market'
import type { MineResponses } from './mine'
import type { OrderResponses } from './order'
import type { OrgResponses } from './org'
import type { OthersResponses } from './others'
import type { PortalResponses } from './portal'
import type { PaymentResponses } from './qfPay'
import type { ReportResponses } from './report'
import type { RescueResponses } from './rescue'
import type { ScheduleResponses } from './schedule'
import type { ServiceResponses } from './service'
import type { TradingResponses } from './trading'
import type { WasteOilResponses } from './wasteOil'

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
export interface Responses {
  affair: AffairResponses
  bizs: BizsResponses
  form: FormResponses
  im: ImResponses
  mail: MailResponses
  market: MarketResponses
  mine: MineResponses
  /**
   * Nesting by group keeps equal names apart: `createOrder` gives two payment ids here, but a
   * plain string under `market`.
   */
  order: OrderResponses
  /**
   * Some keys carry the third element of the endpoint's tuple as a prefix, such as
   * `'person.getUnits'` for `getUnits`.
   */
  org: OrgResponses
  others: OthersResponses
  portal: PortalResponses
  /**
   * The key follows the table `qfPay`, not the type's name.
   */
  qfPay: PaymentResponses
  report: ReportResponses
  rescue: RescueResponses
  schedule: ScheduleResponses
  service: ServiceResponses
  trading: TradingResponses
  wasteOil: WasteOilResponses
}
