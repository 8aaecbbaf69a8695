import { nextTick, type ComponentCustomProperties, type ComponentPublicInstance } from 'vue'
import { parseSubmitResult } from '@/components/kolt-form/formUtils'
import type { SentRecord } from '@/components/kolt-form/sent-record'
import { ApiError, isRecordDeleted, serverMessageOf } from '@/http/envelope'
import type { RecordSaveReply } from '@/http/groups/form'
import { bus } from '@/shell/events'
import { showToast, toast } from '@/shell/notices'
import { submitOnce } from '@/submit/submit-once'
import { afterSave } from '@/utils/after-save'
import type { OpenedRecord } from './record'
import { collectRecord } from './save-target'
import { trackedInput } from './tracking'

type Host = Pick<ComponentCustomProperties, '$d' | '$page' | '$pages' | 'vCurrentUnit'> & Pick<ComponentPublicInstance, '$watch'>

/** What the user enters into a record. It is saved once, then the next page of the function opens. */
export function recordInput(host: Host, record: OpenedRecord, stopLock: () => void) {
  const { $page, $pages } = host
  const { form } = record
  const input = trackedInput(host, record)
  /** A code scanned while the record was being saved. */
  let nextCode = ''
  /** The page only shows a message before it closes. */
  let isClosing = false

  /**
   * After a save, the page stays open with the record or an empty form. If a scan in the list has created the record, the page closes, and the
   * list opens the next one.
   */
  const staysOpen = () => record.router.pageSaveType === 'REFRESH' && !record.params.extElements

  /** `proceed`: the user has confirmed the server's warnings. */
  async function save(proceed = false): Promise<void> {
    if (input.isBusy || input.isSaved || input.isRecordDeleted) return
    input.isBusy = true
    let reply: RecordSaveReply | undefined
    const send = async () => {
      reply = await submit(proceed)
      // Only now, so that a page that the user leaves until then reappears, too.
      if (!reply) $page.showAgain()
    }
    // `saver` handles lost responses.
    await submitOnce($page, send, { idempotent: true })
    if (!reply || (await handleSaved(reply))) input.isBusy = false
  }

  async function submit(proceed: boolean): Promise<RecordSaveReply | undefined> {
    await nextTick()
    if (!(await form()!.check())) return
    const sent = collectRecord(record)
    input.isSubmitting = true
    try {
      return await input.saver!.send(sent, proceed)
    } catch (failure) {
      if (!(failure instanceof ApiError) || failure.isReported || failure.response.code === undefined) throw failure
      await handleRefusal(failure, sent)
    } finally {
      input.isSubmitting = false
    }
  }

  async function handleRefusal({ response }: ApiError, sent: SentRecord): Promise<void> {
    const { frame } = $page
    let warning = ''
    let refusal = ''
    parseSubmitResult(response, { onConfirm: (text) => (warning = text), onError: (text) => (refusal = text) })
    if (isRecordDeleted(refusal)) return form()!.remoteChanges.reportDeleted()
    if (refusal) {
      frame?.toastError(refusal)
      return void record.reloadIfRedefined()
    }
    const newer = await input.saver!.newerThan(sent.record).catch((failure): undefined => {
      // Without a response there may be a newer version, which the user's totals must not overwrite.
      if (!serverMessageOf(failure)) throw failure
    })
    const confirm = () => {
      if (newer) form()!.remoteChanges.merge(newer)
      // The server checks the merged record again, with its other warnings.
      void save(!newer)
    }
    // Otherwise 继续 would seem to have had no effect.
    const newerHint = newer && form()!.remoteChanges.rowVersions && '刚才又有其他人保存了新的修改'
    const content = [newerHint, warning, newer && form()!.remoteChanges.describeConflicts(newer)].filter(Boolean).join('\n')
    frame?.showConfirm({ content, confirmText: '继续', cancelText: '暂不提交', confirm })
  }

  /** `false`: the save button stays busy until the page closes. */
  async function handleSaved(reply: RecordSaveReply): Promise<boolean> {
    const { extParam, router } = record
    stopLock()
    input.changes = undefined
    input.isSaved = true
    const dataId = reply.formData?.[0]?.id ?? extParam.dataId
    $page.opener.emit('saved', dataId)
    // After a browser reload, the opener no longer listens.
    if (!$page.opener.hasListener) bus.emit('recordsChanged')
    const close = () => $page.leave()
    if ($page.isTop && nextCode) $page.opener.emit('scanned', nextCode)
    const next = $page.isTop && (await afterSave(host, [extParam.bizId, extParam.functionId], dataId, reply, router))
    if (next && next.address && (await $pages.redirect(next.address, next.query).catch(() => undefined))) {
      // The page of the next step doesn't report this save.
      if (!next.query) showToast({ title: '数据保存成功', type: 'success' })
      return false
    }
    // If the user has left the page, no next page opens.
    if (!next || !$page.isTop) {
      showToast({ title: reply.outPageAlert || '数据保存成功', type: 'success', callback: close })
      return false
    }
    const msg = next.address ? '数据已保存，下一步没有打开' : next.msg
    if (msg) toast(msg)
    else if (staysOpen()) {
      toast('数据保存成功')
      // Without its new version it could not be saved again.
      if (!(await record.reload())) Object.assign(record, { state: 'failed', failure: '数据已保存，但没有重新加载成功' })
    } else {
      isClosing = true
      showToast({ title: '数据保存成功', type: 'success', duration: 1000, callback: close })
    }
    return true
  }

  /** A code scanned after a tap on 保存 belongs to the next record, which the list opens when this page closes. */
  function handleScannedCode(code: string): void {
    // The user has left the page while it was saving: the code belongs to the visible page.
    if (!$pages.stack.includes($page)) return
    const isNext = (input.isBusy && !staysOpen()) || isClosing
    if (isNext && !nextCode) {
      nextCode = code
      if (input.isSaved && $page.isTop) $page.opener.emit('scanned', code)
    } else if (!isNext || code !== nextCode) {
      input.startTracking()
      const isHandled = !$page.isTop || form()?.visibleWhileScanning.value
      if (!isHandled) toast(`这里没有开始扫码，${code}没有录入`)
    }
  }

  return Object.assign(input, { save, handleScannedCode })
}
