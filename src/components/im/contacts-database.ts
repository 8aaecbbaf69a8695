import { Database } from '@/shell/database'

let opened: Promise<Database> | undefined

/** What this phone keeps of people: a table for the directory and one for the user's own remarks, by the accounts' numbers. */
export const contactsDatabase = (): Promise<Database> => (opened ??= Database.open('contacts', ['listData', 'remarks']))

export const remarkOn = async (account: string, phone: string): Promise<string> =>
  (await contactsDatabase().then(
    (it) => it.get<string>('remarks', [account, phone]),
    () => '',
  )) ?? ''

export const keepRemark = async (account: string, phone: string, text: string): Promise<void> =>
  (await contactsDatabase()).write([['remarks', [account, phone], text || undefined]])
