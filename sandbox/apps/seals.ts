/*
 * Defines the seal request form and the flow that handles it. A request begins with startFunction,
 * passes the department head and the operations director, and ends with 用印登记. The form comes first
 * because the flow is built from it. Applicant fields and their sample values both come from the
 * shared applicant module.
 */
import { applicantFields, sampleApplicant, sampleCount, startFunction } from '../flows/applicant'
import { approve, flow, work } from '../flows/flow'
import { holdersOfPosts, membersOfDepartments, departmentHead } from '../flows/assignees'
import * as f from '../forms/fields'
import { form } from '../forms/form'
import { readFunctions } from '../forms/common-functions'
import { companies, day, pick } from '../sample'

/**
 * The samples name these options by text, so a renamed option has to be renamed there too.
 */
const kinds = f.options('seal-kind', ['公章', '合同专用章', '财务专用章', '法定代表人章'])

export const seals = form(
  'seal',
  '用章申请',
  {
    ...applicantFields(),
    subject: f.text('用章事由', { required: true, length: '100' }),
    kinds: f.choices('印章', kinds, { required: true }),
    partner: f.text('对方单位'),
    copies: f.number('文件份数', { required: true, data_rule: '0', number_units: '份', range: '大于0', width: 50, defaultValue: () => 1 }),
    date: f.date('用章日期', { required: true, width: 50, defaultValue: () => day(1) }),
    files: f.attachments('用章文件'),
  },
  {
    biz: 'office',
    icon: 'stamp',
    functions: { ...readFunctions, create: startFunction },
    columns: ['subject', 'kinds', 'applicant', 'partner', 'date'],
    search: ['subject', 'kinds', 'date'],
    // Steps of 3 and 4 through applicants and partners vary the combinations, copies run from 2 to
    // 5, and dates start six days back and rise by one.
    samples: ({ unit }) =>
      Array.from({ length: sampleCount(unit.id) }, (_, i) => ({
        ...sampleApplicant(unit.id, i * 3),
        subject: pick(['年度框架合同用章', '投标文件用章', '资质复印件用章'], i),
        kinds: pick([['合同专用章'], ['公章', '法定代表人章'], ['公章']], i),
        partner: pick(companies, i * 4),
        copies: 2 + (i % 4),
        date: day(i - 6),
      })),
  },
)

/** Shown as a document. The first member of 人力行政部 to handle the last step applies the seal. */
export const seal = flow(
  seals,
  [
    approve('seal-head', '部门主管审批', departmentHead),
    approve('seal-operations', '运营总监审批', holdersOfPosts('运营总监')),
    work('seal-set', '用印登记', membersOfDepartments('人力行政部'), { mode: 'first' }),
  ],
  { titleOf: (record) => record.text('subject'), isDocument: true, isRevocable: true },
)

export const forms = [seals]
export const flows = [seal]
