/*
 * Answers visit list, detail and edit calls from five sample visits per world; the edit writes to
 * the visit object it finds in that list.
 */
import type { Visit } from '../../src/http/groups/visit'
import { found, perWorld, refuse, type Answers, type OpenCall } from '../frame'

const customers = ['东海精工', '华东电机', '明远物流', '青禾食品', '瑞丰纺织']
/**
 * Purposes cycle in threes and states alternate: i = 3 gives v4, the first purpose again, DONE and
 * 2026-12-23.
 */
const visits = perWorld((): Visit[] =>
  customers.map((customer, i) => ({
    id: `v${i + 1}`,
    customer,
    purpose: ['回访设备使用情况', '洽谈年度框架合同', '处理到货差异'][i % 3]!,
    state: i % 2 ? 'DONE' : 'PLANNED',
    date: `2026-12-${20 + i}`,
  })),
)

export const open = {
  'GET /visits': ({ world, fields }) => visits(world).filter((visit) => visit.customer.includes(fields.keyword ?? '')),
  'GET /visits/{0}': ({ world, path: [id] }) => found(visits(world).find((visit) => visit.id === id)),
  'POST /visits/{0}': ({ world, path: [id], fields }) => {
    const visit = found(visits(world).find((it) => it.id === id))
    visit.purpose = fields.purpose || refuse('请填写目的')
  },
} satisfies Answers<OpenCall>
