import type { DigitalModel } from '@/http/groups/market'
import { factoryModel, rescueModel, wasteOilModel } from '@/utils/models'
import { entriesOf } from '@/utils/model-entries'

/** An entry of a model. */
export interface ModelMenu {
  id: string
  showName: string
  /** The model's id. */
  bizId: string
}

export interface ShownModel {
  id: string
  showName: string
  menuList: ModelMenu[]
  /** Name of its image file and CSS class. */
  picture: string
}

const pictures: Record<string, string> = { [rescueModel]: 'rescue', [factoryModel]: 'factory', [wasteOilModel]: 'waste-oil' }

/** The models that the app supports, in the server's order, with their entries. */
export const toShownModels = (models: DigitalModel[]): ShownModel[] =>
  models.flatMap((model) => {
    const entries = entriesOf(model)
    if (!entries) return []
    const menuList = entries.map(({ id, showName }) => ({ id, showName, bizId: model.id }))
    return { id: model.id, showName: model.showName, menuList, picture: pictures[model.id]! }
  })
