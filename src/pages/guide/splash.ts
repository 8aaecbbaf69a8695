import { quiet } from '@/http/endpoints'
import { removeSavedFile, saveFile } from '@/shell/files'
import { storage } from '@/shell/storage'
import { fetchPicture } from '@/utils/images'
import { fileAddress } from '@/utils/space'

interface Caller {
  $d: HelperObject
}

const keys = {
  /** The ids of all pictures that were shown. */
  shown: 'cache_img_ids',
  /** When the last one was shown, in seconds. */
  time: 'isNeedShowImgTime',
  /** The picture for the next start, and its id. */
  next: 'judge_image_kolt_1026',
  nextId: 'currentCacheId',
  /** The last shown picture, which can be deleted. */
  old: 'judge_image_shown',
}

const shownIds = (): string[] => {
  const ids = storage.get(keys.shown)
  return Array.isArray(ids) ? ids : []
}

async function fetchNewIds({ $d }: Caller, timeout?: number): Promise<string[]> {
  const response = await $d.api.others.getSplashData({}, [], { ...quiet, timeout }).catch(() => undefined)
  const shown = shownIds()
  return (response?.splashPages ?? []).filter((id) => !shown.includes(id))
}

/** The picture for this start, at most one per hour. Waits at most two seconds for the server. */
export async function takeSplash(caller: Caller): Promise<string> {
  const picture = storage.get<string>(keys.next)
  const now = Date.now() / 1000
  const last = storage.get<number>(keys.time)
  if (!picture || (last && now - last <= 3600)) return ''
  if (!(await fetchNewIds(caller, 2000)).length) return ''
  const id = storage.get<string>(keys.nextId)
  storage.set(keys.shown, [...shownIds(), ...(id ? [id] : [])])
  storage.set(keys.time, now)
  storage.set(keys.old, picture)
  storage.remove(keys.next)
  storage.set(keys.nextId, '')
  return picture
}

/** Downloads the picture for the next start. */
export async function prepareSplash(caller: Caller): Promise<void> {
  try {
    await removeStoredPicture(keys.old)
    const [id] = await fetchNewIds(caller)
    if (!id) return
    const picture = await saveFile(await fetchPicture(fileAddress(id)), 'splash')
    await removeStoredPicture(keys.next)
    storage.set(keys.next, picture)
    storage.set(keys.nextId, id)
  } catch (failure) {
    console.warn('No picture for the next start', failure)
  }
}

async function removeStoredPicture(key: string): Promise<void> {
  const picture = storage.get<string>(key)
  if (!picture) return
  storage.remove(key)
  await removeSavedFile(picture).catch(() => {})
}
