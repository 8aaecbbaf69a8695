/*
 * Gathers the ways to open the mail pages. Each page API ties a page's path to the type of the
 * data handed to it, and the small functions below build that data. The editor can be opened in
 * two ways: empty, or with a mail to answer.
 */
import type { MailFolderStat, MailGroup, MailMessage } from '@/http/groups/mail'
import { definePageApi } from '@/shell/page-api'
import { pages } from '@/shell/pages'

/** The card of a folder on the mail home page. */
export interface FolderCard extends MailFolderStat {
  name: string
  menuiD: string
  children?: { key: string; totalCount: number }[]
}

/** `pageKey`: the folder that it was opened from. */
export type OpenedMail = MailMessage & { pageKey: string }
export type AnsweredMail = MailMessage & { code: 'recover' }

export const mailFolder = definePageApi<FolderCard>('/pages/mail/mail-list/index', 'acceptList')
/**
 * The second type parameter declares the events the page can send back; `openMail` passes the
 * handler for `read`.
 */
export const mailView = definePageApi<OpenedMail, { read: void }>('/pages/mail/view-mail/index', 'acceptViewMsg')
export const mailEditor = definePageApi<AnsweredMail>('/pages/mail/write/index', 'acceptWriteMsg')
export const mailGroup = definePageApi<MailGroup>('/pages/mail/account/group', 'acceptDataFromOpenerPage')

export const openFolder = (card: FolderCard) => mailFolder.open(card)
export const openMail = (mail: MailMessage, pageKey: string, read: () => void) => mailView.open({ ...mail, pageKey }, { read })
export const writeMail = () => pages.open('/pages/mail/write/index')
/**
 * `code` goes on a copy, so the caller's mail stays unchanged.
 */
export const answerMail = (mail: MailMessage) => mailEditor.open({ ...mail, code: 'recover' })
export const openGroup = (group: MailGroup) => mailGroup.open(group)
