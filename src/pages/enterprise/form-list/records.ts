/*
 * Carries out what a user does with list records, whether from the list itself or from a record
 * page above it. Buttons are dispatched by action name: some open a page, others submit a change.
 * Each change takes one path: it is sent through a single-submission helper, checked against the
 * server if the response is lost, and then reported as stored or refused. The shared reactive
 * state says whether the rows may be outdated and which record was seen last. Code that compares
 * rows with the server reloads the list first, because an up-to-date list serves as the source of
 * truth.
 */
import { reactive, type ComponentCustomProperties } from 'vue'
import { parseJson, readSettings } from '@/components/kolt-form/formUtils'
import type { PagedList } from '@/components/kolt-paging/paged-list'
import type { ListRow } from '@/components/records/list-row'
import { background } from '@/http/endpoints'
import { isRecordDeleted, serverMessageOf } from '@/http/envelope'
import type { PageRouter, RecordLoadReply, RecordSaveReply } from '@/http/groups/form'
import type { PagePort } from '@/shell/events'
import { dialog, showToast, toast } from '@/shell/notices'
import { afterSave } from '@/utils/after-save'
import type { MapPickupValue } from '@/utils/map-service'
import { ifUnchanged } from '@/submit/if-unchanged'
import type { Check } from '@/submit/submit-and-verify'
import { submitOnce } from '@/submit/submit-once'
import { openAffair } from '../affair/open'
import { subscribe, openRecord, type RecordPageParams } from '../form-page/open'
import { changeRecords, toDeletionParameters, locateIfRequired, toAutoUpdateParameters } from './change-records'
import { isBlockedByLock, isAutoFunction, type ListButton, type ListFunction } from './functions'
import type { RecordMenu } from './menu'
import { Viewer } from './viewer'

type Host = Pick<ComponentCustomProperties, '$d' | '$page' | '$pages'>

/**
 * `by` is the function that creates the record; without it, the menu's own New function is used.
 */
interface NewRecord extends Pick<RecordPageParams, 'extElements' | 'copyDataId' | 'copyFuncId'> {
  by?: ListFunction
}

/** The most names that a confirmation lists. */
const maxNames = 6
/**
 * Takes the text of each row's first cell. A row without such text adds nothing, so texts "A", ""
 * and "B" give "A、B".
 */
const namesOf = (rows: ListRow[]) => rows.flatMap(({ cells }) => cells[0]?.text || []).join('、')

