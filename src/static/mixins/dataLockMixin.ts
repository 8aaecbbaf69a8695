import { defineComponent, reactive, type ComponentCustomProperties } from 'vue'
import { asJson, background, noErrorToast } from '@/http/endpoints'
import { ApiError, isExpired, serverMessageOf } from '@/http/envelope'
import { dialog } from '@/shell/notices'
import type { BackBy } from '@/shell/page'
import { retryOnReconnect } from '@/utils/retry'
import { showError } from '@/utils/show-error'

const lockTime = 15 * 60
const reminderTime = 5 * 60

/** The remaining time, such as "00:14:59"; `undefined` when it is over. */
export function countdown(startedAt: number, now: number): string | undefined {
  const remaining = Math.floor(startedAt / 1000) + lockTime - Math.floor(now / 1000)
  if (remaining < 0) return undefined
  return `00:${[Math.floor(remaining / 60), remaining % 60].map((part) => String(part).padStart(2, '0')).join(':')}`
}

/** The record to lock, as the page has loaded it. */
export interface LockedRecord {
  dataId?: string
  formId?: string
  formData: string
}

/** Locks a record: colleagues can't change it for 15 minutes. */
function recordLock({ $d, $page }: Pick<ComponentCustomProperties, '$d' | '$page'>, lockedRecord: () => LockedRecord) {
  let stopTicking: (() => void) | undefined
  let pendingRelease: Promise<void> | undefined

  const lock = reactive({
    /** Empty if the page holds no lock. */
    remainingTime: '',
    /**
     * A request had no response, so the record may be locked without anyone knowing. The lock must be released, or it would block
     * colleagues.
     */
    mayBeLocked: false,

    async take(): Promise<void> {
      if (await dialog({ content: '您是否需要锁定数据（锁定时间为15分钟）？', confirmText: '锁定' })) await requestLock()
    },
    async release(): Promise<void> {
      if (await dialog({ content: '您是否要对当前数据进行解锁？', confirmText: '解锁' })) await requestRelease()
    },
    /** Asks before leaving, which releases the lock; the confirmation covers unsaved input too. Returns whether the page stays open. */
    guardLeave(by: BackBy): boolean {
      const { hasUnsaved } = $page
      if (!lock.remainingTime || by === 'code' || (by === 'key' && !hasUnsaved)) return false
      void askToLeave(hasUnsaved ? '填写的内容还没有保存，离开后会自动解锁，请确认' : '取消后会自动解锁，请确认')
      return true
    },
    releaseUncertain(): Promise<void> {
      const markReleased = () => void (lock.mayBeLocked = false)
      return (pendingRelease = $d.api.form.cancelLock(lockedRecord(), [], background, asJson).then(markReleased, (failure) => {
        if (serverMessageOf(failure)) markReleased()
      }))
    },
    /** Ends only the countdown, not the lock on the server. */
    stopCountdown(): void {
      stopTicking?.()
      stopTicking = undefined
      lock.remainingTime = ''
    },
  })

  async function askToLeave(content: string): Promise<void> {
    if (!(await dialog({ content, cancelText: '关闭', isCancelMain: $page.hasUnsaved })) || !(await requestRelease(true))) return
    $page.unsaved.clear()
    $page.leave()
  }
  async function send(call: 'getLock' | 'addLock' | 'cancelLock', options = noErrorToast): Promise<void> {
    await pendingRelease
    await $d.api.form[call](lockedRecord(), [], options, asJson)
    lock.mayBeLocked = false
  }
  async function requestLock(): Promise<void> {
    try {
      await send('getLock')
      if ($page.closeSignal.aborted) void lock.releaseUncertain()
      else startCountdown()
    } catch (failure) {
      showError(failure)
      if (!(failure instanceof ApiError && failure.hasNoResponse)) return
      lock.mayBeLocked = true
      void lock.releaseUncertain()
    }
  }
  async function requestExtension(): Promise<void> {
    await send('addLock').then(startCountdown, showError)
  }
  /** Returns whether the user can go on: a missing response doesn't stop them, nor, if they leave, a missing connection. */
  async function requestRelease(isLeaving = false): Promise<boolean> {
    try {
      await send('cancelLock', isLeaving ? { ...noErrorToast, timeout: 10_000 } : noErrorToast)
    } catch (failure) {
      const isUnclear = failure instanceof ApiError && (failure.hasNoResponse || (isLeaving && failure.response.code === undefined))
      if (!isUnclear) {
        showError(failure)
        // A user who leaves is stopped only if the login has expired: the lock may have ended already.
        if (!isLeaving || (failure instanceof ApiError && isExpired(failure.response.code!))) return false
      }
      lock.mayBeLocked = true
      // When the page closes, `onUnload` does this.
      if (!isLeaving) void lock.releaseUncertain()
    }
    lock.stopCountdown()
    return true
  }
  function startCountdown(): void {
    lock.stopCountdown()
    const startedAt = Date.now()
    let reminded = false
    const tick = () => {
      const text = countdown(startedAt, Date.now())
      if (text === undefined) return lock.stopCountdown()
      lock.remainingTime = text
      if (reminded || Date.now() - startedAt < (lockTime - reminderTime) * 1000) return
      reminded = true
      const content = '当前数据锁定时间仅剩余5分钟，是否继续锁定，确认后剩余锁定时间更新为15分钟'
      $page.frame?.showConfirm({ content, confirmText: '继续锁定', cancelText: '关闭', confirm: requestExtension })
    }
    tick()
    stopTicking = $page.every(1000, tick)
  }

  return lock
}

/** For pages with a record that can be locked: adds `lock`. */
export const dataLockMixin = defineComponent({
  data() {
    return { lock: recordLock(this, () => this.lockedRecord!()) }
  },
  created() {
    retryOnReconnect(
      () => this.lock.mayBeLocked,
      () => this.lock.releaseUncertain(),
    )
  },
  onUnload() {
    if (this.lock.mayBeLocked) void this.lock.releaseUncertain()
  },
  methods: {
    /** Overridden by the page. */
    lockedRecord(): LockedRecord {
      return { formData: '' }
    },
  },
})
