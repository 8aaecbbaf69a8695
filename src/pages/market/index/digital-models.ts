import type { DigitalModel } from '@/http/groups/market'
import {
  factoryMenu,
  factoryMobileMenus,
  factoryModel,
  hasMobileMenus,
  rescueMobileMenus,
  rescueModel,
  wasteOilModel,
} from '@/utils/models'

/** A way into a model. */
export interface ModelMenu {
  id: string
  showName: string
  /** The model. */
  bizId: string
}

export interface ShownModel {
  id: string
  showName: string
  menuList: ModelMenu[]
  /** Its pictures are called so. */
  picture: string
}

type Entries = (model: DigitalModel) => { id: string; showName: string }[]

const basicModels: Record<string, { picture: string; entries: Entries }> = {
  [rescueModel]: {
    picture: 'rescue',
    entries: ({ menuList }) => menuList.filter(({ id }) => rescueMobileMenus.includes(id)),
  },
  [factoryModel]: {
    picture: 'factory',
    entries: ({ menuList }) =>
      menuList
        .filter(({ children }) => children?.some(({ id }) => factoryMobileMenus.includes(id)))
        .map(({ id }) => ({ id, showName: id === factoryMenu ? '加工企业' : '委托企业' })),
  },
  [wasteOilModel]: {
    picture: 'waste-oil',
    entries: ({ menuList, showName }) => (hasMobileMenus(menuList) ? [{ id: menuList[0]!.id, showName }] : []),
  },
}

/** The models that exist on the phone, in the server's order, with their ways in. */
export const toShownModels = (models: DigitalModel[]): ShownModel[] =>
  models.flatMap((model) => {
    const basic = basicModels[model.id]
    if (!basic) return []
    const menuList = basic.entries(model).map(({ id, showName }) => ({ id, showName, bizId: model.id }))
    return { id: model.id, showName: model.showName, menuList, picture: basic.picture }
  })
