/*
 * Defines the approval path of a purchase request: department head, operations director, an extra
 * step for large amounts, then the order and a notice to the stock keepers. The step 采购下单 is the
 * one that fills in supplier, contact and phone.
 */
import { approve, flow, fork, read, work } from '../flows/flow'
import { holdersOfPosts, membersOfDepartments, departmentHead } from '../flows/assignees'
import type { RecordReader } from '../forms/form'
import { purchases } from './purchases'

/**
 * Exactly 10000 is not big and takes the empty branch. The second branch negates this test, so one
 * of the two conditions holds for any total; the warning in purchases.ts uses the same limit.
 */
const isBig = (record: RecordReader) => record.number('total') > 10000

/** The amount decides who approves; the last approver selects the buyer. */
const purchase = flow(
  purchases,
  [
    approve('purchase-head', '部门主管审批', departmentHead),
    approve('purchase-operations', '运营总监审批', holdersOfPosts('运营总监')),
    fork(
      'purchase-amount',
      { title: '1 万元以上', when: isBig, sequence: [approve('purchase-boss', '总经理审批', holdersOfPosts('总经理'))] },
      { title: '1 万元及以下', when: (record) => !isBig(record), sequence: [] },
    ),
    work('purchase-order', '采购下单', membersOfDepartments('采购部'), { fields: ['supplier', 'contact', 'phone'] }),
    read('purchase-stock', '仓库知会', holdersOfPosts('仓库主管', '仓储主管')),
  ],
  {
    titleOf: (record) => `${record.text('reason')} ${record.text('code')}`,
    button: '发起审批',
    stateField: { at: 'state', running: '待审批', done: '已下单', stopped: '待审批' },
  },
)

export const flows = [purchase]
