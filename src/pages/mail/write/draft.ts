import { chineseOf } from '@/components/mail/texts'
import type { MailGroupMember, MailMessage, MailSendRequest } from '@/http/groups/mail'
import { test } from '@/utils/checks'

/** A recipient: a contact of the address book, or an address, which is then also the id. */
export interface Recipient {
  mailAddressBookId: string
  account: string
  note?: string
  /** The address was typed. */
  isInput?: boolean
}

/** Parses typed or pasted addresses, also with names and links: "张伟 <zhang.wei@example.com>". Undefined if one is invalid. */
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
export const isContact = ({ mailAddressBookId, account, isInput }: Recipient): boolean => !isInput && mailAddressBookId !== account

/** Adds recipients without duplicates. */
export function mergeRecipients(list: readonly Recipient[], more: readonly Recipient[]): Recipient[] {
  const all = [...list]
  const isSame = (one: Recipient, other: Recipient) =>
    one.mailAddressBookId === other.mailAddressBookId || (one.account && one.account.toLowerCase() === other.account?.toLowerCase())
  for (const person of more) if (!all.some((one) => isSame(one, person))) all.push(person)
  return all
}

/** The sender of the answered mail, as a contact if the address book has one. */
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

/** The server may have changed the markup. */
const plainTextOf = (html = '') => html.replace(/<[^>]*>|&#?\w+;|\s+/g, '')

/** Whether a mail in the sent folder is the submitted one. */
export const isSameMail = (mail: MailMessage, { subject, tos, htmlContent, files }: MailSendRequest): boolean =>
  mail.subject === subject &&
  (mail.addresseePerson ?? []).map(({ standardAccount }) => standardAccount).join() === tos.join() &&
  plainTextOf(mail.htmlContent) === plainTextOf(htmlContent) &&
  (mail.annexFiles ?? []).join() === files.join()
