/*
 * Opens the page for editing a contact and hands the result back through the page's event.
 */
import { definePageApi } from '@/shell/page-api'
import type { Contact } from '../contacts'

export interface ContactTask {
  contact: Contact
  isMail: boolean
  /** The stored reservation whose contact is changed. */
  saved?: { functionId: string; dataId: string }
}

export const contactPage = definePageApi<Contact, { acceptDataFromOpenedPage: Contact }>('/pages/wenla-pwk/add-mail-address/index')

/**
 * The page gets a copy, so the caller's contact stays as it is until `onChanged`. Without `saved`,
 * `isEdit` is false and the ids stay undefined.
 */
export const editContact = ({ contact, isMail, saved }: ContactTask, onChanged: (contact: Contact) => void) =>
  contactPage.open(
    { ...contact },
    { acceptDataFromOpenedPage: onChanged },
    { isMail, isEdit: Boolean(saved), addressEditFunctionId: saved?.functionId, dataId: saved?.dataId },
  )
