/** The business ids of the trade models. */
export const rescueModel = '6408825e35b4b65f8100e093'
export const factoryModel = '64b8ae3ef8b54039438591ab'
export const wasteOilModel = '655ec06ff901502b4e826172'

/** The sides of outsourced manufacturing and of waste-oil collection. */
export const customerSide = '64b8ae3ef8b54039438591ac'
export const factorySide = '64b8ae3ef8b54039438591ad'
export const wasteProducer = '655ec29a581be7134988ae39'
export const wasteRecycler = '655ec29a581be7134988ae38'

/** The menus of the road-rescue roles that exist in the app. */
export const rescueMenus = {
  medic: '6409873efb112e2333b09748',
  alarmTaker: '6409873efb112e2333b09758',
  responder: '6409873efb112e2333b09768',
  greenWaver: '6409873efb112e2333b09778',
  repairer: '6409873efb112e2333b09838',
  rescuer: '6409873efb112e2333b09848',
}

/** The menus that open outsourced manufacturing, one for each side. */
export const customerMenu = '64d88ed45e7cc7169c89c620'
export const factoryMenu = '64d88ed45e7cc7169c89c621'
