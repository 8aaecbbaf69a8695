import { asList, asRecord, type EndpointGroup } from '../endpoints'
import type { EnumPair } from './others'

/** One page of a list, with the length of the whole list. */
export interface MarketPage<T> {
  records: T[]
  total: number
}

/** Only its name is shown. */
export interface Named {
  name: string
}

export interface MarketCity {
  code: string
  name: string
  /** 1 marks the preset city. */
  defaultCity: number
}

/** An entry of the menu on the market's home. */
export interface MenuCategory {
  categoryId: string
  categoryName: string
  /** A market file id. */
  categoryIcon: string
  /** "policy", "information" and "case" open articles, all others products and services. */
  type: EnumPair
  secondCategoryList: MenuCategory[]
}

/** An entry of a list's filter. */
export interface MarketCategory {
  categoryId: string
  categoryName: string
  /** The name of an icon, possibly after "icon-". */
  categoryIcon: string
  secondSubcategoryList: MarketCategory[]
}

/** In the whole market, pictures and attachments are market file ids. */
export interface MarketEnterpriseRecord {
  /** The id in the market, for requesting an offer. */
  id: string
  /** The id of the organisation, for its page and its logo. */
  enterpriseId: string
  enterpriseName: string
  promotionalImage: string
  score: number
  turnover: Named
  subcategoryNames: string[]
  enterpriseLocation: string
}

export interface MarketExpertRecord {
  id: string
  name: string
  picture: string
  score: number
  turnover: Named
  subcategoryNames: string[]
}

export interface MarketServiceRecord {
  id: string
  name: string
  image: string
  enterpriseName: string
  priceRuleType: EnumPair
  /** The price if the rule is "FIXED". */
  price?: number
  /** The lowest price under any other rule. */
  startPrice?: number
}

export interface MarketGoodsRecord {
  id: string
  name: string
  image: string
  enterpriseName: string
  price: number
  unit: Named
  priceRuleType?: EnumPair
}

/** A piece of information: a policy, a standard, a report … */
export interface MarketResourceRecord {
  id: string
  title: string
  image: string
  promotionalContent: string
  createDate: string
}

export interface MarketCaseRecord {
  id: string
  name: string
  image: string
  address: string
  relationSubcategoryNames: string[]
  promotionalContent: string
  createDate: string
}

/** A kind of information; `type` is its code in list queries. */
export interface MarketResourceType {
  name: string
  showName: string
  type: string
}

export interface MarketHome {
  policy: MarketResourceRecord[]
  document: { name: string; resourceVoList: MarketResourceRecord[] }[]
  enterpriseCase: MarketCaseRecord[]
}

export interface MarketHits {
  service: MarketServiceRecord[]
  enterprise: MarketEnterpriseRecord[]
  expert: MarketExpertRecord[]
  goods: MarketGoodsRecord[]
  enterpriseCase: MarketCaseRecord[]
  document: { type: string; resourceVoList: MarketResourceRecord[] }[]
}

export interface Recommended {
  recommendServiceVoList: MarketServiceRecord[]
  recommendGoodsVoList: MarketGoodsRecord[]
  recommendExpertServiceVoList: MarketServiceRecord[]
}

export interface MarketEnterpriseDetail {
  enterpriseVO: MarketEnterpriseRecord
  licenseStartDate: string
  registeredCapital: string
  registeredAddress: string
  scale: string
  certificateInfos: { qualificationCertificateName: string }[]
  businessScope: string
}

export interface MarketExpertDetail extends MarketExpertRecord {
  address: string
  introduce: string
  certificateNames: string[]
}

export interface MarketCaseDetail extends Recommended {
  name: string
  /** Markup. */
  describe: string
  gmtCreate: string
  enterpriseVo: { enterpriseName: string }
}

export interface MarketResourceDetail extends Recommended {
  id: string
  title: string
  /** Markup. */
  content: string
  publishDate: string
  publishEnterpriseName: string
  /** File ids, joined by ",". */
  annex?: string
}

export interface SpecificationValueVo {
  specificationId: string
  specificationValueId: string
  specificationValue: string
}

export interface SpecificationVo {
  specificationId: string
  specificationName: string
  specificationValueVoList: SpecificationValueVo[]
}

export interface LadderPricingVo {
  id: string
  startQuantity: number
  /** -1: no upper bound. */
  endQuantity: number | string
  unitPrice: number
}

/** One variant that can be bought. */
export interface SkuDetailVo {
  id: string
  isDefault?: boolean
  picture?: string
  /** 0: sold out. */
  quantity: number
  /** If the rule is "FIXED". */
  fixedPrice?: number
  /** If the rule is "RANGE". */
  startPrice?: number
  endPrice?: number
  /** If the rule is "LADDER". */
  ladderPricingVoList?: LadderPricingVo[]
  /** One value for each specification. */
  specificationValueVoList: SpecificationValueVo[]
}

