/*
 * Parts that flow forms share: read-only fields for the applicant, matching sample values, and the
 * function that starts a flow.
 */
import * as f from '../forms/fields'
import { pick } from '../sample'

export const applicantFields = () => ({
  applicant: f.staff('申请人', { readOnly: true, defaultValue: f.callerName, width: 50 }),
  department: f.department('所在部门', { readOnly: true, defaultValue: f.callerDepartment, width: 50 }),
})

/**
 * Entries are "name/department" by unit id.
 */
const staff: Record<string, string[]> = {
  u1001: ['周岚/运营中心', '许家豪/运营中心', '何静/客户服务部', '李敏/运营中心', '王强/仓储部', '杨雪/采购部', '张伟/机加工车间'],
  u1002: ['韦佳/财务部', '戚薇/贸易部', '李敏/财务部'],
}
/**
 * Units without a list use that of u1002. The keys match those of `applicantFields`.
 */
export function sampleApplicant(unit: string, i: number) {
  const [name = '', department = ''] = pick(staff[unit] ?? staff.u1002!, i).split('/')
  return { applicant: [name], department: [department] }
}
/** The number of sample records per form. */
export const sampleCount = (unit: string) => (unit === 'u1001' ? 10 : 2)

export const startFunction = { kind: 'Create', name: '发起' } as const
