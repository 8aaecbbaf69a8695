/*
 * Plays a mail server inside one mailbox per world: it lists, counts, reads, sends and answers
 * mails, and looks up contacts. `accountsOf` decides which accounts the caller can reach, and
 * `mailsOf` builds on it for lists, counters and single mails. Accounts without a `person` are
 * shared ones, handled by separate routes for reading and replying. Sending goes through
 * `findSender` and then `send`, which adds copies to the same list that `mailsOf` reads.
 */
import type { MailFolderStat, MailMessage, MailSendRequest } from '../../src/http/groups/mail'
import { findFile } from '../files'
import { ensureFound, paged, refuse, type HandlersFor, type Call } from '../core'
import { contacts, groups } from '../mail/contacts'
import { folders, mailbox, statuses, type Account, type Mail } from '../mail/mailbox'
import { timestamp } from '../sample'
import { decrypt } from '../secrets'

/**
 * A shared account has no owner, so people reach it through `helpers`. The corner mark passes
 * another `unit` to count mails outside the current one.
 */
const accountsOf = (call: Call, unit = call.unit.id): Account[] =>
  mailbox(call.world).accounts.filter((it) => it.unit === unit && (it.person === call.person.id || it.helpers?.includes(call.person.id)))
const ownAccounts = (call: Call) => accountsOf(call).filter(({ person }) => person)

/**
 * A mail with neither date gets an empty text and so sorts last.
 */
const timeOf = ({ receiveDate, sendDate }: Mail) => receiveDate ?? sendDate ?? ''
/**
 * `filter` makes a new array, so sorting leaves the mailbox in its order. The mails themselves are
 * the stored objects, which lets `read` and `replyToMail` change their status for good.
 */
function mailsOf(call: Call, folder?: string, unit?: string): Mail[] {
  const ids = new Set(accountsOf(call, unit).map(({ id }) => id))
  return mailbox(call.world)
    .mails.filter((mail) => ids.has(mail.account) && (!folder || mail.mailType.key === folder))
    .sort((a, b) => timeOf(b).localeCompare(timeOf(a)))
}
/**
 * Takes the internal account id out of the answer by copying the rest.
 */
const toMessage = ({ account: _, ...mail }: Mail): MailMessage => mail

function read(call: Call, isOwn: boolean): MailMessage {
  const mail = ensureFound(
    mailsOf(call).find(({ id }) => id === call.path[0]),
    '邮件不存在',
  )
  // Each of the two detail routes serves one sort of mail, personal or shared, and refuses the
  // other. This comes before the status change, so a refused mail stays unread.
  if (mail.isOwn !== isOwn) refuse('您没有查看该邮件的权限')
  // Only `UNREAD` changes; a mail marked as replied keeps that mark when it is opened again.
  if (mail.status.key === 'UNREAD') mail.status = statuses.READ
  return toMessage(mail)
}

/**
 * The counts cover personal and shared accounts together, and read mails as well as unread ones.
 * The label entry is fixed.
 */
function countFolders(call: Call): MailFolderStat[] {
  const count = (key: string, name: string): MailFolderStat => ({ action: { key, name }, totalCount: mailsOf(call, key).length })
  return [
    count('INBOX', '收件箱'),
    count('SEND', '已发送'),
    count('DRAFTS', '草稿箱'),
    { action: { key: 'LABEL', name: '标签' }, totalCount: 0, labelId: 'ml1', labelTitle: '重要' },
  ]
}

/** Stores the mail in the sent folder and in the inboxes of its recipients on this server. */
function send(call: Call, account: Account): void {
  const { world, person } = call
  const { tos = [], ccs = [], subject = '', htmlContent = '', files = [] } = call.json as Partial<MailSendRequest>
  if (!tos.length) refuse('请填写收件人')
  // Checks the shape only: one `@`, text on both sides and no spaces. A domain without a dot
  // passes.
  const invalidAddress = [...tos, ...ccs].find((address) => !/^[^@\s]+@[^@\s]+$/.test(address))
  if (invalidAddress) refuse(`邮箱地址无效：${invalidAddress}`)
  if (!subject) refuse('请填写主题')
  const { accounts, mails } = mailbox(world)
  // The name is the contact's note or, for an unknown address, the part before the `@`.
  const toPerson = (address: string) => ({
    name: contacts.find((contact) => contact.account === address)?.note ?? address.split('@')[0],
    email: address,
    standardAccount: address,
  })
  const formPerson = { ...toPerson(account.account), name: account.person ? person.name : '澄湖精密商务' }
  const persons = tos.map(toPerson)
  const mail = { subject, htmlContent, annexFiles: files, formPerson, addresseePerson: persons, tosPersons: persons }
  // Runs once per copy, so each has its own id. `isOwn` follows the account that holds the copy: a
  // mail from a shared to a personal account is false for the sender and true for the recipient.
  const mailboxFields = (it: Account) => ({ id: world.newId('mm'), account: it.id, isOwn: Boolean(it.person), originalEmail: it.account })
  mails.push({ ...mail, ...mailboxFields(account), mailType: folders.SEND, status: statuses.READ, sendDate: timestamp() })
  // Goes through accounts rather than addresses, so someone named in both `tos` and `ccs` gets one
  // copy. Addresses without an account here get none.
  for (const recipient of accounts.filter((it) => [...tos, ...ccs].includes(it.account)))
    mails.push({ ...mail, ...mailboxFields(recipient), mailType: folders.INBOX, status: statuses.UNREAD, receiveDate: timestamp() })
}

