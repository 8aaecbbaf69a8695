import type { DigitalModel } from '@/http/groups/market'
import { factoryModel, rescueModel, wasteOilModel } from '@/utils/models'
import { entriesOf } from '@/utils/model-entries'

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

const pictures: Record<string, string> = { [rescueModel]: 'rescue', [factoryModel]: 'factory', [wasteOilModel]: 'waste-oil' }

/** The models that exist on the phone, in the server's order, with their ways in. */
export const toShownModels = (models: DigitalModel[]): ShownModel[] =>
  models.flatMap((model) => {
    const entries = entriesOf(model)
    if (!entries) return []
    const menuList = entries.map(({ id, showName }) => ({ id, showName, bizId: model.id }))
    return { id: model.id, showName: model.showName, menuList, picture: pictures[model.id]! }
  })
