import type { ComponentCustomProperties } from 'vue'
import { parseJson, parseSubmitResult } from '@/components/kolt-form/formUtils'
import type { ListRow } from '@/components/records/list-row'
import type { FieldValue, SavedFormRecord } from '@/components/kolt-form/types'
import { background, noErrorToast } from '@/http/endpoints'
import { ApiError, serverMessageOf } from '@/http/envelope'
import type { RecordLoadReply } from '@/http/groups/form'
import { dialog, hideLoading, showLoading } from '@/shell/notices'
import { currentPlace, type MapPickupValue } from '@/utils/map-service'
import type { ListFunction } from './functions'

type ApiHost = Pick<ComponentCustomProperties, '$d'>

/** Submits a change. The user confirms the server's warnings; a refusal rejects with its message. */
export async function changeRecords<Reply>({ $d }: ApiHost, path: string[], parameters: object, proceed = false): Promise<Reply> {
  const [bizId, functionId] = path
  const allParameters = { ...parameters, bizId, functionId, proceed }
  try {
    return (await $d.api.form.saveForm<Reply>(allParameters, path, noErrorToast)) ?? ({} as Reply)
  } catch (failure) {
    if (!(failure instanceof ApiError) || failure.response.code === undefined) throw failure
    // The user already knows the reason.
    const reportedError = new ApiError({ code: 500 }, true)
    if (failure.isReported) throw reportedError
    let warning = ''
    let msg = ''
    parseSubmitResult(failure.response, { onConfirm: (text) => (warning = text), onError: (text) => (msg = text) })
    if (!warning) throw new ApiError({ code: 500, msg }, Boolean(msg))
    if (await isOutdated({ $d }, path, parameters)) throw new ApiError({ code: 500, msg: '单据内容已有变化，请核对后再处理' }, true)
    if (await dialog({ content: warning, confirmText: '继续', cancelText: '暂不提交' }))
      return changeRecords({ $d }, path, parameters, true)
    throw reportedError
  }
}

/** Another user has changed the record since it was listed: confirming a warning would also confirm changes that the user hasn't seen. */
async function isOutdated({ $d }: ApiHost, path: string[], { formData }: { formData?: string }): Promise<boolean> {
  if (!formData) return false
  const { formElements, version }: SavedFormRecord = JSON.parse(formData)
  const dataId = formElements.find(({ un }) => un === 'id') as FieldValue | undefined
  const query = { acture: 'dataUpdateFunctionShowFormDef', dataId: dataId?.sv, functionId: path[1] }
  const stored = await $d.api.form.getFormData<RecordLoadReply>(query, path, background).catch((failure): undefined => {
    // No response: the version is unknown. The code means that nothing was saved, as the server has only warned.
    if (!serverMessageOf(failure)) throw new ApiError({ code: 500 })
  })
  return Number(stored?.formData?.version ?? version) > Number(version)
}

export function toDeletionParameters({ actionName }: ListFunction, rows: ListRow[]): object {
  const versions = rows.map(({ subFormRowNoVersion }) => JSON.stringify(subFormRowNoVersion ?? {}))
  if (actionName === 'Delete') return { acture: 'dataDeleteFunctionFormData', dataId: rows[0]!.id, subFormRowNoVersionMap: versions[0] }
  const dataIds = rows.map(({ id }) => id).join()
  return { acture: 'batchDelete', dataIds, subFormRowNoVersionMap: versions.filter((text) => text !== '{}').join() }
}

/** A change without input, except for the position if the server requires it. */
export function toAutoUpdateParameters({ id, version, subFormRowNoVersion, authCode }: ListRow, place?: MapPickupValue): object {
  return {
    acture: 'dataUpdateFunctionSaveFormData',
    formData: JSON.stringify({ formElements: [{ un: 'id', sv: id }], version }),
    autoFunction: true,
    subFormRowNoVersionMap: JSON.stringify(subFormRowNoVersion ?? {}),
    authCode,
    ...(place && { currentMapValue: JSON.stringify(place) }),
  }
}

/** The user's position, if required; without coordinates if it wasn't found. */
export async function locateIfRequired({ $d }: ApiHost, { config }: ListFunction): Promise<MapPickupValue | undefined> {
  if (!parseJson<{ isTransferPositionInfo?: boolean }>(config, {}).isTransferPositionInfo) return undefined
  const map = await $d.api.form.getMapInstance<{ gdmap_instance?: { configs?: { webServiceKey: string } } } | undefined>()
  showLoading('正在定位')
  return currentPlace(map?.gdmap_instance?.configs?.webServiceKey ?? '').finally(hideLoading)
}