/**
 * The caller's choice of `accounts` sets who may send: an id outside that list is refused just
 * like a missing one.
 */
function findSender(call: Call, accounts: Account[]): Account {
  const { fromAccountId } = call.json as Partial<MailSendRequest>
  return ensureFound(
    accounts.find(({ id }) => id === fromAccountId),
    '请选择发件邮箱',
  )
}

function replyToMail(call: Call, accounts: Account[]): void {
  const mail = ensureFound(
    mailsOf(call, 'INBOX').find(({ id }) => id === call.path[0]),
    '邮件不存在',
  )
  send(call, findSender(call, accounts))
  // Set after `send`, so that a reply refused for a missing subject, say, leaves the mail's status
  // as it was.
  mail.status = statuses.REPLIED
}

export default {
  'GET /mail/account/list': (call) => ownAccounts(call).map(({ id, account }) => ({ id, account })),
  'POST /mail/account/add': (call) => {
    const { world, unit, person, fields } = call
    const { account = '', imapHost = '', smtpHost = '', imapPort, smtpPort } = fields
    // The password must only be present; the account is stored without it.
    if (!decrypt(fields.password)) refuse('请输入密码')
    // A host needs at least two parts joined by a dot, so `localhost` is refused.
    if (![imapHost, smtpHost].every((host) => /^[\w-]+(\.[\w-]+)+$/.test(host))) refuse('无法连接邮件服务器，请检查域名')
    // Allows 1 to 65535. A missing port becomes `NaN`, which fails both comparisons.
    if (![imapPort, smtpPort].every((port) => Number(port) > 0 && Number(port) < 65536)) refuse('无法连接邮件服务器，请检查端口')
    const { accounts } = mailbox(world)
    // Addresses are unique across all units of the world, as `send` delivers by address alone.
    if (accounts.some((it) => it.account === account)) refuse('该邮箱账号已被添加')
    accounts.push({ id: world.newId('ma'), account, unit: unit.id, person: person.id })
  },
  'GET /mail/message/manage/action/page': (call) => {
    const { action = 'INBOX', mailStatus } = call.fields
    // The status narrows the list but not the folder counts.
    const mails = mailsOf(call, action).filter(({ status }) => !mailStatus || status.key === mailStatus)
    return { mailMessageStatisticsList: countFolders(call), currentMailFolderMessageList: paged(mails.map(toMessage), call.fields) }
  },
  'GET /mail/message/detail/{0}': (call) => read(call, true),
  'GET /mail/message/manage/detail/{0}': (call) => read(call, false),
  'GET /space/getFileName/{0}': ({ world, path: [id] }) => findFile(world, id!)?.name ?? null,
  'GET /mail/address/book/page': ({ fields: { vagueSearch = '', groupId, allLinkman } }) => {
    const list = contacts.filter(
      (it) =>
        (allLinkman === 'true' || it.groupId === groupId) && `${it.note} ${it.account}`.toLowerCase().includes(vagueSearch.toLowerCase()),
    )
    return { mailAddressBookGroupList: groups, currentMailAddressBookList: { aaData: list } }
  },
  'GET /mail/address/book/group/member/list': () =>
    ['', ...groups.map(({ groupId }) => groupId)].map((groupId) => ({
      groupId,
      groupMember: contacts
        .filter((it) => it.groupId === groupId)
        .map(({ mailAddressBookId, note, account }) => ({ mailAddressBookId, note, standardAccount: account })),
    })),
  'GET /mail/account/standard/account': (call) => {
    // A personal account gives null here, even the caller's own.
    const sharedAccount = accountsOf(call).find(({ account, person }) => !person && account === call.fields.account)
    return sharedAccount ? { id: sharedAccount.id, account: sharedAccount.account } : null
  },
  'GET /mail/mobile/getCornerMark/{0}': (call) =>
    mailsOf(call, 'INBOX', call.path[0]).filter(({ status }) => status.key === 'UNREAD').length,
  'POST /mail/message/send': (call) => send(call, findSender(call, ownAccounts(call))),
  'POST /mail/message/reply/{0}': (call) => replyToMail(call, ownAccounts(call)),
  'POST /mail/message/manage/behalf/reply/{0}': (call) =>
    replyToMail(
      call,
      accountsOf(call).filter(({ person }) => !person),
    ),
} satisfies HandlersFor<'mail'>