/** What the user does with the records of a list, there or on the record page above it. */
export function recordActions(host: Host, menu: RecordMenu, list: PagedList<ListRow>, chosen: { ids: Set<string> }) {
  const { bizId = '', serviceId, fromPage } = host.$page.query

  const records = reactive({
    /** The server may have newer records. */
    isStale: false,
    /** The record last viewed or saved, to which the list scrolls. */
    lastId: '',
    /** A code scanned while the record was being saved or its page closed. */
    pendingCode: '',

    async reload(): Promise<void> {
      records.isStale = false
      // A reload without success leaves the rows marked as stale, so `readStored` then asks the
      // server instead of trusting them.
      records.isStale = !(await list.reloadPages())
    },

    // Order matters: a running submission and a lock are ruled out before any action starts.
    // Whatever matches no named action and is not automatic falls through to `edit`. The viewer is
    // handed on so that the page above the list can follow the result; Show opens a page with a
    // viewer of its own.
    run({ actionObj: fn, title }: ListButton, row: ListRow, viewer?: Viewer): void {
      // The row is older than the change that is being submitted.
      if (host.$page.state.submitting) toast('数据渲染中，请稍候!')
      else if (isBlockedByLock(fn, row)) toast(`数据已锁定，「${title}」不可使用`)
      else if (fn.actionName === 'Show') void records.show(fn, row)
      else if (fn.actionName === 'copy') records.create({ copyDataId: row.id, copyFuncId: fn.id }, viewer)
      else if (fn.actionName === 'Delete') void records.remove(fn, [row], viewer)
      else if (fn.actionName === 'Emit') startAffair(fn, row)
      else if (isAutoFunction(fn)) void submitUpdate(fn, row, viewer)
      else records.edit(fn, row, viewer)
    },
    async show(fn: ListFunction, row: ListRow): Promise<void> {
      const page = await openRecordPage(toViewParams(fn, row))
      if (!page) return
      // The callback builds the page parameters anew for each row, since the offered buttons
      // depend on that row's lock.
      const viewer = new Viewer(page, row, list, (other) => toViewParams(fn, other))
      subscribe(page, {
        recordShown(record: { id: string; version?: number }) {
          // In the list, the buttons then act on the record viewed last.
          if (chosen.ids.delete(viewer.row.id)) chosen.ids.add(record.id)
          // Must come after the swap of the chosen ids, which needs `viewer.row` to be the
          // previous record still. With 7 chosen and a step from 7 to 8, the choice becomes 8; if
          // 7 wasn't chosen, the choice stays as it is.
          viewer.updateShownRow(record)
          records.lastId = record.id
        },
        newItem: () => records.create({}, viewer),
        // A button press counts only for the record that the viewer holds now; one that carries
        // another id is ignored.
        operate: ({ button, dataId }: { button: ListButton; dataId: string }) =>
          dataId === viewer.row.id && records.run(button, viewer.row, viewer),
        nextData: () => viewer.step(1),
        upData: () => viewer.step(-1),
      })
    },
    edit(fn: ListFunction, row: ListRow, viewer?: Viewer): void {
      // Checked here too, because `edit` can be called without going through `run`.
      if (isBlockedByLock(fn, row)) return toast(`数据已锁定，「${fn.showName ?? ''}」不可使用`)
      const { version, subFormRowNoVersion } = row
      void openRecordPage({ ...toRecordParams(fn, row), version, subFormRowNoVersion }, viewer)
    },
    /** `more`: the initial values, or the record to copy. */
    create({ by = menu.functions.New, ...more }: NewRecord = {}, viewer?: Viewer): void {
      // Does nothing if the menu has no New function. A copy also opens with New, while
      // `copyFuncId` names the function whose button was pressed.
      if (by) void openRecordPage({ ...toRecordParams(by), ...more }, viewer)
    },
    async remove(fn: ListFunction, rows: ListRow[], viewer?: Viewer): Promise<void> {
      const confirmation = rows.length > 1 ? `确认删除选中(${rows.length}条)数据?` : '确认删除选中数据？'
      // Eight rows give the first six names followed by "等"; six rows give just their names.
      const names = namesOf(rows.slice(0, maxNames)) + (rows.length > maxNames ? '等' : '')
      if (await dialog({ content: `${confirmation}\n${names}` })) await submitRemoval(fn, rows, viewer)
    },
  })

  // Compares ids, not objects: callers hold rows from before a reload.
  const findListed = ({ id }: ListRow) => list.rows.find((row) => row.id === id)

  interface ChangeOptions<Reply> {
    check?: Check
    /**
     * A function, so that the parameters are made only when the change is sent; an update may have
     * to find the location first.
     */
    parameters: () => object | Promise<object>
    /** Whether the server has made the change; called after a lost response. */
    isDone: () => Promise<boolean | undefined>
    /** After a lost response there is no reply. */
    onSuccess: (reply?: Reply) => unknown
    viewer?: Viewer
  }

  /** Submits a change and reports its result; then the list shows what the server has. */
  async function submitChange<Reply>(
    fn: ListFunction,
    rows: ListRow[],
    { check, parameters, isDone, onSuccess, viewer }: ChangeOptions<Reply>,
  ): Promise<void> {
    // Stays `undefined` when no response arrives, which is how `onSuccess` learns that there is no
    // reply.
    let reply: Reply | undefined
    const sendChange = async () => void (reply = await changeRecords<Reply>(host, [bizId, fn.id], await parameters()))
    viewer?.setBusy(true)
    await submitOnce(host.$page, sendChange, {
      about: fn.id,
      input: rows.map(({ id, version }) => [id, version]),
      idempotent: true,
      check,
      async readBack() {
        // Comes before `isDone`, which looks at the list first if it is fresh.
        await records.reload()
        return isDone()
      },
      stored: () => onSuccess(reply),
      refused: (message) => reportRefusal(message, rows, viewer),
    })
    viewer?.setBusy(false)
  }

  /** The record as it is now; `null` if deleted. It is read separately if it isn't in the list, which may have another reason. */
  async function readStored(row: ListRow): Promise<{ version?: unknown } | null | undefined> {
    const { Show } = menu.functions
    // A stale list can't prove anything, so its rows are skipped. Without a Show function there is
    // no other way to read the record, and `undefined` stands for "unknown".
    const listed = records.isStale ? undefined : findListed(row)
    if (listed || !Show) return listed
    const query = { acture: 'dataShowFunctionFormDef', dataId: row.id, functionId: Show.id }
    return host.$d.api.form.getFormData<RecordLoadReply>(query, [bizId, Show.id], background).then(
      ({ formData }) => formData ?? null,
      (failure) => {
        // A refusal other than "deleted" gives an empty object: the record counts as existing,
        // with an unknown version. A failure without a server message is passed on, as it says
        // nothing about the record.
        if (serverMessageOf(failure)) return isRecordDeleted(serverMessageOf(failure)) ? null : {}
        throw failure
      },
    )
  }

  /** Another user may have been faster: shows which records are gone, and which of several are changed or locked. */
  async function reportRefusal(refusal: string, rows: ListRow[], viewer?: Viewer): Promise<void> {
    await records.reload()
    if (viewer && findListed(viewer.row)) viewer.refresh()
    const removedNames = namesOf(rows.filter((row) => !findListed(row)))
    // A row that is gone falls back to its own version, so it is named as removed but not also as
    // changed. For a single row, the refusal itself is enough.
    const changedNames = rows.length > 1 && namesOf(rows.filter((row) => (findListed(row)?.version ?? row.version) !== row.version))
    const lockedNames = rows.length > 1 && namesOf(rows.filter((row) => findListed(row)?.lock))
    const lines = [
      refusal,
      removedNames && `已不在列表中：${removedNames}`,
      changedNames && `已有变化：${changedNames}`,
      lockedNames && `已锁定：${lockedNames}`,
    ]
    await dialog({ content: lines.filter(Boolean).join('\n'), showCancel: false, confirmText: '知道了' })
  }

  const submitRemoval = (fn: ListFunction, rows: ListRow[], viewer?: Viewer) =>
    submitChange(fn, rows, {
      viewer,
      // The server would delete other users' changes, too.
      check: ifUnchanged({
        expected: rows.map(({ version }) => String(version)),
        async read() {
          await records.reload()
          const now = await Promise.all(rows.map(readStored))
          // `Promise.all` keeps the order, so index `i` fits the row. Where no version could be
          // read, the expected one stands in, and only a version actually read can count as a
          // difference.
          return rows.map(({ version }, i) => String(now[i]?.version ?? version))
        },
        show: () => reportRefusal('单据内容已有变化，请核对后再处理', rows, viewer).then(() => false),
        message: '',
      }),
      parameters: () => toDeletionParameters(fn, rows),
      async isDone() {
        const now = await Promise.all(rows.map(readStored))
        // One record still there means `false`. Only `null` results mean `true`, and `null` with
        // `undefined` gives `undefined`, because one record's fate is unknown.
        return now.some(Boolean) ? false : !now.includes(undefined) || undefined
      },
      onSuccess() {
        showToast({ title: '删除成功', type: 'success' })
        // Takes the rows out at once, as the reload is not awaited and `showNext` follows
        // immediately.
        list.remove(rows.map(({ id }) => id))
        void records.reload()
        viewer?.showNext()
      },
    })

  const submitUpdate = (fn: ListFunction, row: ListRow, viewer?: Viewer) => {
    // Filled while the parameters are made and read again in `onSuccess`, to tell the user if no
    // position was found.
    let place: MapPickupValue | undefined
    return submitChange<RecordSaveReply>(fn, [row], {
      viewer,
      parameters: async () => toAutoUpdateParameters(row, (place = await locateIfRequired(host, fn))),
      async isDone() {
        const version = (await readStored(row))?.version
        // Any other version counts as done: with 3 before, a stored 4 gives `true` and 3 gives
        // `false`. Compared as strings, so that 3 and "3" are equal.
        return version === undefined ? undefined : String(version) !== String(row.version)
      },
      async onSuccess(reply) {
        const dataId = reply?.formData?.[0]?.id ?? row.id
        const { pageRouter = {} } = readSettings<{ pageRouter?: PageRouter }>(fn.config)
        // The follow-up step needs the server's reply; after a lost response the user is only
        // asked to check the record.
        const next = reply ? await afterSave(host, [bizId, fn.id], dataId, reply, pageRouter) : { msg: '数据已更新，请核对' }
        if (next.address) void host.$pages.open(next.address, next.query)
        else if (next.msg) toast(next.msg)
        else if (place && !place.lat) toast('数据已保存，但没有获取到您的位置')
        else showToast({ title: '数据保存成功', type: 'success' })
        await showSaved(dataId, viewer)
      },
    })
  }

  async function showSaved(id?: string, viewer?: Viewer): Promise<void> {
    // Without an id, the last known record stays the one to scroll to.
    records.lastId = id || records.lastId
    await records.reload()
    viewer?.refresh()
  }

  function openRecordPage(params: RecordPageParams, viewer?: Viewer): Promise<PagePort | undefined> {
    return openRecord(params, {
      refresh: () => records.reload(),
      // Keeps the first code; later ones are dropped until it has been cleared.
      scanned: (code) => (records.pendingCode ||= code),
      saved(id) {
        // What follows is meant for the copy, not for the original.
        if (!params.dataId) chosen.ids.clear()
        void showSaved(id, viewer)
      },
    })
  }

  // Without a row, `dataId` stays empty, which `openRecordPage` takes as the sign of a new or
  // copied record.
  function toRecordParams(fn: ListFunction, row?: ListRow): RecordPageParams {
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

  /** To show a record with the actions that the list allows. */
  function toViewParams(fn: ListFunction, row: ListRow): RecordPageParams {
    const { New } = menu.functions
    const viewButton = {
      showBtns: menu.buttons.filter(({ actionObj }) => actionObj.actionName !== 'Show' && !isBlockedByLock(actionObj, row)),
      canNew: Boolean(New),
      newName: New?.showName,
      isPenetrate: Boolean(menu.nextStep),
      isFormList: true,
    }
    return { ...toRecordParams(fn, row), penetrateElementsMap: menu.penetrates, viewButton }
  }

  function startAffair(fn: ListFunction, { id }: ListRow): void {
    // A configuration without this id leaves `functionId` undefined.
    const { createFunctionId: functionId } = parseJson<{ createFunctionId?: string }>(fn.config, {})
    const { systemid } = host.$page.access
    // The affair page may lock or change it.
    records.isStale = true
    void openAffair({ state: 1, beFrom: 'form', bizId, functionId, level: 1, formDataId: id, systemid, dataLock: true, dataId: id })
  }

  return records
}