export interface SpuDetailVo extends Recommended {
  id: string
  name: string
  images: string[]
  priceRuleType: EnumPair<'FIXED' | 'RANGE' | 'LADDER'>
  /** "CASH": can be bought at once; anything else: only after an inquiry. */
  transactionType: EnumPair
  /** "SERVICE" or a kind of goods. */
  type: EnumPair
  unit: Named
  turnover?: Named
  customAttributes?: Record<string, string>
  /** Markup. */
  detailInfo: string
  skuDetailVoList: SkuDetailVo[]
  specificationVoList: SpecificationVo[]
  /** Null when an expert offers it. */
  enterpriseVo: Pick<MarketEnterpriseRecord, 'id' | 'enterpriseId' | 'enterpriseName'> | null
  expertVo: { id: string; name: string } | null
  subcategoryId: string
  subcategoryName: string
}

export interface MarketEvaluation {
  /** A path below the server's root. */
  buyerLogo: string
  buyerPersonPhone: string
  score: number
  content: string
  evaluatePic?: string[]
  createDate: string
}

export interface MarketFile {
  id: string
  fileOriginalName: string
  fileExtName: string
  fileSize?: number
}

export interface DigitalMenu {
  id: string
  showName: string
  children?: { id: string }[]
}

export interface DigitalModel {
  id: string
  showName: string
  icon: string
  menuList: DigitalMenu[]
}

export type DemandStatus = 'TO_BE_ALLOCATED' | 'ALLOCATED' | 'CANCEL'

/** A requirement in a list. */
export interface DemandRecord {
  id: string
  demandAllocatedStatus: EnumPair<DemandStatus>
  demandSubcategoryVoList: { treeName: string }[]
  buyerBudget: string | null
}

/** A provider that the buyer consults about a requirement. */
export interface DemandNiche {
  id: string
  enterpriseId: string
  providerName: string
  providerAddress: string
  /** "TO_BE_CONSULT", "CONSULT" and others. */
  nicheStatus: EnumPair
  hasCooperation: boolean
  canCancel: boolean
  score: number
  turnover: EnumPair
}

export interface DemandDetail {
  id: string
  buyerEnterpriseName: string
  buyerEnterpriseAddress: string
  buyerBudget: string | null
  buyerPhone: string
  demandSubcategoryVoList: { treeName: string }[]
  allocatedStatus: EnumPair<DemandStatus>
  nicheProviders: DemandNiche[]
}

/** Something ordered or offered, with the variant that was chosen. */
export interface CooperationGoods {
  pic: string
  subcategory: string
  name: string
  skuSpecifications: { id: string; name: string; value: string }[]
  amount: number
  price?: number
  startPrice?: number
  endPrice?: number
  num: number
  unit: Named
  sellingPrice: number
}

/** A provider's offer; the resulting order has the same id. */
export interface CooperationRecord {
  id: string
  status: EnumPair
  portalUpdateTag: { bool: boolean }
  partyAName: string
  buyerEnterpriseUSCC: string
  partyBName: string
  amount: number
  code: string
  /** 1: a contract to be signed on a linked page, 2: an agreement file to be accepted by a check box. */
  tempType: EnumPair<number>
  fileName?: string
  fileAddress: string
  attachmentIds?: string[]
  goodsList: CooperationGoods[]
  gmtCreate: string
}

export type PayStageStatus =
  'BUYER_TO_BE_PAID' | 'MERCHANT_CONTENT_TO_BE_SUBMITTED' | 'BUYER_RESULTS_VALIDATION' | 'PHASE_SUCCESSFULLY_SETTLED'

/** A part of an order's amount that is paid and settled separately. */
export interface PayStage {
  stageId: string
  nodeName: string
  /** "第一阶段" … */
  chinaNum: string
  status: EnumPair<PayStageStatus>
  /** Percent. */
  rate: number
  amount: number
}

