/*
 * Defines the expense claim and its workflow. The claim has a table of expense lines, whose
 * amounts add up to the total; the accountant enters the approved amount separately in the step
 * `expense-check`, so it is hidden at creation. After that the managers sign and the cashier's
 * step follows. The accountant's step refers to the first step by its id, so both places must
 * change together.
 */
import { applicantFields, sampleApplicant, sampleCount, startFunction } from '../flows/applicant'
import { approve, flow, work } from '../flows/flow'
import { holdersOfPosts, departmentHead } from '../flows/assignees'
import * as f from '../forms/fields'
import { form } from '../forms/form'
import { readFunctions } from '../forms/common-functions'
import { day, pick } from '../sample'

const kinds = f.options('expense-kind', ['交通费', '住宿费', '餐饮费', '办公用品', '其他'])

export const expenses = form(
  'expense',
  '费用报销',
  {
    ...applicantFields(),
    subject: f.text('报销事由', { required: true, length: '100' }),
    rate: f.number('汇率', { data_rule: '4', range: '大于0', defaultValue: () => 1, des: '外币费用按此汇率折算' }),
    lines: f.rows(
      '费用明细',
      {
        kind: f.choice('费用类型', kinds, { required: true }),
        date: f.date('发生日期', { defaultValue: () => day() }),
        foreign: f.number('外币金额', { width: 50 }),
        amount: f.number('金额', { width: 50, required: true, number_units: '元', range: '大于0' }),
        remark: f.text('说明'),
      },
      { required: true },
    ),
    exchange: f.element('calculate_plugin', '外币折算', {
      // Converts in both directions: at a rate of 7, a foreign amount of 100 gives 700, and 700
      // gives 100 again. The formulas refer to the labels of the fields, not their keys, so a
      // changed label must be changed here too. The rate's range above 0 rules out a division by
      // zero.
      names: (un) => ({
        main_variable: un('lines.amount'),
        minor_variable: un('lines.foreign'),
        main_formula: f.formula('$费用明细.外币金额$ * $主表.汇率$'),
        minor_formula: f.formula('$费用明细.金额$ / $主表.汇率$'),
      }),
    }),
    total: f.number('合计金额', {
      number_units: '元',
      from: ['lines.amount'],
      // The initial 0 is needed for a claim without lines, where `reduce` would otherwise throw an
      // error.
      compute: (...amounts) => amounts.reduce((a, b) => a + b, 0),
    }),
    approved: f.number('核定金额', { number_units: '元', hint: '由会计核定' }),
    invoices: f.attachments('发票'),
  },
  {
    biz: 'office',
    icon: 'receipt',
    functions: { ...readFunctions, create: { ...startFunction, hides: ['approved'] } },
    columns: ['subject', 'applicant', 'total', 'approved'],
    search: ['subject', 'applicant', 'total'],
    extra: { imGroup: true, imMeet: true },
    samples: ({ unit }) =>
      Array.from({ length: sampleCount(unit.id) }, (_, i) => {
        const lines = pick([['交通费', '住宿费', '餐饮费'], ['办公用品'], ['其他', '交通费']], i).map((kind, n) => {
          const amount = 86 + ((i * 137 + n * 211) % 900)
          return { kind, date: day(i - 20 + n), foreign: amount, amount }
        })
        // Rows 5 and 6 are the first without an approved amount. In checked rows it equals the sum
        // of the lines, so nothing was cut.
        const isChecked = i < 4 || i % 4 === 0 || i % 4 === 3
        return {
          ...sampleApplicant(unit.id, i + 2),
          rate: 1,
          subject: pick(['宁波客户拜访差旅费', '车间劳保用品报销', '展会布展费用'], i),
          lines,
          approved: isChecked ? lines.reduce((sum, { amount }) => sum + amount, 0) : undefined,
        }
      }),
  },
)

/** The finance manager, the operations director and the general manager must all sign. */
export const expense = flow(
  expenses,
  [
    approve('expense-head', '部门主管审批', departmentHead),
    work('expense-check', '会计核定', holdersOfPosts('会计'), { fields: ['approved'], returnTo: 'ask', returnStepId: 'expense-head' }),
    approve('expense-sign', '会签', holdersOfPosts('财务经理', '运营总监', '总经理'), { mode: 'all', returnTo: 'starter' }),
    work('expense-pay', '出纳付款', holdersOfPosts('出纳', '财务主管')),
  ],
  { titleOf: (record) => record.text('subject') },
)

export const forms = [expenses]
export const flows = [expense]
