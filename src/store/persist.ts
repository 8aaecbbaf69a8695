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
/** Written for others to read; each start makes them anew. */
const notRestored = new Set<keyof State>(['vTabBarData', 'vIMFileMapping'])

const month = 30 * 24 * 3600_000

/** The longest time that any call takes an answer from the cache is a month. */
function freshAnswers(all: State['vCachedGets']): State['vCachedGets'] {
  const fresh = Object.entries(all).filter(([, entry]) => Date.now() - entry?.lastVisitTime < month)
  return Object.fromEntries(fresh.sort(([, a], [, b]) => a.lastVisitTime - b.lastVisitTime).slice(-300))
}

/** The record of the storage as it was last read or written here, and what has changed since: the device is written to once for all changes of a turn. */
let lifeData: Record<string, unknown> = {}
let changed: Record<string, unknown> = {}
let timer: ReturnType<typeof setTimeout> | undefined

/** Credentials lie in the phone's key store, which answers a moment later. An older app left them in the open. */
function restoreCredentials(): State['vEnrolledUsers'] {
  const { vEnrolledUsers: open, ...rest } = lifeData
  const all = { ...(open as State['vEnrolledUsers']) }
  void keystore.get('vEnrolledUsers').then((kept) => {
    Object.assign(all, kept, open)
    return open && keystore.set('vEnrolledUsers', all)
  })
  if (open) storage.set('lifeData', (lifeData = rest))
  return all
}

/** The store as the last run left it. */
export function restoreState(): State {
  const state = createState()
  const stored = storage.get('lifeData')
  lifeData = isRecord(stored) ? stored : {}
  // An older app has kept all of it.
  if (lifeData.vUserInfo) lifeData.vUserInfo = withoutPerson(lifeData.vUserInfo as AccountInfo)
  for (const key of persisted) if (lifeData[key] && !notRestored.has(key)) Object.assign(state, { [key]: lifeData[key] })
  lifeData.vCachedGets = state.vCachedGets = freshAnswers(state.vCachedGets)
  state.vTabBarData = appTabs(state.vMode, Boolean(state.vShowMarket))
  state.vEnrolledUsers = restoreCredentials()
  return state
}

let isToldFull = false

const ownerIn = (kept?: Partial<State> | null) => kept?.vUserInfo?.accountId

function write(): void {
  clearTimeout(timer)
  timer = undefined
  Object.assign(lifeData, changed)
  changed = {}
  // Answers can be asked for again; the login cannot.
  if (storage.set('lifeData', lifeData) || storage.set('lifeData', { ...lifeData, vCachedGets: {} })) return
  // The next start would log in whoever was there before.
  const owner = ownerIn(storage.get('lifeData'))
  if (owner && owner !== ownerIn(lifeData)) storage.remove('lifeData')
  if (isToldFull) return
  isToldFull = true
  toast('存储空间已满，下次打开时可能需要重新登录')
}

/** Of the user's own record only its id, the picture and the state of the certification are needed again; the number of the identity card stays off the device. */
function withoutPerson(account: AccountInfo): AccountInfo {
  const { attributes } = account
  const { id, authState, logoResource } = attributes?.mainIdentity?.orgPerson ?? {}
  if (!authState) return account
  return { ...account, attributes: { ...attributes!, mainIdentity: { orgPerson: { id, authState, logoResource } as PersonRecord } } }
}

let isStopped = false

/** Somebody else's login has taken the place of this one's. */
export const stopKeeping = (): unknown => (isStopped = true)

export function persist(key: keyof State, value: unknown): void {
  if (key === 'vEnrolledUsers') void keystore.set(key, toRaw(value) as State['vEnrolledUsers'])
  if (isStopped || !persisted.has(key)) return
  changed[key] = key === 'vUserInfo' ? withoutPerson(toRaw(value) as AccountInfo) : toRaw(value)
  timer ??= setTimeout(write)
}

onAppState((active) => {
  if (!active && timer !== undefined) write()
})

/** What another tab has kept stays beside what this one changes. */
export function onOtherTabChange(listener: (kept: Partial<State>) => void): void {
  onWrittenElsewhere('lifeData', (stored) => {
    lifeData = isRecord(stored) ? stored : {}
    listener(lifeData)
  })
}
