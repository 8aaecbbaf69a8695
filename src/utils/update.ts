import { dEnv } from '@/edition'
import { envelopeIn } from '@/http/envelope'
import { request } from '@/shell/network'
import { toast } from '@/shell/notices'
import { storage } from '@/shell/storage'
import { system } from '@/shell/system'
import { offerUpdate, type AppUpdate, type UpdateType } from '@/shell/updater'
import { timeFormat } from './datetime'

/** "3.25"; a server may send it as a number. */
type Version = string | number | null

/** The last stored response to the version check. */
export interface UpdateCheckRecord {
  code: number
  msg?: string
  data: {
    needUpdate?: boolean
    /** For all users; without it, nothing is offered. */
    allUpdate?: boolean
    forceUpdate?: boolean
    newVersion?: Version
    /** The new version code. */
    version?: string | number
    url?: string
    /** What is new; spaces separate the lines. */
    mark?: string
  }
  /** Milliseconds since the epoch. */
  lastCheck: number
  /** An update to `actionVersion` was offered. */
  hasAction?: boolean
  actionVersion?: Version
}

const key = 'koltVersionCheck'
const isToday = (time: number) => timeFormat(time) === timeFormat(Date.now())

/** Negative if `a` is the older of two versions like "3.24.04.05". */
export function compareVersions(a?: Version, b?: Version): number {
  const [x, y] = [a, b].map((version) =>
    String(version ?? '')
      .split('.')
      .map((part) => parseInt(part) || 0),
  ) as [number[], number[]]
  const place = Array.from({ length: Math.max(x.length, y.length) }, (_, i) => i).find((i) => (x[i] ?? 0) !== (y[i] ?? 0))
  return place === undefined ? 0 : (x[place] ?? 0) - (y[place] ?? 0)
}

const typeOf = ({ allUpdate, forceUpdate }: UpdateCheckRecord['data']): UpdateType =>
  allUpdate ? (forceUpdate ? 'forcibly' : 'solicit') : 'silent'

/** The update that a stored response requires, if any. */
export function updateOf({ data, ...record }: UpdateCheckRecord, versionCode: number): AppUpdate | undefined {
  if (!data?.needUpdate || (data.version && Number(data.version) <= versionCode)) return undefined
  const updateType = typeOf(data)
  const wasOffered = record.hasAction && record.actionVersion && compareVersions(record.actionVersion, data.newVersion) >= 0
  if (updateType === 'solicit' && isToday(record.lastCheck) && wasOffered) return undefined
  return {
    downloadUrl: data.url ?? '',
    updateType,
    versionCode: data.version ?? '',
    versionName: '',
    versionInfo: (data.mark ?? '').replaceAll(' ', '\n'),
  }
}

async function ask(): Promise<void> {
  const { versionCode: version, platform } = system
  const mobileType = platform === 'android' ? 0 : 1
  const response = await request({
    url: `${dEnv.BASE_URL}/mobileInfo/checkLastVersion/`,
    data: { t: Date.now(), version, newVersion: 1, mobileType },
  }).catch(() => undefined)
  const record = envelopeIn<UpdateCheckRecord['data']>(response?.data)
  if (response?.statusCode !== 200 || record?.code !== 0) return
  const { hasAction, actionVersion } = storage.get<UpdateCheckRecord>(key) ?? {}
  storage.set(key, { ...record, lastCheck: Date.now(), hasAction, actionVersion })
}

/** `doCheck` requests and stores the newest version, `doAction` offers the stored one. */
export async function checkVersion(isManual: boolean, { doCheck, doAction }: { doCheck: boolean; doAction: boolean }): Promise<void> {
  if (doCheck) await ask()
  const record = doAction && storage.get<UpdateCheckRecord>(key)
  const update = record ? updateOf(record, system.versionCode) : undefined
  if (!record || !update) return
  storage.set(key, { ...record, hasAction: true, actionVersion: record.data.newVersion })
  if (update.downloadUrl) await offerUpdate(update)
  else if (isManual) toast('暂无新版本')
}
