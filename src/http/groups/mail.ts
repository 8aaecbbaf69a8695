import { asList, asRecord, type EndpointGroup } from '../endpoints'

/** A value of an enumeration, and its label. */
export interface NamedKey<Key extends string = string> {
  key: Key
  name: string
}

export interface MailAccount {
  id: string
  /** The address. */
  account: string
}

export interface MailPerson {
  name?: string
  email?: string
  standardAccount?: string
}

export interface MailMessage {
  id: string
  subject?: string
  /** From unknown senders: show it only in a `mail-frame`. */
  htmlContent?: string
  /** "yyyy-MM-dd HH:mm:ss" */
  receiveDate?: string
  sendDate?: string
  formPerson?: MailPerson
  addresseePerson?: MailPerson[]
  tosPersons?: MailPerson[]
  status: NamedKey<'READ' | 'UNREAD' | 'REPLIED'>
  mailType: NamedKey<'INBOX' | 'SEND'>
  /** The mail is in the user's own account, not in one that the user manages for others. */
  isOwn: boolean
  /** File ids. */
  annexFiles?: string[] | null
  originalEmail?: string
}

export interface MailFolderStat {
  action: NamedKey
  totalCount: number
  /** Set if only a part of the folder is counted. */
  statisticsLatitude?: { key: string } | null
  labelId?: string
  labelTitle?: string
}

export interface MailContact {
  mailAddressBookId: string
  /** The name. */
  note: string
  account: string
  groupId?: string
}

export interface MailGroup {
  groupId: string
  groupName: string
}

export interface MailGroupMember {
  mailAddressBookId: string
  standardAccount: string
  note?: string
}

export interface MailSendRequest {
  tos: string[]
  ccs: string[]
  fromAccountId?: string
  subject: string
  htmlContent: string
  textContent?: string
  files: string[]
}

export interface MailResponses {
  getAccount: MailAccount[]
  getAccountList: { mailAddressBookGroupList: MailGroup[]; currentMailAddressBookList: { aaData?: MailContact[] } } | null
  getPage: {
    mailMessageStatisticsList: MailFolderStat[]
    currentMailFolderMessageList: { aaData?: MailMessage[]; iTotalRecords: number }
  }
  detail: MailMessage
  manageDetail: MailMessage
  getSpace: string | null
  getGroup: { groupId: string; groupMember?: MailGroupMember[] }[]
  getstandard: MailAccount | null
  /** How many mails are unread. */
  getCornerMark: number | null
}

export const mail = {
  gets: [
    asList(['getAccount', '/mail/account/list']),
    ['getAccountList', '/mail/address/book/page'],
    ['getPage', '/mail/message/manage/action/page'],
    asRecord(['detail', '/mail/message/detail/{0}']),
    asRecord(['manageDetail', '/mail/message/manage/detail/{0}']),
    ['getSpace', '/space/getFileName/{0}'],
    asList(['getGroup', '/mail/address/book/group/member/list']),
    ['getstandard', '/mail/account/standard/account'],
    ['getCornerMark', '/mail/mobile/getCornerMark/{0}'],
  ],
  posts: [
    ['subfirmMail', '/mail/account/add'],
    ['sendMail', '/mail/message/send'],
    ['manageReply', '/mail/message/manage/behalf/reply/{0}'],
    ['reply', '/mail/message/reply/{0}'],
  ],
} as const satisfies EndpointGroup
