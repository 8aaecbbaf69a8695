import { storage } from '@/shell/storage'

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

/** The next reservation starts with the contact of the last one. */
export function keepContact(contact: Contact, isMail: boolean): void {
  const { name, phone, recommender } = contact
  storage.set(keyOf(isMail), isMail ? contact : { name, phone, recommender })
}

export const lastContact = (isMail: boolean): Contact => ({ ...noContact(), ...storage.get<Partial<Contact>>(keyOf(isMail)) })
