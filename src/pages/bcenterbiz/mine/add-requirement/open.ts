import { logIn } from '@/pages/bcenterbiz/login/index/open'
import { pages } from '@/shell/pages'

const address = '/pages/bcenterbiz/mine/add-requirement/index'

/** Whom a requirement asks: nobody in particular, an enterprise, an expert, or the one who offers a product. */
export interface QuickAskParams {
  type?: 'home' | 'enterprise' | 'expert' | 'goods'
  /** The market's id of the enterprise, the expert or the product. */
  id?: string
  /** The name of the enterprise or expert. */
  showName?: string
  /** The service type of the product. */
  subcategoryId?: string
  subcategoryName?: string
  /** Who offers the product, with the id of that one. */
  goodstype?: 'enterprise' | 'expert'
  enterpriseId?: string
  expertId?: string
}

/** Lets the user ask for an offer; without a login he logs in first. */
export async function quickAsk({ vJWT }: { readonly vJWT?: string | null }, params: QuickAskParams = {}): Promise<void> {
  if (vJWT) {
    const page = await pages.open(address)
    page.emit('addRequirement', params)
  } else {
    await logIn({ url: address, params: { ...params }, from: 'back' })
  }
}
