import type { DemandDetail } from '@/http/groups/market'
import type { QuickAskParams } from './open'

/** The user's input. */
export interface DemandForm {
  cityCode: string
  cityName: string
  /** At most 5; `subcategoryNames` has their names in the same order. */
  subcategoryIds: string[]
  subcategoryNames: string[]
  buyerEnterpriseName: string
  /** Null if the user has typed the name. */
  buyerEnterpriseId: string | null
  /** In yuan, with two decimals. */
  buyerBudget: string
  buyerDescribe: string
  buyerPhone: string
  attachmentIds?: string[]
}

export const newDemand = (defaults: Pick<DemandForm, 'cityCode' | 'cityName' | 'buyerPhone'>): DemandForm => ({
  ...defaults,
  subcategoryIds: [],
  subcategoryNames: [],
  buyerEnterpriseName: '',
  buyerEnterpriseId: '',
  buyerBudget: '',
  buyerDescribe: '',
})

/** Requirements for an expert have no budget: the expert sets the price. */
export const asksExpert = ({ type, goodstype }: QuickAskParams): boolean => type === 'expert' || goodstype === 'expert'

/** Adds the enterprise, expert or product that is asked. */
export function toDemandRequest(form: DemandForm, { type, goodstype, id = '', enterpriseId = '', expertId = '' }: QuickAskParams) {
  const providerType = type === 'goods' ? goodstype : undefined
  return {
    ...form,
    source: 'PLATFORM',
    consultingMerchantId: type === 'enterprise' ? id : providerType === 'enterprise' ? enterpriseId : '',
    consultingExpertId: type === 'expert' ? id : providerType === 'expert' ? expertId : '',
    consultingSpuId: type === 'goods' ? id : '',
  }
}

/** Whether a stored requirement is the submitted one. `false` if it has a text or files, because these can't be read back. */
export function isSameDemand(
  { buyerEnterpriseName, buyerBudget, demandSubcategoryVoList: types, nicheProviders }: DemandDetail,
  submitted: Pick<DemandForm, 'buyerEnterpriseName' | 'buyerBudget' | 'buyerDescribe' | 'subcategoryNames' | 'attachmentIds'>,
  askedProvider?: string,
): boolean {
  return (
    !submitted.buyerDescribe &&
    !submitted.attachmentIds?.length &&
    buyerEnterpriseName === submitted.buyerEnterpriseName &&
    Number(buyerBudget ?? '') === Number(submitted.buyerBudget) &&
    String((types ?? []).map(({ treeName }) => treeName).sort()) === String([...submitted.subcategoryNames].sort()) &&
    String((nicheProviders ?? []).map(({ providerName }) => providerName)) === (askedProvider ?? '')
  )
}
