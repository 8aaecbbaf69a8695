import type { EndpointGroup } from '../endpoints'

export interface ChatSignature {
  userSig: string
  appId: string | number
}

/** A chat group about a record or an affair. */
export interface Discussion {
  groupId: string
  gmtCreate: string
  timeDesc: string
  isActive: boolean
  canGetIn: boolean
  canDelete: boolean
}

export interface Meeting {
  id: string
  imGroupId: string
  gmtCreate: string
  timeDesc: string
  /** 1 while it runs. */
  state: 0 | 1
  /** It is archived and can be replayed. */
  last: boolean
}

export interface ImAnswers {
  getUserSig: ChatSignature
  getIMList: { aaData: Discussion[] }
  getMeetingList: { aaData: Meeting[] }
  /** Nothing when the group is closed. */
  getIMState: { groupId: string } | null
  getMeetingState: Meeting
  getGroupInfo: Pick<Discussion, 'isActive' | 'canGetIn' | 'canDelete'>
  /** The id of the new group. */
  createIMGroup: string
  createMeetingGroup: { meetingId: string; imGroupId: string }
}

export const im = {
  gets: [
    ['getIMList', '/im/groups/list_condition_business'],
    ['getMeetingList', '/im/groups/meetings/business'],
    ['getGroupInfo', '/im/groups/business/{0}/info'],
    ['getMeetingState', '/im/groups/meetings/getActive'],
    ['getIMState', '/im/groups/getActive'],
    ['getIMContacts', '/im/contacts'],
  ],
  posts: [
    ['shareBusinessMsg', '/im/shareBusinessMsg'],
    ['getUserSig', '/im/getUserSig'],
    ['createIMGroup', '/im/groups/business/'],
    ['createMeetingGroup', '/im/groups/meetings/'],
    ['delIMGroupByCreator', '/im/delIMGroupByCreater'],
    ['imComplaint', '/im/complaint'],
  ],
} as const satisfies EndpointGroup
