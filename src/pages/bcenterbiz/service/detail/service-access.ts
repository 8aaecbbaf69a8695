/*
 * Leads a user from the login check to the menus of a service, as one reactive object that a page
 * can display. `check` loads the account and the candidates, then either starts with the
 * remembered identity or leaves the choice to the user; `enter` subscribes the chosen one if
 * needed. Both end in `startUsing`, which also remembers the identity. They share
 * `trackLatest(access)`, so that an outdated run doesn't overwrite the state of a newer one.
 */
import { logIn } from '@/pages/bcenterbiz/login/index/open'
import { reactive, type ComponentCustomProperties } from 'vue'
import { platformSystemid } from '@/http/common'
import { quiet, type ApiCallOptions } from '@/http/endpoints'
import { ApiError } from '@/http/envelope'
import type { ServiceMenus } from '@/http/groups/service'
import { bus } from '@/shell/events'
import { showToast, toast } from '@/shell/notices'
import { trackLatest } from '@/utils/track-latest'
import { submitOnce } from '@/submit/submit-once'
import { errorText, showError } from '@/utils/show-error'
import { candidatesOf, rememberIdentity, findRemembered, type Candidate } from './identities'

type Host = Pick<ComponentCustomProperties, '$d' | '$page' | '$pages' | '$store'>

export interface Service {
  id: string
  isOnline: boolean
  /** Only for users with a verified real name. */
  needsVerification: boolean
}

const accountOptions: ApiCallOptions = { ...quiet, notLogin: true }

/**
 * The steps until a service can be used.
 *
 *     checking → choosing → using ⟲ another identity
 *         ↘ failed    ↘ (known from the last time) ↗
 *
 * A step that the server rejects changes nothing.
 */
export function createServiceAccess(host: Host, service: Service) {
  const { $d, $page, $store } = host

  // Undefined means "not logged in". With a stored login, a missing response is thrown instead,
  // and `check` ends in "failed".
  const fetchAccount = async () => {
    try {
      return await $d.api.org.authinfo({ t: Date.now() }, [], accountOptions)
    } catch (failure) {
      // Only a response proves that the user isn't logged in.
      if ($store.vJWT && failure instanceof ApiError && failure.hasNoResponse) throw failure
      return undefined
    }
  }

  const findCandidates = async () => {
    const [identities, used] = await Promise.all([
      $d.api.org.getUserMainIdentities({}, [], quiet),
      $d.api.service.getUsedService({}, [], quiet),
    ])
    return candidatesOf(identities, $store.vCurrentUnit.uniqueCode, used, service.id)
  }

  // A private person has no `uniqueCode`; the platform's own id takes its place.
  const fetchMenus = ({ uniqueCode }: Candidate) =>
    $d.api.service.getUserServiceMenuList({ systemid: uniqueCode || platformSystemid }, [service.id], quiet)

  const startUsing = (identity: Candidate, menus: ServiceMenus) => {
    Object.assign(access, { stage: 'using', identity, menus })
    const phone = $store.vUserInfo.attributes?.phone ?? ''
    // Kept per phone number, then per enterprise and service, so accounts on one device don't mix
    // their choices.
    const choices = rememberIdentity($store.vIdentity4Service[phone], $store.vCurrentUnit.uniqueCode, service.id, identity)
    $d.setStore(`vIdentity4Service.${phone}`, choices)
  }

  const access = reactive({
    stage: 'checking' as 'checking' | 'failed' | 'choosing' | 'using',
    failure: '',
    isLoggedIn: false,
    isVerified: false,
    candidates: [] as Candidate[],
    /** The identity in use, or selected to be used. */
    identity: undefined as Candidate | undefined,
    menus: undefined as ServiceMenus | undefined,

    /** A user who has agreed once, with any identity, isn't asked again. */
    get isSubscribed(): boolean {
      return service.isOnline && access.candidates.some(({ isUsed }) => isUsed)
    },

    /** Checks the login, and opens the service at once with the identity of the last time. */
    async check(): Promise<void> {
      const isNewest = trackLatest(access)
      access.stage = 'checking'
      try {
        const account = await fetchAccount()
        const candidates = account ? await findCandidates() : []
        if (!isNewest()) return
        const remembered = findRemembered(
          $store.vIdentity4Service[$store.vUserInfo.attributes?.phone ?? ''],
          $store.vCurrentUnit.uniqueCode,
          service.id,
          candidates,
        )
        // Has to precede `checkCanUse`, which reads these fields. Without a remembered identity
        // the first candidate is preselected.
        Object.assign(access, {
          isLoggedIn: Boolean(account),
          isVerified: account?.attributes?.mainIdentity?.orgPerson?.authState?.key === 0,
          candidates,
          identity: remembered ?? candidates[0],
        })
        if (remembered && service.isOnline && access.checkCanUse()) {
          // A missing response fails the whole check. A rejection is only shown, and with `menus`
          // undefined the user goes on to choose.
          const menus = await fetchMenus(remembered).catch((failure) => {
            if (failure instanceof ApiError && failure.hasNoResponse) throw failure
            if (isNewest()) showError(failure)
          })
          if (!isNewest()) return
          if (menus) return startUsing(remembered, menus)
        }
        access.stage = 'choosing'
      } catch (failure) {
        if (isNewest()) Object.assign(access, { stage: 'failed', failure: errorText(failure) })
      }
    },

    // Not a silent test: it tells the user what is missing.
    checkCanUse(): boolean {
      if (!access.isLoggedIn) {
        // The callback runs later, when the user may already have opened another page.
        const toLogin = () => void ($page.isTop && logIn())
        showToast({ title: '未登录，请先登录', callback: toLogin })
      } else if (service.needsVerification && !access.isVerified) toast('您的账号未实名，无法使用服务')
      else return true
      return false
    },

    /** Subscribes the identity if necessary, and shows its menus. */
    async enter(identity = access.identity): Promise<void> {
      if (!access.checkCanUse() || !identity) return
      const isNewest = trackLatest(access)
      const work = async () => {
        if (!identity.isUsed) {
          await $d.api.service.subscribeForService({}, [service.id, identity.mainIdentityId], quiet)
          // Set before the menus are fetched: if that fails, the next attempt doesn't subscribe
          // again.
          identity.isUsed = true
          bus.emit('refresh-my-info-list', { type: 'services' })
        }
        const menus = await fetchMenus(identity)
        // The subscription stands even if a newer run has taken over; just the display is skipped.
        if (isNewest()) startUsing(identity, menus)
      }
      await submitOnce($page, work, { idempotent: true })
    },
  })
  return access
}

export type ServiceAccess = ReturnType<typeof createServiceAccess>
