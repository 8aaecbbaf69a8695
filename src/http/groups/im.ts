import type { EndpointGroup } from '../endpoints'

export interface ChatSignature {
  userSig: string
  appId: string | number
}

export interface ImAnswers {
  getUserSig: ChatSignature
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
