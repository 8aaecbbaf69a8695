/*
 * Defines the trade models with their menu trees and cuts such a tree down to what a member may
 * open. A menu can be limited by role, by enterprise or by both, and `allowedMenus` demands that
 * each limit present is met. It copies a menu that has children before replacing them, so the
 * shared definitions stay unchanged for the next member.
 */
import { picture } from './pictures'
import type { Role, Membership } from './records'

/** A menu of a trade model; its id is the same on every server. */
export interface ModelMenu {
  /**
   * Must stay as it is, since a changed id would no longer match that of other servers.
   */
  id: string
  name: string
  /** The roles that see it; all if missing. */
  roles?: Role[]
  /** Ids of the enterprises on this side of the model; all if missing. */
  units?: string[]
  /**
   * Children are checked only if their parent is allowed, so a limit on the parent covers
   * everything below it. A parent stays visible even if none of its children remain.
   */
  children?: ModelMenu[]
}
export interface Model {
  id: string
  name: string
  icon: string
  menus: ModelMenu[]
}

/**
 * A flat model without children: two of the menus need the role 主管, the other four are open to
 * every member.
 */
export const rescueModel: Model = {
  id: '6408825e35b4b65f8100e093',
  name: '道路救援',
  icon: picture('logo', 'ambulance', '道路救援'),
  menus: [
    { id: '6409873efb112e2333b09748', name: '医护人员' },
    { id: '6409873efb112e2333b09758', name: '接警员', roles: ['主管'] },
    { id: '6409873efb112e2333b09768', name: '救援响应者' },
    { id: '6409873efb112e2333b09778', name: '绿波接收员', roles: ['主管'] },
    { id: '6409873efb112e2333b09838', name: '接单员' },
    { id: '6409873efb112e2333b09848', name: '施救人员' },
  ],
}

/**
 * Both sides are told apart by role, not by enterprise. Without the role 主管 a member gets only the
 * first side, with 需求池 and 订单. The children of the second side need no roles of their own because
 * their parent is already limited.
 */
export const factoryModel: Model = {
  id: '64b8ae3ef8b54039438591ab',
  name: '栖梭云集',
  icon: picture('logo', 'factory', '栖梭云集'),
  menus: [
    {
      id: '64d88ed45e7cc7169c89c620',
      name: '委托企业',
      children: [
        { id: '64b8ae3ef8b54039438591b3', name: '需求池' },
        { id: '64b8ae3ef8b54039438591b4', name: '订单' },
        { id: '64b8ae3ef8b54039438591b6', name: '工厂库', roles: ['主管'] },
        { id: '64b8ae3ef8b54039438591b5', name: '生产计划', roles: ['主管'] },
        { id: '64b8ae3ef8b54039438591b7', name: '找加工', roles: ['主管'] },
      ],
    },
    {
      id: '64d88ed45e7cc7169c89c621',
      name: '加工企业',
      roles: ['主管'],
      children: [
        { id: '64d88ed45e7cc7169c89c625', name: '需求池' },
        { id: '64d9cbe9f4284c3d14f0f980', name: '订单' },
      ],
    },
  ],
}

/**
 * Here the sides are divided by enterprise: `u1001` gets the first, `u1002` the second, and a
 * member of any other unit gets no menu. Both sides have menus of the same name, so menus must be
 * told apart by id.
 */
export const wasteOilModel: Model = {
  id: '655ec06ff901502b4e826172',
  name: '废油回收',
  icon: picture('logo', 'drop-half-bottom', '废油回收'),
  menus: [
    {
      id: '655ec035aedc182e5a662530',
      name: '回收企业',
      units: ['u1001'],
      children: [
        { id: '655ec627ca849c67f33b4186', name: '回收大厅' },
        { id: '655ec627ca849c67f33b4184', name: '合同管理' },
        { id: '655ec627ca849c67f33b4183', name: '订单管理' },
      ],
    },
    {
      id: '655ec035aedc182e5a662531',
      name: '产废企业',
      units: ['u1002'],
      children: [
        { id: '655ec7506ddd070e85251f59', name: '合同管理' },
        { id: '655ec7506ddd070e85251f57', name: '订单管理' },
        { id: '655ec7506ddd070e85251f58', name: '企业设备' },
      ],
    },
  ],
}

export const models = [rescueModel, factoryModel, wasteOilModel]

/** The menus that a member may open. */
export const allowedMenus = (menus: ModelMenu[], membership: Pick<Membership, 'roles' | 'unit'>): ModelMenu[] =>
  menus
    .filter(
      ({ roles, units }) =>
        (!roles || roles.some((role) => membership.roles.includes(role))) && (!units || units.includes(membership.unit)),
    )
    .map((menu) => (menu.children ? { ...menu, children: allowedMenus(menu.children, membership) } : menu))
