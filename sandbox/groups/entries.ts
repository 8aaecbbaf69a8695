/*
 * Answers requests of the `market` and `trading` groups with data built on the spot, plus one
 * public status check that gives true. Nothing is stored here: the handlers combine the shared
 * `factoryModel` with the caller's unit and membership.
 */
import type { Handlers, HandlersFor, PublicCall } from '../core'
import { factoryModel, allowedMenus } from '../models'
import { tradeIdOf } from '../trading/firms'

/** Endpoints of the home pages for areas whose records are in other files. */
export const publicHandlers = {
  'GET /market/model/status': () => true,
} satisfies Handlers<PublicCall>

/**
 * For unit `u1001` both classifications have `isEnter` true, for other units just the second. The
 * menu answer drops the top level and returns the children of the permitted menus.
 */
export default {
  'GET /v2/digital/mall/model/biz/getAllInitModelList4Page': ({ unit }) => ({
    aaData: [
      {
        id: factoryModel.id,
        name: factoryModel.name,
        classificationVOList: [
          { id: '64b8ae3ef8b54039438591ac', name: '委托企业', isEnter: unit.id === 'u1001' },
          { id: '64b8ae3ef8b54039438591ad', name: '加工企业', isEnter: true },
        ],
      },
    ],
  }),
  'GET /v2/digital/mall/role/mode_64b8ae3ef8b54039438591ab/my_menu': ({ membership }) =>
    allowedMenus(factoryModel.menus, membership).flatMap(({ children = [] }) => children.map(({ id, name }) => ({ id, name }))),
  'GET /v2/digital/mall/model/biz/info': ({ unit, fields: { enterpriseClassificationId = '' } }) => ({
    id: tradeIdOf(unit, enterpriseClassificationId),
    enterpriseId: unit.id,
    enterpriseType: enterpriseClassificationId,
    name: unit.name,
    enterpriseAddressAdminId: '320505',
  }),
} satisfies HandlersFor<'market'> & HandlersFor<'trading'>
