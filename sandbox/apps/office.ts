import type { SampleApp } from '../apps'
import { menuOf } from '../forms/form'
import { picture } from '../pictures'
import { equipment } from './equipment'
import { expenses } from './expenses'
import { leaves } from './leaves'
import { seals } from './seals'
import { travels } from './travels'

export const app: SampleApp = {
  id: 'office',
  name: '行政办公',
  icon: picture('logo', 'briefcase', '行政办公'),
  menus: [leaves, travels, expenses, seals, equipment].map((form) => menuOf(form)),
}
