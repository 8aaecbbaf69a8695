import { applicantFields, sampleApplicant, sampleCount, startFunction } from '../flows/applicant'
import { approve, flow, fork, work } from '../flows/flow'
import { holdersOfPosts, membersOfDepartments, starter, departmentHead } from '../flows/assignees'
import * as f from '../forms/fields'
import { form } from '../forms/form'
import { readFunctions } from '../forms/common-functions'
import { day, pick } from '../sample'

const vehicles = f.options('travel-vehicle', ['高铁', '飞机', '公司车辆', '自驾'])

export const travels = form(
  'travel',
  '出差申请',
  {
    ...applicantFields(),
    purpose: f.text('出差事由', { required: true, length: '100' }),
    city: f.text('目的地', { required: true, width: 50 }),
    vehicle: f.choice('交通工具', vehicles, { required: true, width: 50 }),
    from: f.date('出发日期', { required: true, width: 50, defaultValue: () => day(3) }),
    until: f.date('返回日期', { required: true, width: 50, defaultValue: () => day(5) }),
    companions: f.staff('同行人员', { format: '多个' }),
    advance: f.number('预支金额', { number_units: '元', range: '大于等于0', defaultValue: () => 0 }),
    granted: f.number('批准金额', { required: true, number_units: '元', hint: '由主管核定' }),
    ticket: f.text('车票与住宿', { length: '200', hint: '行政人员填写' }),
    report: f.text('出差总结', { length: '500', hint: '返回后填写' }),
  },
  {
    biz: 'office',
    icon: 'airplane',
    functions: { ...readFunctions, create: { ...startFunction, hides: ['granted', 'ticket', 'report'] } },
    columns: ['purpose', 'applicant', 'city', 'from', 'until', 'advance'],
    search: ['applicant', 'city', 'from'],
    extra: { imGroup: true, imMeet: true },
    samples: ({ unit }) =>
      Array.from({ length: sampleCount(unit.id) }, (_, i) => ({
        ...sampleApplicant(unit.id, i + 3),
        purpose: pick(['赴合肥调试设备', '参加上海工业展', '常州供应商审核', '宁波客户回访'], i),
        city: pick(['合肥', '上海', '常州', '宁波'], i),
        vehicle: pick(['高铁', '高铁', '公司车辆', '自驾'], i),
        from: day(i - 4),
        until: day(i - 2),
        advance: pick([3000, 1500, 0, 800], i),
        granted: i < 4 || i === 7 ? pick([3000, 1500, 0, 800], i) : undefined,
        ticket: i < 4 || i === 7 ? '往返高铁二等座，全季酒店两晚' : undefined,
        report: i < 4 ? '按计划完成，问题已逐项关闭。' : undefined,
      })),
  },
)

/** Tickets and advance payment are handled in parallel; at the end the traveller writes a report. */
export const travel = flow(
  travels,
  [
    approve('travel-head', '部门主管审批', departmentHead, { fields: ['granted'] }),
    fork(
      'travel-ready',
      { title: '行程', sequence: [work('travel-ticket', '预订车票与住宿', membersOfDepartments('人力行政部'), { fields: ['ticket'] })] },
      {
        title: '预支',
        when: (record) => record.number('advance') > 0,
        sequence: [work('travel-money', '发放预支款', holdersOfPosts('出纳', '财务主管'))],
      },
    ),
    work('travel-report', '填写出差总结', starter, { fields: ['report'] }),
  ],
  { titleOf: (record) => record.text('purpose') },
)

export const forms = [travels]
export const flows = [travel]
