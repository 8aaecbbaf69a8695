/*
 * Builds the menu tree of the office app. The five flows come first, as menus that start a
 * request; a folder after them lists the records of the forms under names that end in 记录. The
 * entry for expenses both opens its own records and has the travel records as a child.
 */
import type { SampleApp } from '../apps'
import { startMenu } from '../flows/flow'
import { menuOf, type Form } from '../forms/form'
import { picture } from '../pictures'
import { equipment, repair } from './equipment'
import { expense, expenses } from './expenses'
import { leave, leaves } from './leaves'
import { seal, seals } from './seals'
import { travel, travels } from './travels'

const recordsOf = (form: Form) => menuOf(form, { name: `${form.title}记录` })

export const app: SampleApp = {
  id: 'office',
  name: '行政办公',
  icon: picture('logo', 'briefcase', '行政办公'),
  menus: [
    ...[leave, travel, expense, seal, repair].map((flow) => startMenu(flow)),
    {
      id: 'office-records',
      name: '申请记录',
      icon: picture('logo', 'folder', '申请记录'),
      children: [
        recordsOf(leaves),
        { ...recordsOf(expenses), children: [recordsOf(travels)] },
        {
          id: 'office-belongings',
          name: '公司物品',
          icon: picture('logo', 'folder', '公司物品'),
          children: [seals, equipment].map(recordsOf),
        },
      ],
    },
  ],
  pdaPage: equipment.list.pageId,
}
