import { chineseOf } from '@/components/mail/texts'
import type { MailMessage, MailPerson } from '@/http/groups/mail'
import { reactiveNow, toChinaTime } from '@/shell/clock'
import { datetime } from '@/utils/datetime'

/** A mail with what its row shows. */
export interface MailRow extends MailMessage {
  showName: string
  showEmil: string
  time?: string
  /** The beginning of the text. */
  main: string
}

const addresses = (persons: MailPerson[] = []) => persons.map(({ standardAccount }) => standardAccount).join(',')

/** "09:30" today, "3月5日" on any other day. */
export function showDate(time = '', now = toChinaTime(reactiveNow())): string {
  const [date = '', clock = ''] = time.split(' ')
  if (date === datetime.formatDate2Str('yyyy-MM-dd', now)) return clock.split(':').slice(0, -1).join(':')
  const [, month, day] = date.split('-')
  return day ? `${month}月${day}日` : ''
}

export function toRow(mail: MailMessage, folder: string): MailRow {
  const { name = '', email = '' } = mail.formPerson ?? {}
  const isSent = folder === 'SEND'
  const receivers = addresses(mail.addresseePerson)
  return {
    ...mail,
    showName: isSent ? receivers : name || email,
    showEmil: isSent ? receivers : `${name}${email && `<${email}>`}`,
    time: isSent ? mail.sendDate : mail.receiveDate,
    main: chineseOf(mail.htmlContent).slice(0, 120),
  }
}
