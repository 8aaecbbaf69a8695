/*
 * Defines the repair request and the workflow that it runs through. The applicant describes the
 * fault; the form hides the fields for work, cost and payment at creation, and later steps open
 * them by their keys. Both branches of the fork fill in `work` and `cost`, so the acceptance step
 * after it has an amount to pay whichever was selected. The keys in `fields`, `paymentFields` and
 * `hides` must therefore match those of the form.
 */
import { applicantFields, sampleApplicant, sampleCount, startFunction } from '../flows/applicant'
import { flow, fork, read, work } from '../flows/flow'
import { holdersOfPosts, membersOfDepartments, starter } from '../flows/assignees'
import * as f from '../forms/fields'
import { form } from '../forms/form'
import { readFunctions } from '../forms/common-functions'
import { externalResources } from '../people'
import { pick } from '../sample'

const devices = f.options('equipment-device', ['加工中心', '装配线', '行车', '空压机', '叉车'])

export const equipment = form(
  'equipment',
  '设备维修',
  {
    ...applicantFields(),
    device: f.choice('设备', devices, { required: true, width: 50 }),
    place: f.text('位置', { required: true, width: 50 }),
    fault: f.text('故障现象', { required: true, length: '200' }),
    pictures: f.pictures('现场照片'),
    work: f.text('维修情况', { length: '500', hint: '维修人员填写' }),
    cost: f.number('配件费用', { number_units: '元', range: '大于等于0', hint: '维修人员填写' }),
    payment: f.element('payment_qf_plugin', '在线支付', {
      // The amount is taken from `cost`, which is filled in during the repair, before the step
      // `equipment-accept` offers this payment.
      names: (un) => ({ type: '收款', paymentConfig: JSON.stringify({ amountField: un('cost') }) }),
    }),
    bill: f.element('payment_plugin', '支付方式', {
      // Takes the same amount as the payment above, but also names a payee field. Only the
      // external branch uses it, in `equipment-bill`; the functions for showing and creating a
      // request hide it.
      names: (un) => ({ type: '收款', paymentConfig: JSON.stringify({ payeeField: un('applicant'), amountField: un('cost') }) }),
    }),
  },
  {
    biz: 'office',
    icon: 'wrench',
    functions: {
      ...readFunctions,
      show: { ...readFunctions.show, hides: ['bill'] },
      create: { ...startFunction, hides: ['work', 'cost', 'payment', 'bill'] },
      correct: { kind: 'Update', name: '更正费用', fields: ['cost'] },
    },
    columns: ['fault', 'device', 'place', 'applicant', 'cost'],
    search: ['device', 'fault', 'applicant'],
    // Rows 0 to 4, 7, 8 and so on count as repaired and have a cost, such as 180 + 4 × 35 = 320 in
    // row 4; rows 5 and 6 have neither work nor cost. In the main enterprise, row 9 replaces the
    // applicant, which works only because it is spread after `sampleApplicant`.
    samples: ({ unit }) =>
      Array.from({ length: sampleCount(unit.id) }, (_, i) => ({
        ...sampleApplicant(unit.id, i + 6),
        ...(unit.id === 'u1001' && i === 9 && { applicant: ['顾明哲'], department: [externalResources] }),
        device: pick(['加工中心', '装配线', '行车'], i),
        place: pick(['机加工车间 3 号位', '装配车间二线', '成品库东侧'], i),
        ...(i < 4 || i % 4 === 0 || i % 4 === 3 ? { work: '更换损坏的配件，试运行正常。', cost: 180 + i * 35 } : {}),
        fault: pick(['3 号加工中心主轴异响', '装配线气泵漏气', '行车限位失灵'], i),
      })),
  },
)

/** The planner selects internal or external repair, and who does it. The applicant accepts the work and pays for the parts. */
export const repair = flow(
  equipment,
  [
    work('equipment-plan', '安排维修', holdersOfPosts('运营总监')),
    fork(
      'equipment-way',
      {
        title: '自行维修',
        isManual: true,
        sequence: [
          work('equipment-repair', '维修', membersOfDepartments('仓储部', '机加工车间'), { mode: 'several', fields: ['work', 'cost'] }),
        ],
      },
      {
        title: '外协维修',
        isManual: true,
        sequence: [
          work('equipment-outside', '联系外协厂家', holdersOfPosts('采购经理', '采购专员'), { fields: ['work', 'cost'] }),
          work('equipment-bill', '支付外协费用', holdersOfPosts('出纳', '财务主管'), { paymentFields: ['bill'] }),
        ],
      },
    ),
    work('equipment-accept', '验收付款', starter, { paymentFields: ['payment'] }),
    read('equipment-file', '质量部知会', holdersOfPosts('质量经理')),
  ],
  { titleOf: (record) => record.text('fault') },
)

export const forms = [equipment]
export const flows = [repair]
