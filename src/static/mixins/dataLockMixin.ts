import { defineComponent } from 'vue'
import { asJson, unheard, untold } from '@/http/endpoints'
import { CallError, refusalOf } from '@/http/envelope'
import type { BackBy } from '@/shell/page'
import { askAgain } from '@/utils/ask-again'
import { tellFailure } from '@/utils/telling'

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
    releasing: undefined as Promise<void> | undefined,
  }),
  created() {
    askAgain(
      () => this.isDoubtful,
      () => this.release(),
    )
  },
  onUnload() {
    if (this.isDoubtful) void this.release()
  },
  methods: {
    /** The page tells which record it is. */
    lockedRecord(): LockedRecord {
      return { formData: '' }
    },
    askToLock() {
      this.askLock('您是否需要锁定数据（锁定时间为15分钟）？', '锁定', '取消', 'getLock', () => this.startLock())
    },
    askToUnlock() {
      this.askLock('您是否要对当前数据进行解锁？', '解锁', '取消', 'cancelLock', () => this.stopLock())
    },
    /** Leaving gives the record free; tells whether the page is held for the question, which also covers what was typed. */
    guardLeave(by: BackBy): boolean {
      const { hasUnsaved } = this.$page
      if (!this.lockText || by === 'code' || (by === 'key' && !hasUnsaved)) return false
      const content = hasUnsaved ? '填写的内容还没有保存，离开后会自动解锁，请确认' : '取消后会自动解锁，请确认'
      const leave = () => {
        this.stopLock()
        this.$page.unsaved.clear()
        this.$page.leave()
      }
      this.askLock(content, '确认', '关闭', 'cancelLock', leave, true)
      return true
    },
    askLock(
      content: string,
      confirmText: string,
      cancelText: string,
      call: 'getLock' | 'cancelLock' | 'addLock',
      done: () => void,
      isLeaving = false,
    ) {
      const confirm = async () => {
        await this.releasing
        try {
          await this.$d.api.form[call](this.lockedRecord(), [], isLeaving ? { ...untold, timeout: 10_000 } : untold, asJson)
          this.isDoubtful = false
          if (call === 'getLock' && this.$page.closed.aborted) return void this.release()
          done()
        } catch (failure) {
          const isUnclear = failure instanceof CallError && (failure.isLost || (isLeaving && failure.answer.code === undefined))
          // Whoever gives the record free need not wait for it.
          if (!isUnclear || call !== 'cancelLock') tellFailure(failure)
          if (!isUnclear || call === 'addLock') return
          this.isDoubtful = true
          if (call === 'cancelLock') done()
          if (!isLeaving) void this.release()
        }
      }
      this.$page.frame?.showConfirm({ content, confirmText, cancelText, confirm })
    },
    release(): Promise<void> {
      const answered = () => void (this.isDoubtful = false)
      return (this.releasing = this.$d.api.form.cancelLock(this.lockedRecord(), [], unheard, asJson).then(answered, (failure) => {
        if (refusalOf(failure)) answered()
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
        this.askLock(content, '继续锁定', '关闭', 'addLock', () => this.startLock())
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
