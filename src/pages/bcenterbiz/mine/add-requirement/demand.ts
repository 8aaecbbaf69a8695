import type { DemandDetail } from '@/http/groups/market'
import type { QuickAskParams } from './open'

/** What is typed and chosen on the page. */
export interface DemandForm {
  cityCode: string
  cityName: string
  /** At most 5, each named in `subcategoryNames` at the same place. */
  subcategoryIds: string[]
  subcategoryNames: string[]
  buyerEnterpriseName: string
  /** Null for an enterprise whose name was typed. */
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

/** An expert names the price himself. */
export const asksExpert = ({ type, goodstype }: QuickAskParams): boolean => type === 'expert' || goodstype === 'expert'

/** The requirement as it is sent, with the one whom it asks. */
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

/** Whether a stored requirement is the one that was sent. Its text and its files can't be read again, so with these nobody knows. */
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
