import { logIn } from '@/pages/bcenterbiz/login/index/open'
import { pages } from '@/shell/pages'

const address = '/pages/bcenterbiz/mine/add-requirement/index'

/** The addressee of a requirement: all providers, an enterprise, an expert, or the provider of a product. */
export interface QuickAskParams {
  type?: 'home' | 'enterprise' | 'expert' | 'goods'
  /** The market's id of the enterprise, the expert or the product. */
  id?: string
  /** The name of the enterprise or expert. */
  showName?: string
  /** The service type of the product. */
  subcategoryId?: string
  subcategoryName?: string
  /** The kind of provider who offers the product; its id follows. */
  goodstype?: 'enterprise' | 'expert'
  enterpriseId?: string
  expertId?: string
}

/** Opens a new requirement; without a login, the login page first. */
export async function quickAsk({ vJWT }: { readonly vJWT?: string | null }, params: QuickAskParams = {}): Promise<void> {
  if (vJWT) {
    const page = await pages.open(address)
    page.emit('addRequirement', params)
  } else {
    await logIn({ url: address, params: { ...params }, from: 'back' })
  }
}
