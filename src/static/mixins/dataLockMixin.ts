import { defineComponent } from 'vue'
import { asJson, background, noErrorToast } from '@/http/endpoints'
import { ApiError, isExpired, serverMessageOf } from '@/http/envelope'
import { dialog } from '@/shell/notices'
import type { BackBy } from '@/shell/page'
import { retryOnReconnect } from '@/utils/retry'
import { showError } from '@/utils/show-error'

const lockTime = 15 * 60
const reminder = 5 * 60

/** "00:14:59", or nothing when the time is over. */
export function countdown(startedAt: number, now: number): string | undefined {
  const left = Math.floor(startedAt / 1000) + lockTime - Math.floor(now / 1000)
  if (left < 0) return undefined
  return `00:${[Math.floor(left / 60), left % 60].map((part) => String(part).padStart(2, '0')).join(':')}`
}

/** The record that is locked, as the page has loaded it. */
export interface LockedRecord {
  dataId?: string
  formId?: string
  formData: string
}

/** Keeps a record for its editor: colleagues cannot change it for 15 minutes. */
export const dataLockMixin = defineComponent({
  data: () => ({
    /** The remaining time; empty while the page holds no lock. */
    lockText: '',
    stopTicking: undefined as (() => void) | undefined,
    /** The answer to a lock got lost: nobody shall be shut out by one that nobody knows of. */
    isDoubtful: false,
    clearing: undefined as Promise<void> | undefined,
  }),
  created() {
    retryOnReconnect(
      () => this.isDoubtful,
      () => this.clearDoubt(),
    )
  },
  onUnload() {
    if (this.isDoubtful) void this.clearDoubt()
  },
  methods: {
    /** The page tells which record it is. */
    lockedRecord(): LockedRecord {
      return { formData: '' }
    },
    async askToLock() {
      if (await dialog({ content: '您是否需要锁定数据（锁定时间为15分钟）？', confirmText: '锁定' })) await this.takeLock()
    },
    async askToUnlock() {
      if (await dialog({ content: '您是否要对当前数据进行解锁？', confirmText: '解锁' })) await this.releaseLock()
    },
    /** Leaving gives the record free; tells whether the page is held for the question, which also covers what was typed. */
    guardLeave(by: BackBy): boolean {
      const { hasUnsaved } = this.$page
      if (!this.lockText || by === 'code' || (by === 'key' && !hasUnsaved)) return false
      void this.askToLeave(hasUnsaved ? '填写的内容还没有保存，离开后会自动解锁，请确认' : '取消后会自动解锁，请确认')
      return true
    },
    async askToLeave(content: string) {
      if (!(await dialog({ content, cancelText: '关闭' })) || !(await this.releaseLock(true))) return
      this.$page.unsaved.clear()
      this.$page.leave()
    },
    async sendLock(call: 'getLock' | 'addLock' | 'cancelLock', options = noErrorToast) {
      await this.clearing
      await this.$d.api.form[call](this.lockedRecord(), [], options, asJson)
      this.isDoubtful = false
    },
    async takeLock() {
      try {
        await this.sendLock('getLock')
        if (this.$page.closeSignal.aborted) void this.clearDoubt()
        else this.startLock()
      } catch (failure) {
        showError(failure)
        if (!(failure instanceof ApiError && failure.hasNoResponse)) return
        this.isDoubtful = true
        void this.clearDoubt()
      }
    },
    async prolongLock() {
      await this.sendLock('addLock').then(this.startLock, showError)
    },
    /** Whoever gives the record free need not wait for a lost answer, nor for a connection when he leaves. Tells whether he may go on. */
    async releaseLock(isLeaving = false): Promise<boolean> {
      try {
        await this.sendLock('cancelLock', isLeaving ? { ...noErrorToast, timeout: 10_000 } : noErrorToast)
      } catch (failure) {
        const isUnclear = failure instanceof ApiError && (failure.hasNoResponse || (isLeaving && failure.response.code === undefined))
        if (!isUnclear) {
          showError(failure)
          // Who has no lock any more is held only where his login has ended.
          if (!isLeaving || (failure instanceof ApiError && isExpired(failure.response.code!))) return false
        }
        this.isDoubtful = true
        // The page that closes sees to it itself.
        if (!isLeaving) void this.clearDoubt()
      }
      this.stopLock()
      return true
    },
    clearDoubt(): Promise<void> {
      const answered = () => void (this.isDoubtful = false)
      return (this.clearing = this.$d.api.form.cancelLock(this.lockedRecord(), [], background, asJson).then(answered, (failure) => {
        if (serverMessageOf(failure)) answered()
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
        if (reminded || Date.now() - startedAt < (lockTime - reminder) * 1000) return
        reminded = true
        const content = '当前数据锁定时间仅剩余5分钟，是否继续锁定，确认后剩余锁定时间更新为15分钟'
        this.$page.frame?.showConfirm({ content, confirmText: '继续锁定', cancelText: '关闭', confirm: this.prolongLock })
      }
      tick()
      this.stopTicking = this.$page.every(1000, tick)
    },
    /** Ends the countdown; the server hears nothing. */
    stopLock() {
      this.stopTicking?.()
      this.stopTicking = undefined
      this.lockText = ''
    },
  },
})
