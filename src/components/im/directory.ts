import { markRaw } from 'vue'
import { loadable, type Loadable } from '@/components/kolt-loadable/loadable'
import { quiet } from '@/http/endpoints'
import type { ImContactsSnapshot } from '@/http/groups/im'
import type { Page } from '@/shell/page'
import type { AccountInfo } from '@/store/records'
import { contactsDatabase } from './contacts-database'
import { distinguishNamesakes } from './people'

/** Shared by all pages; belongs to one account. */
let cachedDirectory: { phone: string; snapshot: ImContactsSnapshot } | undefined

async function readCache(phone: string): Promise<ImContactsSnapshot | undefined> {
  if (cachedDirectory?.phone === phone) return cachedDirectory.snapshot
  const snapshot = await contactsDatabase()
    .then((it) => it.get<ImContactsSnapshot>('listData', phone))
    .catch(() => undefined)
  return snapshot && markRaw(distinguishNamesakes(snapshot))
}

async function writeCache(phone: string, snapshot: ImContactsSnapshot, page: Page): Promise<void> {
  cachedDirectory = { phone, snapshot }
  // Copying thousands of people takes a moment.
  await page.untilIdle()
  await contactsDatabase()
    .then((it) => it.write([['listData', phone, snapshot]]))
    .catch((failure) => console.warn('The directory is not kept on this phone', failure))
}

export interface Directory extends Loadable<ImContactsSnapshot> {
  /** Shows the copy on this phone at once, then updates it. */
  open(): Promise<void>
}

/** The company directory of the logged-in user. The server sends it only if it differs from the copy on this phone. */
export function directoryOf({ $d, $page, vUserInfo }: { $d: HelperObject; $page: Page; vUserInfo: AccountInfo }): Directory {
  const phone = vUserInfo.attributes?.phone ?? ''
  const directory = loadable(async () => {
    const copy = await readCache(phone)
    const response = await $d.api.im.getIMContacts({ md5: copy?.md5, version: 'v2' }, [], quiet)
    if (!response.change) return copy ?? response
    void writeCache(phone, markRaw(distinguishNamesakes(response)), $page)
    return response
  })
  const open = async () => {
    const copy = await readCache(phone)
    if (copy) Object.assign(directory, { value: copy, state: 'ready' })
    await directory.refresh()
  }
  return Object.assign(directory, { open })
}
