/*
 * Turns a mail into the texts of its list row. The folder decides the view: in 'SEND' a row shows
 * the receivers and the send date, in any other folder the sender and the receive date. Dates are
 * shortened separately, relative to the current day in China time.
 */
import { chineseOf } from '@/components/mail/texts'
import type { MailMessage, MailPerson } from '@/http/groups/mail'
import { reactiveNow, toChinaTime } from '@/shell/clock'
import { datetime } from '@/utils/datetime'

/** A mail, with the texts of its list row. */
export interface MailRow extends MailMessage {
  displayName: string
  displayAddress: string
  time?: string
  /** The first 120 characters of the text. */
  preview: string
}

const joinAddresses = (persons: MailPerson[] = []) => persons.map(({ standardAccount }) => standardAccount).join(',')

/** "09:30" today, "3月5日" on any other day. */
export function formatDate(time = '', now = toChinaTime(reactiveNow())): string {
  const [date = '', clock = ''] = time.split(' ')
  // Drops the last part, so the clock needs seconds: "09:30:12" becomes "09:30", but "09:30" would
  // become "09".
  if (date === datetime.formatDate2Str('yyyy-MM-dd', now)) return clock.split(':').slice(0, -1).join(':')
  // An empty time has no day and gives an empty text.
  const [, month, day] = date.split('-')
  return day ? `${month}月${day}日` : ''
}

export function toRow(mail: MailMessage, folder: string): MailRow {
  const { name = '', email = '' } = mail.formPerson ?? {}
  const isSent = folder === 'SEND'
  const receivers = joinAddresses(mail.addresseePerson)
  return {
    ...mail,
    displayName: isSent ? receivers : name || email,
    displayAddress: isSent ? receivers : `${name}${email && `<${email}>`}`,
    time: isSent ? mail.sendDate : mail.receiveDate,
    preview: chineseOf(mail.htmlContent).slice(0, 120),
  }
}
