import { storage } from '@/shell/storage'
import { accountStorage, type Person } from '@/store/account-storage'

export interface Contact {
  name: string
  phone: string
  /** The region, or the address of the store. */
  address: string
  /** Street and number, or the name of the store. */
  fullAddress: string
  recommender: string
}

export const noContact = (): Contact => ({ name: '', phone: '', address: '', fullAddress: '', recommender: '' })

const keyOf = (isMail: boolean) => `wenla-pwk-${isMail ? 'mail' : 'pickInStore'}-address`
// An earlier version stored them for all accounts on the phone.
for (const isMail of [true, false]) storage.remove(keyOf(isMail))

/** The next reservation starts with this contact. */
export function saveContact(person: Person, contact: Contact, isMail: boolean): void {
  const { name, phone, recommender } = contact
  accountStorage(person).set(keyOf(isMail), isMail ? contact : { name, phone, recommender })
}

export const lastContact = (person: Person, isMail: boolean): Contact => ({
  ...noContact(),
  ...accountStorage(person).get<Partial<Contact>>(keyOf(isMail)),
})
