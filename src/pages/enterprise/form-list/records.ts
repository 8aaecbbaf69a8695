import { reactive, type ComponentCustomProperties } from 'vue'
import { parseJson } from '@/components/kolt-form/formUtils'
import type { PagedList } from '@/components/kolt-paging/paged-list'
import type { ListRow } from '@/components/records/list-row'
import type { selectionOf } from '@/components/records/selection'
import { unheard } from '@/http/endpoints'
import { refusalOf } from '@/http/envelope'
import type { PageRouter, RecordLoadReply, RecordSaveReply } from '@/http/groups/form'
import type { Line } from '@/shell/events'
import { dialog, showToast } from '@/shell/notices'
import { afterSave } from '@/utils/after-save'
import { sendOnce } from '@/sending/send-once'
import { tellFailure } from '@/utils/telling'
import { openAffair } from '../affair/open'
import { hear, openRecord, type RecordPageParams } from '../form-page/open'
import { change, deletion, updateAtOnce } from './changing'
import { isClosedFor, runsAtOnce, type ListButton, type ListFunction } from './functions'
import type { RecordMenu } from './menu'
import { Viewer } from './viewer'

type Host = Pick<ComponentCustomProperties, '$d' | '$page' | '$pages'>

/** What the user does with the records of a list: there, or on the record page above it. */
export function recordsOf(host: Host, menu: RecordMenu, list: PagedList<ListRow>, selection: ReturnType<typeof selectionOf<ListRow>>) {
  const { bizId = '', serviceId, fromPage } = host.$page.query

  const records = reactive({
    /** The rows may be older than what is stored. */
    isStale: false,
    /** The record that the user has seen or saved last, and looks for in the list. */
    lastId: '',

    async reload(): Promise<void> {
      records.isStale = false
      records.isStale = !(await list.renew())
    },

    run({ actionObj: fn, title }: ListButton, row: ListRow, viewer?: Viewer): void {
      // What stands here is older than what is being stored.
      if (host.$page.look.sending) showToast({ title: '数据渲染中，请稍候!' })
      else if (isClosedFor(fn, row)) showToast({ title: `数据已锁定，「${title}」不可使用` })
      else if (fn.actionName === 'Show') void records.show(fn, row)
      else if (fn.actionName === 'copy') records.create({ copyDataId: row.id, copyFuncId: fn.id }, viewer)
      else if (fn.actionName === 'Delete') void records.remove(fn, [row], viewer)
      else if (fn.actionName === 'Emit') startAffair(fn, row)
      else if (runsAtOnce(fn)) void alone(() => update(fn, row, viewer))
      else records.edit(fn, row, viewer)
    },
    async show(fn: ListFunction, row: ListRow): Promise<void> {
      const page = await open(viewOf(fn, row))
      if (!page) return
      const viewer = new Viewer(page, row, list, (other) => viewOf(fn, other))
      hear(page, {
        shows(id: string) {
          viewer.shows(id)
          records.lastId = id
        },
        newItem: () => records.create({}, viewer),
        operate: ({ button, dataId }: { button: ListButton; dataId: string }) =>
          dataId === viewer.row.id && records.run(button, viewer.row, viewer),
        nextData: () => viewer.step(1),
        upData: () => viewer.step(-1),
      })
    },
    edit(fn: ListFunction, row: ListRow, viewer?: Viewer): void {
      void open({ ...recordOf(fn, row), subFormRowNoVersion: row.subFormRowNoVersion }, viewer)
    },
    /** `more`: the first values of the record, or the one that it is copied from. */
    create(more: Pick<RecordPageParams, 'extElements' | 'copyDataId' | 'copyFuncId'> = {}, viewer?: Viewer): void {
      const { New } = menu.functions
      if (New) void open({ ...recordOf(New), ...more }, viewer)
    },
    async remove(fn: ListFunction, rows: ListRow[], viewer?: Viewer): Promise<void> {
      const content = rows.length > 1 ? `确认删除选中(${rows.length}条)数据?` : '确认删除选中数据？'
      if (await dialog({ content })) await alone(() => remove(fn, rows, viewer))
    },
  })

  /** Each of them finds out itself whether it has arrived. */
  const alone = (work: () => Promise<void>) => sendOnce(host.$page, work, { repeatable: true })

  const storedNow = ({ id }: ListRow) => list.rows.find((row) => row.id === id)

  /** Answers only what the server has done. Of everything else the user is told, and the list shows what is stored. */
  async function send<Reply>(
    fn: ListFunction,
    parameters: object,
    rows: ListRow[],
    isDone: () => boolean | Promise<boolean>,
  ): Promise<{ reply?: Reply } | undefined> {
    try {
      const outcome = await change<Reply>(host, [bizId, fn.id], parameters)
      if (outcome?.refusal === undefined) return outcome
      await refuse(outcome.refusal, rows)
    } catch (failure) {
      await reloadChosen()
      // The server may have done it although its answer got lost.
      if (await isDone()) return {}
      tellFailure(failure)
    }
  }

  /** The record tells by itself: it may have left the list for another reason. */
  async function isGone(row: ListRow): Promise<boolean> {
    const { Show } = menu.functions
    if (!Show || storedNow(row)) return false
    const query = { acture: 'dataShowFunctionFormDef', dataId: row.id, functionId: Show.id }
    return host.$d.api.form.getFormData<RecordLoadReply>(query, [bizId, Show.id], unheard).then(
      ({ formData }) => !formData,
      (failure) => refusalOf(failure).includes('数据不存在'),
    )
  }

  /** What is still there stays chosen. */
  async function reloadChosen(): Promise<void> {
    const chosen = selection.rows
    await records.reload()
    selection.ids = new Set(chosen.filter(storedNow).map(({ id }) => id))
  }

  /** A colleague may have been faster: the user reads which records are gone. */
  async function refuse(refusal: string, rows: ListRow[]): Promise<void> {
    await reloadChosen()
    const gone = rows.filter((row) => !storedNow(row)).map(({ cells }) => cells[0]?.text)
    const content = gone.length ? `${refusal}\n已不在列表中：${gone.join('、')}` : refusal
    await dialog({ content, showCancel: false, confirmText: '知道了' })
  }

  async function remove(fn: ListFunction, rows: ListRow[], viewer?: Viewer): Promise<void> {
    const areGone = async () => (await Promise.all(rows.map(isGone))).every(Boolean)
    if (await send(fn, deletion(fn, rows), rows, areGone)) {
      showToast({ title: '删除成功', type: 'success' })
      list.rows = list.rows.filter((row) => !rows.some(({ id }) => id === row.id))
      void records.reload()
      // By now the user may read another record.
      if (viewer && !storedNow(viewer.row)) viewer.goOn()
    }
  }

  async function update(fn: ListFunction, row: ListRow, viewer?: Viewer): Promise<void> {
    const isDone = () => (storedNow(row)?.version ?? row.version) !== row.version
    // What was sent before without an answer may have been stored.
    if (records.isStale) await records.reload()
    if (records.isStale) return
    const parameters = !isDone() && (await updateAtOnce(host, fn, row))
    const sent = parameters ? await send<RecordSaveReply>(fn, parameters, [row], isDone) : {}
    if (!sent) return
    const { reply } = sent
    const dataId = reply?.formData?.[0]?.id ?? row.id
    const { pageRouter = {} } = parseJson<{ pageRouter?: PageRouter }>(fn.config, {})
    const next = reply ? await afterSave(host, [bizId, fn.id], dataId, reply, pageRouter) : { msg: '数据已更新，请核对' }
    if (next.address) void host.$pages.open(next.address, next.query)
    else showToast(next.msg ? { title: next.msg } : { title: '数据保存成功', type: 'success' })
    await saved(dataId, viewer)
  }

  async function saved(id?: string, viewer?: Viewer): Promise<void> {
    records.lastId = id || records.lastId
    await records.reload()
    viewer?.refresh()
  }

  function open(params: RecordPageParams, viewer?: Viewer): Promise<Line | undefined> {
    return openRecord(params, { refresh: () => records.reload(), saved: (id) => saved(id, viewer) })
  }

  function recordOf(fn: ListFunction, row?: ListRow): RecordPageParams {
    const from = fromPage === 'outer_chain' ? fromPage : 'list'
    const { systemid: systemId } = host.$page.access
    return {
      bizId,
      functionId: fn.id,
      dataId: row?.id,
      fromPage: from,
      systemId,
      serviceId,
      authCode: row?.authCode,
      listFunctionId: menu.functions.List?.id,
    }
  }

  /** A record to read, with what the list lets the user do with it. */
  function viewOf(fn: ListFunction, row: ListRow): RecordPageParams {
    const { New } = menu.functions
    const viewButton = {
      showBtns: menu.buttons.filter(({ actionObj }) => actionObj.actionName !== 'Show' && !isClosedFor(actionObj, row)),
      canNew: Boolean(New),
      newName: New?.showName,
      isPenetrate: Boolean(menu.nextStep),
      isFormList: true,
    }
    return { ...recordOf(fn, row), penetrateElementsMap: menu.penetrates, viewButton }
  }

  function startAffair(fn: ListFunction, { id }: ListRow): void {
    const { createFunctionId: functionId } = parseJson<{ createFunctionId?: string }>(fn.config, {})
    const { systemid } = host.$page.access
    // Its page may lock the record or change it.
    records.isStale = true
    void openAffair({ state: 1, beFrom: 'form', bizId, functionId, level: 1, formDataId: id, systemid, dataLock: true, dataId: id })
  }

  return records
}
