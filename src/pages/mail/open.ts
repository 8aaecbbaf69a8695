import type { MailFolderStat, MailGroup, MailMessage } from '@/http/groups/mail'
import { pages } from '@/shell/pages'

/** The card of a folder on the mail home. */
export interface FolderCard extends MailFolderStat {
  name: string
  menuiD: string
  children?: { key: string; totalCount: number }[]
}

/** With the folder that it was opened from. */
export type OpenedMail = MailMessage & { pageKey: string }
export type AnsweredMail = MailMessage & { code: 'recover' }

const hand = async (address: string, message: string, record?: object) => (await pages.open(address)).emit(message, record)

export const openFolder = (card: FolderCard) => hand('/pages/mail/mail-list/index', 'acceptList', card)
export const openMail = (mail: MailMessage, pageKey: string) =>
  hand('/pages/mail/view-mail/index', 'acceptViewMsg', { ...mail, pageKey } satisfies OpenedMail)
export const writeMail = () => hand('/pages/mail/write/index', 'write')
export const answerMail = (mail: MailMessage) =>
  hand('/pages/mail/write/index', 'acceptWriteMsg', { ...mail, code: 'recover' } satisfies AnsweredMail)
export const openGroup = (group: MailGroup) => hand('/pages/mail/account/group', 'acceptDataFromOpenerPage', group)
