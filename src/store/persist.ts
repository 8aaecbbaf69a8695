import { toRaw } from 'vue'
import type { AccountInfo, PersonRecord } from '@/http/groups/org'
import { keystore } from '@/shell/keystore'
import { toast } from '@/shell/notices'
import { onWrittenElsewhere, storage } from '@/shell/storage'
import { onAppState } from '@/shell/system'
import { isRecord } from '@/utils/clone'
import { createState, type State } from './state'
import { appTabs } from './tabs'

const persisted = new Set<keyof State>([
  'vUserInfo',
  'vJWT',
  'vJSESSIONID',
  'vUnits',
  'vCurrentUnit',
  'vAggregationMsg',
  'vUserUnitSelectedList',
  'vMode',
  'vTabBarData',
  'vSoterMode',
  'vCachedGets',
  'vQDdebugging',
  'vIdentity4Service',
  'vSigVo',
  'vIMContacts',
  'vSettledTipChecked',
  'vRscueModelRole',
  'vWCurrentEcId',
  'vWRoleList',
  'vIMFileMapping',
  'vmCity',
  'vmHistorySearch',
  'vShowMarket',
])
/** Saved for other readers of the storage; the app sets them at each start. */
const notRestored = new Set<keyof State>(['vTabBarData', 'vIMFileMapping'])

const month = 30 * 24 * 3600_000

/** No request accepts a cached response that is older than a month. */
function recentResponses(all: State['vCachedGets']): State['vCachedGets'] {
  const recent = Object.entries(all).filter(([, entry]) => Date.now() - entry?.lastVisitTime < month)
  return Object.fromEntries(recent.sort(([, a], [, b]) => a.lastVisitTime - b.lastVisitTime).slice(-300))
}

/**
 * The record in the storage as this tab has last read or written it, and the changes since. All changes of one task are written together.
 */
let lifeData: Record<string, unknown> = {}
let changes: Record<string, unknown> = {}
let timer: ReturnType<typeof setTimeout> | undefined

/** Credentials are in the phone's key store, which responds a moment later. Older versions of the app saved them unencrypted. */
function restoreCredentials(): State['vEnrolledUsers'] {
  const { vEnrolledUsers: unencrypted, ...rest } = lifeData
  const all = { ...(unencrypted as State['vEnrolledUsers']) }
  void keystore.get('vEnrolledUsers').then((stored) => {
    Object.assign(all, stored, unencrypted)
    return unencrypted && keystore.set('vEnrolledUsers', all)
  })
  if (unencrypted) storage.set('lifeData', (lifeData = rest))
  return all
}

/** The store as the last run left it. */
export function restoreState(): State {
  const state = createState()
  const stored = storage.get('lifeData')
  lifeData = isRecord(stored) ? stored : {}
  // Older versions of the app saved the whole record.
  if (lifeData.vUserInfo) lifeData.vUserInfo = withoutPerson(lifeData.vUserInfo as AccountInfo)
  for (const key of persisted) if (lifeData[key] && !notRestored.has(key)) Object.assign(state, { [key]: lifeData[key] })
  lifeData.vCachedGets = state.vCachedGets = recentResponses(state.vCachedGets)
  state.vTabBarData = appTabs(state.vMode, Boolean(state.vShowMarket))
  state.vEnrolledUsers = restoreCredentials()
  return state
}

let isFullReported = false

const accountIdIn = (stored?: Partial<State> | null) => stored?.vUserInfo?.accountId

function write(): void {
  clearTimeout(timer)
  timer = undefined
  Object.assign(lifeData, changes)
  changes = {}
  // If the storage is full, drops cached responses: they can be requested again, unlike the login.
  if (storage.set('lifeData', lifeData) || storage.set('lifeData', { ...lifeData, vCachedGets: {} })) return
  // Otherwise, the next start would log in the previous user.
  const owner = accountIdIn(storage.get('lifeData'))
  if (owner && owner !== accountIdIn(lifeData)) storage.remove('lifeData')
  if (isFullReported) return
  isFullReported = true
  toast('存储空间已满，下次打开时可能需要重新登录')
}

/**
 * The app only needs the id, picture and verification status from the user's own record; the identity card number must not be saved on the
 * device.
 */
function withoutPerson(account: AccountInfo): AccountInfo {
  const { attributes } = account
  const { id, authState, logoResource } = attributes?.mainIdentity?.orgPerson ?? {}
  if (!authState) return account
  return { ...account, attributes: { ...attributes!, mainIdentity: { orgPerson: { id, authState, logoResource } as PersonRecord } } }
}

let isStopped = false

/** Another user's login has replaced this one. */
export const stopPersisting = (): unknown => (isStopped = true)

export function persist(key: keyof State, value: unknown): void {
  if (key === 'vEnrolledUsers') void keystore.set(key, toRaw(value) as State['vEnrolledUsers'])
  if (isStopped || !persisted.has(key)) return
  changes[key] = key === 'vUserInfo' ? withoutPerson(toRaw(value) as AccountInfo) : toRaw(value)
  timer ??= setTimeout(write)
}

onAppState((active) => {
  if (!active && timer !== undefined) write()
})

/** Calls `listener` when another tab has saved data, and keeps that data beside this tab's changes. */
export function onOtherTabChange(listener: (stored: Partial<State>) => void): void {
  onWrittenElsewhere('lifeData', (stored) => {
    lifeData = isRecord(stored) ? stored : {}
    listener(lifeData)
  })
}
