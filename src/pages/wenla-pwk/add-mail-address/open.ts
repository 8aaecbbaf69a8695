import { openWith } from '@/shell/opening'
import type { Contact } from '../contacts'

export interface ContactTask {
  contact: Contact
  isMail: boolean
  /** A stored reservation whose contact is changed. */
  saved?: { functionId: string; dataId: string }
}

export const editContact = ({ contact, isMail, saved }: ContactTask, changed: (contact: Contact) => void) =>
  openWith('/pages/wenla-pwk/add-mail-address/index', {
    query: { isMail, isEdit: Boolean(saved), addressEditFunctionId: saved?.functionId, dataId: saved?.dataId },
    record: { ...contact },
    on: { acceptDataFromOpenedPage: changed },
  })
