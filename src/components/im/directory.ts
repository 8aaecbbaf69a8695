import { markRaw } from 'vue'
import { loadable, type Loadable } from '@/components/kolt-loadable/loadable'
import { quiet } from '@/http/endpoints'
import type { ImContactsSnapshot } from '@/http/groups/im'
import type { Page } from '@/shell/page'
import type { AccountInfo } from '@/store/records'
import { contactsDatabase } from './contacts-database'
import { tellApart } from './people'

/** What lies in memory serves all pages; it belongs to one account. */
let held: { phone: string; snapshot: ImContactsSnapshot } | undefined

async function copyOf(phone: string): Promise<ImContactsSnapshot | undefined> {
  if (held?.phone === phone) return held.snapshot
  const snapshot = await contactsDatabase()
    .then((it) => it.get<ImContactsSnapshot>('listData', phone))
    .catch(() => undefined)
  return snapshot && markRaw(tellApart(snapshot))
}

async function keep(phone: string, snapshot: ImContactsSnapshot, page: Page): Promise<void> {
  held = { phone, snapshot }
  // Thousands of people take their time to be copied.
  await page.untilIdle()
  await contactsDatabase()
    .then((it) => it.write([['listData', phone, snapshot]]))
    .catch((failure) => console.warn('The directory is not kept on this phone', failure))
}

export interface Directory extends Loadable<ImContactsSnapshot> {
  /** Shows the copy of this phone at once, and then what is new. */
  open(): Promise<void>
}

/** The company directory of whoever is logged in. The server sends it only when it differs from the copy of this phone. */
export function directoryOf({ $d, $page, vUserInfo }: { $d: HelperObject; $page: Page; vUserInfo: AccountInfo }): Directory {
  const phone = vUserInfo.attributes?.phone ?? ''
  const directory = loadable(async () => {
    const copy = await copyOf(phone)
    const answer = await $d.api.im.getIMContacts({ md5: copy?.md5, version: 'v2' }, [], quiet)
    if (!answer.change) return copy ?? answer
    void keep(phone, markRaw(tellApart(answer)), $page)
    return answer
  })
  const open = async () => {
    const copy = await copyOf(phone)
    if (copy) Object.assign(directory, { value: copy, state: 'ready' })
    await directory.refresh()
  }
  return Object.assign(directory, { open })
}
