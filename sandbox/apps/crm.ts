/*
 * Combines the forms for visits, customers and quotations into one app; without `units`, every
 * enterprise has it.
 */
import type { SampleApp } from '../apps'
import { menuOf } from '../forms/form'
import { picture } from '../pictures'
import { customers, visits } from './customers'
import { quotations } from './quotations'

export const app: SampleApp = {
  id: 'crm',
  name: '客户管理',
  icon: picture('logo', 'users-three', '客户管理'),
  menus: [menuOf(visits), menuOf(customers), menuOf(quotations)],
}
