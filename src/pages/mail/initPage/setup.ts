/**
 * Describes the fields of the mail account setup as data, in a fixed order, and checks the form of
 * an address.
 */
export const setupFields = [
  { prop: 'imapHost', label: 'imap域名', type: 'text' },
  { prop: 'imapPort', label: 'imap端口', type: 'number' },
  { prop: 'smtpHost', label: 'smtp域名', type: 'text' },
  { prop: 'smtpPort', label: 'smtp端口', type: 'number' },
  { prop: 'account', label: '邮箱账号', type: 'text' },
  { prop: 'password', label: '密码', type: 'password' },
] as const

/**
 * The last part needs 2 to 6 letters.
 */
export const isMailAddress = (text: string): boolean => /^[\w.&*-]+@([a-z\d-]+\.)+[a-z]{2,6}$/i.test(text)