export interface MarketResponses {
  marketModelState: boolean
  cityList: { cityMap: Record<string, MarketCity[]> }
  portalIndex: MarketHome
  indexCategoryList: MenuCategory[]
  indexSubCategoryList: MarketCategory[]
  getResourceType: MarketResourceType[]
  bcenterName: string
  modelMenu: DigitalModel[]
  modelMenuWithoutLogin: DigitalModel[]
  indexSearch: MarketHits
  serviceList: MarketPage<MarketServiceRecord>
  enterpriseList: MarketPage<MarketEnterpriseRecord>
  expertList: MarketPage<MarketExpertRecord>
  goodsList: MarketPage<MarketGoodsRecord>
  informationList: MarketPage<MarketResourceRecord>
  merchantCaseList: MarketPage<MarketCaseRecord>
  expertServiceList: MarketPage<MarketServiceRecord>
  enterpriseDetail: MarketEnterpriseDetail
  enterpriseCategoryList: { serviceSubcategoryList: MarketCategory[]; goodsSubcategoryList: MarketCategory[] }
  expertDetail: MarketExpertDetail
  expertCategoryList: MarketCategory[]
  getCaseDetail: MarketCaseDetail
  getResourceDetail: MarketResourceDetail
  getProductDeatail: SpuDetailVo
  getCommentsList: MarketPage<MarketEvaluation>
  getFileListInfo: MarketFile[]
  /** The address of the first frame, by the file id of a video. */
  videoKeys: Record<string, string>
  /** The id of the new order. */
  createOrder: string
  getSubcategoryByCity: MarketCategory[]
  getSubByIdApi: MarketCategory[]
  getSubByExpertIdApi: MarketCategory[]
  getListApi: MarketPage<DemandRecord>
  demandDetail: DemandDetail
  getExpertApi: MarketPage<MarketExpertRecord>
  getEnterpriseApi: MarketPage<MarketEnterpriseRecord>
  nicheDetail: CooperationRecord[]
  getSteps: PayStage[]
  getSignUrl: string
  getPdf: string
}

export const market = {
  gets: [
    ['space', '/space/{0}'],
    ['uploadSpace', '/market/file/upload/batch/file'],
    asRecord(['demandDetail', '/market/portal/demand/detail/{0}']),
    ['demandSubcategory', '/market/portal/demand/subcategory'],
    ['poolDetail', '/market/portal/order/operation/pool/detail'],
    asList(['nicheDetail', '/market/portal/demand/provider/niche/orders/{0}']),
    ['getSignUrl', '/market/portal/order/operation/sign/task/link/{0}'],
    asList(['getSteps', '/market/link/biz/stage/list/{0}']),
    ['libraryDetail', '/market/manage/resource/library/detail/{0}'],
    ['portalIndex', '/market/index'],
    asList(['indexSubCategoryList', '/market/index/subcategory']),
    asList(['indexCategoryList', '/market/index/category']),
    asRecord(['getCaseDetail', '/market/merchant/case/detail/{0}']),
    asRecord(['getResourceDetail', '/market/resource/detail/{0}']),
    asList(['getFileListInfo', '/market/file/info/list']),
    ['indexSearch', '/market/match/detail'],
    ['cityList', '/market/open/city'],
    asRecord(['expertDetail', '/market/expert/detail/{0}']),
    asList(['expertCategoryList', '/market/index/expert/subcategory']),
    asRecord(['enterpriseDetail', '/market/merchant/detail/{0}/{1}']),
    ['enterpriseCategoryList', '/market/index/merchant/subcategory/enterprise'],
    asList(['modelMenu', '/aggregation/app/digital/all/menus']),
    asList(['modelMenuWithoutLogin', '/aggregation/app/digital/all/menus/withoutlogin']),
    asRecord(['getProductDeatail', '/market/spu/detail/{0}']),
    ['bcenterName', '/license/center/license_info_name'],
    ['marketModelState', '/market/model/status'],
    ['getListApi', '/market/portal/demand/page'],
    ['getSubcategoryByMerchant', '/market/index/merchant/subcategory'],
    asList(['getSubcategoryByCity', '/market/portal/demand/city/optional/subcategory/{0}']),
    asList(['getSubByIdApi', '/market/portal/demand/merchant/optional/subcategory/{0}']),
    ['getPdf', '/market/portal/order/operation/sign/task/pdf/{0}'],
    asList(['getSubByExpertIdApi', '/market/portal/demand/expert/optional/subcategory/{0}']),
    ['getExpertApi', '/market/portal/demand/{0}/recommend/expert'],
    ['getEnterpriseApi', '/market/portal/demand/{0}/recommend/merchant'],
    ['confirmOrder', '/market/portal/order/operation/confirm/agreement/{0}'],
    ['getCommentsList', '/market/portal/evaluate/{0}/page'],
    asList(['getResourceType', '/market/index/resource/type/list']),
  ],
  posts: [
    ['createDemand', '/market/portal/demand/create'],
    ['enterpriseList', '/market/merchant/page'],
    ['serviceList', '/market/service/page'],
    ['expertList', '/market/expert/page'],
    ['goodsList', '/market/goods/page'],
    ['newsList', '/market/information/page'],
    ['informationList', '/market/resource/page'],
    ['merchantCaseList', '/market/merchant/case/page'],
    ['policyList', '/market/policy/page'],
    ['expertServiceList', '/market/expert/service/page'],
    ['addNicheApi', '/market/portal/demand/{0}/create/provider/niche'],
    ['cancelNiche', '/market/portal/demand/provider/niche/cancel/{0}'],
    ['cancelDemanApi', '/market/portal/demand/cancel/{0}'],
    ['videoKeys', '/market/file/video/keyframes'],
    ['createOrder', '/market/portal/order/operation/outright/purchase'],
  ],
} as const satisfies EndpointGroup
