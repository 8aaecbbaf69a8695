import type { EndpointGroup } from '../endpoints'

export interface MailAnswers {
  getCornerMark: number | null
}

export const mail = {
  gets: [
    ['getAccount', '/mail/account/list'],
    ['getAccountList', '/mail/address/book/page'],
    ['getPage', '/mail/message/manage/action/page'],
    ['detail', '/mail/message/detail/{0}'],
    ['manageDetail', '/mail/message/manage/detail/{0}'],
    ['getSpace', '/space/getFileName/{0}'],
    ['getGroup', '/mail/address/book/group/member/list'],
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
