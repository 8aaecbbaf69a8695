import type { Component } from 'vue'
import type { ListKey } from '../lists/kinds'
import CaseItem from './case-item.vue'
import EnterpriseItem from './enterprise-item.vue'
import ExpertItem from './expert-item.vue'
import GoodsItem from './goods-item.vue'
import InformationItem from './information-item.vue'
import ServiceItem from './service-item.vue'

/** The card for the records of each list. */
export const cards: Record<ListKey, Component> = {
  'service-list': ServiceItem,
  'expert-service-list': ServiceItem,
  'goods-list': GoodsItem,
  'enterprise-list': EnterpriseItem,
  'expert-list': ExpertItem,
  'case-list': CaseItem,
  'information-list': InformationItem,
}

/** The options of all cards of a list. */
export interface CardOptions {
  /** Shows the provider of a service or product. */
  showOrg?: boolean
  /** "requirement": the provider can be consulted about the requirement `demand`. */
  sourceType?: string
  demand?: string
  /** For articles: "case" or the code of a resource type, and the name of the list. */
  type?: string
  tag?: string
}
