/*
 * Turns an opened record into the requests for saving it. The form is looked up anew on each call,
 * so values, merges and checks apply to the form shown at that moment. An update can read the
 * stored record and merge it into the form before collecting again. Otherwise the target gets the
 * page and, if a list function is known, a way to read that list.
 */
import type { ComponentCustomProperties } from 'vue'
import type { SaveTarget } from '@/components/kolt-form/record-saver'
import type { SentRecord } from '@/components/kolt-form/sent-record'
import type { FormDataRecord } from '@/components/kolt-form/types'
import { pageOf } from '@/components/kolt-paging/paged-list'
import { listedRowVersions } from '@/components/records/list-row'
import { background, noErrorToast } from '@/http/endpoints'
import type { ListReply, RecordSaveReply } from '@/http/groups/form'
import type { OpenedRecord } from './record'

type Host = Pick<ComponentCustomProperties, '$d' | '$page' | 'vCurrentUnit'>

/** What the form contains now, as it is sent. */
export function collectRecord({ form, extParam }: OpenedRecord): SentRecord {
  const shown = form()!
  return { record: shown.getFormData(extParam.isEdit !== 'New'), rows: shown.sentRows(), fixed: shown.fixedKeys() }
}

/** The requests with which `RecordSaver` saves the displayed record. */
export function createSaveTarget(host: Host, record: OpenedRecord): SaveTarget {
  const { params, extParam, form } = record
  const { bizId, functionId } = extParam
  const { listFunctionId } = params
  const api = host.$d.api.form
  const isUpdate = extParam.isEdit === 'Update'

  const save: SaveTarget['save'] = (sent, proceed) => {
    // Versions held by the form win; those of the list row only fill in when it has none.
    const rowVersions = form()!.remoteChanges.rowVersions ?? listedRowVersions(params, sent.version)
    // Without the plugin this is falsy, and spreading it adds no parameters.
    const payment = sent.hasQfPaymentPlugin && { qf_bizId: bizId, ...(!isUpdate && { qf_serviceId: params.serviceId }) }
    const parameters = {
      acture: isUpdate ? 'dataUpdateFunctionSaveFormData' : 'dataCreateFunctionSaveFormData',
      ...(isUpdate && { subFormRowNoVersionMap: JSON.stringify(rowVersions) }),
      proceed,
      formData: JSON.stringify(sent),
      bizId,
      functionId,
      ...payment,
    }
    return api.saveForm<RecordSaveReply>(parameters, [bizId, functionId], noErrorToast)
  }
  const mergeStored = async (earlier: SentRecord, stored: FormDataRecord) => {
    // Merging comes first, because the check and the collected record both read the form. If the
    // merged values fail the check, the result is undefined.
    form()!.remoteChanges.mergeStored(earlier, stored)
    return (await form()!.check()) ? collectRecord(record) : undefined
  }
  const list = async () => {
    // Only the first 30 rows are read, so a record further down isn't among them.
    const query = { acture: 'getFormDataList', pageNum: 1, pageSize: 30 }
    const reply = await api.getFormData<ListReply>(query, [bizId, listFunctionId!], background)
    return pageOf(reply).rows as unknown as FormDataRecord[]
  }

  // The record's own id isn't part of this, so records of one function share it.
  const kind = `record ${host.vCurrentUnit.uniqueCode} ${bizId} ${functionId}`
  if (isUpdate) return { kind, save, fetch: record.readStored, mergeStored }
  return { kind, save, page: host.$page, ...(listFunctionId && { list, where: '数据列表' }) }
}
