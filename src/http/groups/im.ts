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

/** A person in the company directory. The phone number is also the person's id in the chat. */
export interface ImContactPerson {
  name: string
  phone: string
  headUrl?: string
  companyNames?: string[]
  company?: string
  /** Added by the app, if several persons have the same name. */
  department?: string
}

/** By the first letter of the name; "#" for all others. */
export type ImContactLetters = Record<string, ImContactPerson[]>

/** An organisation or a department. */
export interface ImContactNode {
  name: string
  deps?: ImContactNode[]
  persons?: ImContactLetters
}

/** The directory of all organisations that the user belongs to. */
export interface ImContactsSnapshot {
  /** The hash of the content. */
  md5: string
  /** `false`: the content still has the `md5` of the request, and the rest is missing. */
  change: boolean
  orgs?: ImContactNode[]
  persons?: ImContactLetters
}

export interface ImResponses {
  getIMContacts: ImContactsSnapshot
  getUserSig: ChatSignature
  getIMList: { aaData?: Discussion[] }
  getMeetingList: { aaData?: Meeting[] }
  /** `null` if the group is closed. */
  getIMState: { groupId: string } | null
  /** `null` if the meeting is over. */
  getMeetingState: Meeting | null
  /** `null` if the group is dissolved. */
  getGroupInfo: Pick<Discussion, 'isActive' | 'canGetIn' | 'canDelete'> | null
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
