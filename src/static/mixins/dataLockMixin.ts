import { defineComponent } from 'vue'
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
export const dataLockMixin = defineComponent({
  data: () => ({
    /** The remaining time; empty if the page holds no lock. */
    lockText: '',
    stopTicking: undefined as (() => void) | undefined,
    /**
     * A request had no response, so the record may be locked without anyone knowing. The lock must be released, or it would block
     * colleagues.
     */
    mayBeLocked: false,
    pendingRelease: undefined as Promise<void> | undefined,
  }),
  created() {
    retryOnReconnect(
      () => this.mayBeLocked,
      () => this.releaseUncertainLock(),
    )
  },
  onUnload() {
    if (this.mayBeLocked) void this.releaseUncertainLock()
  },
  methods: {
    /** Overridden by the page. */
    lockedRecord(): LockedRecord {
      return { formData: '' }
    },
    async askToLock() {
      if (await dialog({ content: '您是否需要锁定数据（锁定时间为15分钟）？', confirmText: '锁定' })) await this.takeLock()
    },
    async askToUnlock() {
      if (await dialog({ content: '您是否要对当前数据进行解锁？', confirmText: '解锁' })) await this.releaseLock()
    },
    /** Asks before leaving, which releases the lock; the confirmation covers unsaved input too. Returns whether the page stays open. */
    guardLeave(by: BackBy): boolean {
      const { hasUnsaved } = this.$page
      if (!this.lockText || by === 'code' || (by === 'key' && !hasUnsaved)) return false
      void this.askToLeave(hasUnsaved ? '填写的内容还没有保存，离开后会自动解锁，请确认' : '取消后会自动解锁，请确认')
      return true
    },
    async askToLeave(content: string) {
      if (!(await dialog({ content, cancelText: '关闭', isCancelMain: this.$page.hasUnsaved })) || !(await this.releaseLock(true))) return
      this.$page.unsaved.clear()
      this.$page.leave()
    },
    async sendLock(call: 'getLock' | 'addLock' | 'cancelLock', options = noErrorToast) {
      await this.pendingRelease
      await this.$d.api.form[call](this.lockedRecord(), [], options, asJson)
      this.mayBeLocked = false
    },
    async takeLock() {
      try {
        await this.sendLock('getLock')
        if (this.$page.closeSignal.aborted) void this.releaseUncertainLock()
        else this.startLock()
      } catch (failure) {
        showError(failure)
        if (!(failure instanceof ApiError && failure.hasNoResponse)) return
        this.mayBeLocked = true
        void this.releaseUncertainLock()
      }
    },
    async prolongLock() {
      await this.sendLock('addLock').then(this.startLock, showError)
    },
    /** Returns whether the user can go on: a missing response doesn't stop them, nor, if they leave, a missing connection. */
    async releaseLock(isLeaving = false): Promise<boolean> {
      try {
        await this.sendLock('cancelLock', isLeaving ? { ...noErrorToast, timeout: 10_000 } : noErrorToast)
      } catch (failure) {
        const isUnclear = failure instanceof ApiError && (failure.hasNoResponse || (isLeaving && failure.response.code === undefined))
        if (!isUnclear) {
          showError(failure)
          // A user who leaves is stopped only if the login has expired: the lock may have ended already.
          if (!isLeaving || (failure instanceof ApiError && isExpired(failure.response.code!))) return false
        }
        this.mayBeLocked = true
        // When the page closes, `onUnload` does this.
        if (!isLeaving) void this.releaseUncertainLock()
      }
      this.stopLock()
      return true
    },
    releaseUncertainLock(): Promise<void> {
      const markReleased = () => void (this.mayBeLocked = false)
      return (this.pendingRelease = this.$d.api.form
        .cancelLock(this.lockedRecord(), [], background, asJson)
        .then(markReleased, (failure) => {
          if (serverMessageOf(failure)) markReleased()
        }))
    },
    startLock() {
      this.stopLock()
      const startedAt = Date.now()
      let reminded = false
      const tick = () => {
        const text = countdown(startedAt, Date.now())
        if (text === undefined) return this.stopLock()
        this.lockText = text
        if (reminded || Date.now() - startedAt < (lockTime - reminderTime) * 1000) return
        reminded = true
        const content = '当前数据锁定时间仅剩余5分钟，是否继续锁定，确认后剩余锁定时间更新为15分钟'
        this.$page.frame?.showConfirm({ content, confirmText: '继续锁定', cancelText: '关闭', confirm: this.prolongLock })
      }
      tick()
      this.stopTicking = this.$page.every(1000, tick)
    },
    /** Ends only the countdown, not the lock on the server. */
    stopLock() {
      this.stopTicking?.()
      this.stopTicking = undefined
      this.lockText = ''
    },
  },
})
