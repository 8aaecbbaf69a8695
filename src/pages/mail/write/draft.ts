import { chineseOf } from '@/components/mail/texts'
import type { MailGroupMember, MailMessage, MailSendRequest } from '@/http/groups/mail'
import { test } from '@/utils/checks'

/** Who gets the mail: somebody of the address book or a bare address, which is then its own id. */
export interface Recipient {
  mailAddressBookId: string
  account: string
  note?: string
  /** The address was typed. */
  isInput?: boolean
}

/** The addresses of a text that is typed, or copied with names and links: "张伟 <zhang.wei@example.com>". Nothing when one of them is none. */
export function parseAddresses(text: string): string[] | undefined {
  const entries = text
    .normalize('NFKC')
    .replace(/\p{Cf}/gu, '')
    .replace(/"[^"]*"|mailto:/gi, ' ')
    .split(/[,;、。]/)
  const parts = entries.flatMap((entry) => {
    const words = entry.split(/[\s<>]+/).filter(Boolean)
    return entry.includes('<') && entry.includes('@') ? words.filter((word) => word.includes('@')) : words
  })
  return parts.every(test.email) ? parts : undefined
}
export const toRecipient = (address: string): Recipient => ({ mailAddressBookId: address, account: address })
/** A member of the address book, in contrast to a bare address. */
export const isContact = ({ mailAddressBookId, account, isInput }: Recipient): boolean => !isInput && mailAddressBookId !== account

/** Nobody gets a mail twice. */
export function mergeRecipients(list: readonly Recipient[], more: readonly Recipient[]): Recipient[] {
  const all = [...list]
  const isSame = (one: Recipient, other: Recipient) =>
    one.mailAddressBookId === other.mailAddressBookId || (one.account && one.account.toLowerCase() === other.account?.toLowerCase())
  for (const person of more) if (!all.some((one) => isSame(one, person))) all.push(person)
  return all
}

/** The sender of an answered mail, as the address book knows him. */
export function senderOf({ formPerson }: MailMessage, members: MailGroupMember[]): Recipient | undefined {
  const address = formPerson?.standardAccount || formPerson?.email
  if (!address) return undefined
  const member = members.find(({ standardAccount }) => standardAccount === address)
  return member ? { ...member, account: address } : toRecipient(address)
}

export const wasSentTo = (mail: MailMessage | undefined, account = ''): boolean =>
  [mail?.originalEmail, ...(mail?.tosPersons ?? []).flatMap(({ standardAccount, email }) => [standardAccount, email])].some(
    (address) => address && address.toLowerCase() === account.toLowerCase(),
  )

export interface Draft {
  tos: Recipient[]
  css: Recipient[]
  subject: string
  files: string[]
}

export function toRequest(
  { tos, css, subject, files }: Draft,
  html: string,
  fromAccountId: string | undefined,
  members: MailGroupMember[],
): MailSendRequest {
  const known = new Map(members.map(({ mailAddressBookId, standardAccount }) => [mailAddressBookId, standardAccount]))
  const addressOf = ({ mailAddressBookId, account }: Recipient) => known.get(mailAddressBookId) || account
  const textContent = chineseOf(html)
  return {
    tos: tos.map(addressOf),
    ccs: css.map(addressOf),
    fromAccountId,
    subject,
    htmlContent: html,
    ...(textContent && { textContent }),
    files,
  }
}

/** Without the markup, which the server may have written another way. */
const plainTextOf = (html = '') => html.replace(/<[^>]*>|&#?\w+;|\s+/g, '')

/** Whether a sent mail is the one that was asked for. */
export const isSameMail = (mail: MailMessage, { subject, tos, htmlContent, files }: MailSendRequest): boolean =>
  mail.subject === subject &&
  (mail.addresseePerson ?? []).map(({ standardAccount }) => standardAccount).join() === tos.join() &&
  plainTextOf(mail.htmlContent) === plainTextOf(htmlContent) &&
  (mail.annexFiles ?? []).join() === files.join()
