import { Database } from '@/shell/database'

let opened: Promise<Database> | undefined

/** Contacts stored on this phone by the account's phone number: the directory, and the user's remarks on people. */
export const contactsDatabase = (): Promise<Database> => (opened ??= Database.open('contacts', ['listData', 'remarks']))

export const remarkOn = async (account: string, phone: string): Promise<string> =>
  (await contactsDatabase().then(
    (it) => it.get<string>('remarks', [account, phone]),
    () => '',
  )) ?? ''

export const keepRemark = async (account: string, phone: string, text: string): Promise<void> =>
  (await contactsDatabase()).write([['remarks', [account, phone], text || undefined]])
