/*
 * Builds the accounts and mails of a world. The accounts come first, because sample assigns each
 * mail to one of them and derives the rest from the mail's index: direction, partner, date, status
 * and text. The text comes from a letter template or, for four mails, from a complete HTML
 * document. Building a mail also stores its attachments in the world's files.
 */
import type { MailAccount, MailMessage } from '../../src/http/groups/mail'
import { perWorld, type World } from '../core'
import { people } from '../people'
import { companies, day, timestamp, names, pick } from '../sample'
import { domainOf } from './contacts'
import { documents, letters, type Letter } from './letters'
import { createPdf } from './pdf'

export interface Account extends MailAccount {
  unit: string
  /** The owner's id; missing for a shared account. */
  person?: string
  /** Ids of the people who use a shared account. */
  helpers?: string[]
}

export interface Mail extends MailMessage {
  account: string
}

const cells = (row: string[], tag: string) =>
  row.map((cell) => `<${tag} style="border:1px solid #d5dbe1;padding:6px 10px">${cell}</${tag}>`)
/**
 * The first row becomes the header cells. An empty table still gives an empty header row, thanks
 * to the default.
 */
const toTable = ([head = [], ...rows]: string[][]) =>
  `<table style="border-collapse:collapse"><tr>${cells(head, 'th').join('')}</tr>${rows.map((row) => `<tr>${cells(row, 'td').join('')}</tr>`).join('')}</table>`

const toHtml = ({ text, table: rows }: Letter, name: string, company: string) =>
  `<div><p>您好：</p>${text.map((line) => `<p>${line}</p>`).join('')}${rows ? toTable(rows) : ''}<p>此致<br>${name}<br>${company}</p></div>`

export const statuses = {
  READ: { key: 'READ', name: '已读' },
  UNREAD: { key: 'UNREAD', name: '未读' },
  REPLIED: { key: 'REPLIED', name: '已回复' },
} as const
export const folders = { INBOX: { key: 'INBOX', name: '收件箱' }, SEND: { key: 'SEND', name: '已发送' } } as const

/** 李敏's own accounts, a shared one for business enquiries, and their 60 mails. */
export const mailbox = perWorld((world) => {
  const { persons, units } = people(world)
  // Both lookups must succeed: if the sample people lose this name or the unit its code, reading
  // the id throws and there is no mailbox.
  const person = persons.find(({ name }) => name === '李敏')!.id
  const unit = units.find(({ uniqueCode }) => uniqueCode === 'velomirask')!.id
  const accounts: Account[] = [
    { id: 'ma1', account: 'limin@chenghu.test', unit, person },
    { id: 'ma2', account: 'yunying@chenghu.test', unit, person },
    { id: 'ma3', account: 'shangwu@chenghu.test', unit, helpers: [person] },
  ]
  return { accounts, mails: Array.from({ length: 60 }, (_, i) => sample(world, i, accounts)) }
})

function sample(world: World, i: number, accounts: Account[]): Mail {
  // The shared account is tested first, so i = 17, which meets both conditions, goes there and not
  // to the second account.
  const account = pick(accounts, i % 5 === 2 ? 2 : i % 7 === 3 ? 1 : 0)
  const isSent = i % 6 === 5
  const [name, company] = [pick(names, i * 3), pick(companies, i)]
  const partner = { name, email: `sales${i}@${domainOf(i)}`, standardAccount: `sales${i}@${domainOf(i)}` }
  const ownAddress = { name: account.person ? '李敏' : '澄湖精密商务', email: account.account, standardAccount: account.account }
  // The date without dashes and century, then the index in two digits, which keeps the 60 numbers
  // distinct.
  const number = `CH${day(-i).replaceAll('-', '').slice(2)}${String(i).padStart(2, '0')}`
  // For other indexes indexOf gives -1, so document is undefined and the letter is used below.
  // Index 13 gives the third document. None of the four is a sent mail.
  const document = documents[[3, 8, 13, 18].indexOf(i)]
  const letter = pick(letters, i)(number, day(7 - i))
  // Minutes stay between 10 and 59, so they need no padding: i = 3 gives 13:31, two days back.
  const time = i < 3 ? timestamp(-1, `${18 - i}:${10 + i * 7}`) : timestamp(-Math.ceil(i / 2), `${10 + (i % 8)}:${10 + ((i * 7) % 50)}`)
  // Only one of the two date fields is set, depending on the direction. Mail 8 would count as read
  // by the rule of six but is forced to unread.
  return {
    id: `mm${i + 1}`,
    account: account.id,
    subject: document?.subject ?? letter.subject,
    htmlContent: document?.html ?? toHtml(letter, isSent ? ownAddress.name : name, isSent ? '苏州澄湖精密机械有限公司' : company),
    [isSent ? 'sendDate' : 'receiveDate']: time,
    formPerson: isSent ? ownAddress : partner,
    addresseePerson: [isSent ? partner : ownAddress],
    tosPersons: [isSent ? partner : ownAddress],
    status: i % 6 < 2 || i === 8 ? statuses.UNREAD : i % 6 === 4 ? statuses.REPLIED : statuses.READ,
    mailType: isSent ? folders.SEND : folders.INBOX,
    isOwn: Boolean(account.person),
    annexFiles: document ? [] : (letter.files ?? []).map((file) => createPdf(world, file, [`No. ${number}`, 'Suzhou Chenghu Precision'])),
    originalEmail: account.account,
  }
}
