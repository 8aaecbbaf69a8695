/*
 * Defines the leave request and its workflow. The department head decides first, then the number
 * of days selects a branch, and the HR step at the end only takes note. Both branches lead to that
 * last step, and the shorter one adds no approval on the way.
 */
import { applicantFields, sampleApplicant, sampleCount, startFunction } from '../flows/applicant'
import { approve, flow, fork, read } from '../flows/flow'
import { holdersOfPosts, departmentHead } from '../flows/assignees'
import * as f from '../forms/fields'
import { form, type RecordReader } from '../forms/form'
import { readFunctions } from '../forms/common-functions'
import { day, pick } from '../sample'

const kinds = f.options('leave-kind', ['年假', '事假', '病假', '产检假', '调休'])

/**
 * The days are entered by hand and not calculated from the two dates, so that half days are
 * possible. The workflow looks only at this number.
 */
export const leaves = form(
  'leave',
  '请假申请',
  {
    ...applicantFields(),
    kind: f.choice('请假类型', kinds, { required: true, mode: '平铺模式' }),
    from: f.date('开始日期', { required: true, width: 50, defaultValue: () => day(1) }),
    until: f.date('结束日期', { required: true, width: 50, defaultValue: () => day(1) }),
    days: f.number('请假天数', { required: true, data_rule: '1', number_units: '天', range: '大于0', defaultValue: () => 1 }),
    reason: f.text('请假事由', { required: true, length: '200' }),
    substitute: f.staff('工作交接人'),
    files: f.attachments('证明材料'),
  },
  {
    biz: 'office',
    icon: 'calendar-blank',
    functions: { ...readFunctions, create: startFunction },
    columns: ['applicant', 'kind', 'days', 'from', 'until', 'reason'],
    search: ['applicant', 'kind', 'from'],
    // The lists for kind, days, end date and reason belong together by position, so they must keep
    // the same length and order. For example, the first entry is 3 days long and ends 2 days after
    // its start, as both dates count.
    samples: ({ unit }) =>
      Array.from({ length: sampleCount(unit.id) }, (_, i) => ({
        ...sampleApplicant(unit.id, i + 5),
        kind: pick(['年假', '事假', '产检假', '年假', '病假'], i),
        days: pick([3, 0.5, 1, 5, 2], i),
        from: day(i - 5),
        until: day(i - 5 + pick([2, 0, 0, 4, 1], i)),
        reason: pick(['陪家人出行', '办理房产手续', '产前检查', '回老家探亲', '感冒发热，遵医嘱休息'], i),
        substitute: [unit.id === 'u1001' ? pick(['施雨桐', '苗青', '吕海波'], i) : '喻伟民'],
      })),
  },
)

/**
 * Exactly 3 days is not long, while 3.5 is. The second branch negates this same test, so that one
 * and only one branch fits each request.
 */
const isLong = (record: RecordReader) => record.number('days') > 3

/** More than 3 days also need the general manager's approval. */
export const leave = flow(
  leaves,
  [
    approve('leave-head', '部门主管审批', departmentHead),
    fork(
      'leave-length',
      { title: '3 天以上', when: isLong, sequence: [approve('leave-boss', '总经理审批', holdersOfPosts('总经理'))] },
      { title: '3 天及以内', when: (record) => !isLong(record), sequence: [] },
    ),
    read('leave-file', '人事备案', holdersOfPosts('人事主管')),
  ],
  { titleOf: (record) => `${record.text('kind')} ${record.number('days')} 天`, isRevocable: true },
)

export const forms = [leaves]
export const flows = [leave]
