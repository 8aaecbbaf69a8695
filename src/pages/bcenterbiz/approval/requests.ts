import type { PersonRecord } from '@/http/groups/org'
import type { PendingTaskMessage } from '@/static/mixins/todoMixin'

/** A request that the user accepts or rejects. */
export interface ApprovalRequest extends PendingTaskMessage {
  senderName?: string
  titile?: string
  data?: {
    /** The organisation whose departments and posts are offered. */
    orgId?: string
    postId?: string
    postName?: string
    name?: string
    applyIdentityName?: string
    applyIdentityPhone?: string
    applyIdentityRealNameStatus?: string
    applyIdentityOrgName?: string
    roleName?: string
  }
}

interface RequestType {
  title: string
  /** Shows the applicant's personal record. */
  isPersonal?: boolean
  rows(request: ApprovalRequest, person?: PersonRecord): [label: string, value: string | undefined][]
}

const personRows = (_: ApprovalRequest, person?: PersonRecord): [string, string | undefined][] => [
  ['姓名', person?.name],
  ['性别', person?.sex?.name],
  ['证件类型', person?.licenseType?.name || '身份证'],
  ['证件号码', person?.uniqueCode],
]

export const requestTypes: Record<string, RequestType | undefined> = {
  AFFAIR_BIZ_NAME: { title: '加入组织申请审批', isPersonal: true, rows: personRows },
  RELATION_ORG_BIZ_NAME: {
    title: '关联组织申请审批',
    isPersonal: true,
    rows: (request, person) => [...personRows(request, person), ['关联成为', request.data?.postName]],
  },
  ORG_RELATION_ORG_BIZ_NAME: {
    title: '组织关联申请审批',
    rows: ({ senderName, titile }) => [
      ['申请人', senderName],
      ['标题', titile],
    ],
  },
  BIZ_SERVICE_OUTER_ENT_ROLE_ENTRY: {
    title: '入驻申请审批',
    rows: ({ data }) => [
      ['服务来源', data?.name],
      ['姓名', data?.applyIdentityName],
      ['联系电话', data?.applyIdentityPhone],
      ['实名状态', data?.applyIdentityRealNameStatus],
      ['申请人身份', data?.applyIdentityOrgName],
      ['申请成为', data?.roleName],
    ],
  },
}
