import type { ComponentCustomProperties } from 'vue'
import { parseJson, parseSubmitResult } from '@/components/kolt-form/formUtils'
import type { ListRow } from '@/components/records/list-row'
import type { FieldValue, SavedFormRecord } from '@/components/kolt-form/types'
import { unheard, untold } from '@/http/endpoints'
import { CallError } from '@/http/envelope'
import type { RecordLoadReply } from '@/http/groups/form'
import { dialog, hideLoading, showLoading } from '@/shell/notices'
import { currentPlace } from '@/utils/map-service'
import type { ListFunction } from './functions'

type Calls = Pick<ComponentCustomProperties, '$d'>

/** What has become of a change: done or refused; nothing when the user has called it off, or knows already why it failed. */
type Outcome<Reply> = { reply?: Reply; refusal?: string } | undefined

/** Has the server change records. The user confirms what it warns of. Rejects when no answer comes: it may have been done. */
export async function change<Reply>({ $d }: Calls, path: string[], parameters: object, proceed = false): Promise<Outcome<Reply>> {
  const [bizId, functionId] = path
  const all = { ...parameters, bizId, functionId, proceed }
  try {
    return { reply: await $d.api.form.saveForm<Reply>(all, path, untold) }
  } catch (failure) {
    if (!(failure instanceof CallError) || failure.answer.code === undefined) throw failure
    if (failure.told) return
    let warning = ''
    let refusal = ''
    parseSubmitResult(failure.answer, { onConfirm: (text) => (warning = text), onError: (text) => (refusal = text) })
    if (!warning) return { refusal }
    const current = await atVersion({ $d }, path, parameters)
    const goesOn = await dialog({ content: warning, confirmText: '继续', cancelText: '暂不提交' })
    return goesOn ? change({ $d }, path, current, true) : undefined
  }
}

/** A colleague may have changed the record since the list was loaded: whoever goes on, does so from what is stored now. */
async function atVersion({ $d }: Calls, path: string[], parameters: { formData?: string }): Promise<object> {
  if (!parameters.formData) return parameters
  const record: SavedFormRecord = JSON.parse(parameters.formData)
  const dataId = record.formElements.find(({ un }) => un === 'id') as FieldValue | undefined
  const query = { acture: 'dataUpdateFunctionShowFormDef', dataId: dataId?.sv, functionId: path[1] }
  const stored = await $d.api.form.getFormData<RecordLoadReply>(query, path, unheard).catch(() => undefined)
  const version = stored?.formData?.version ?? record.version
  return { ...parameters, formData: JSON.stringify({ ...record, version }) }
}

export function deletion({ actionName }: ListFunction, rows: ListRow[]): object {
  const versions = rows.map(({ subFormRowNoVersion }) => JSON.stringify(subFormRowNoVersion ?? {}))
  if (actionName === 'Delete') return { acture: 'dataDeleteFunctionFormData', dataId: rows[0]!.id, subFormRowNoVersionMap: versions[0] }
  const dataIds = rows.map(({ id }) => id).join()
  return { acture: 'batchDelete', dataIds, subFormRowNoVersionMap: versions.filter((text) => text !== '{}').join() }
}

/** A change that needs nothing from the user, unless the server wants to know where he is. */
export async function updateAtOnce(calls: Calls, fn: ListFunction, row: ListRow): Promise<object> {
  const { isTransferPositionInfo } = parseJson<{ isTransferPositionInfo?: boolean }>(fn.config, {})
  const { id, version, subFormRowNoVersion, authCode } = row
  return {
    acture: 'dataUpdateFunctionSaveFormData',
    formData: JSON.stringify({ formElements: [{ un: 'id', sv: id }], version }),
    autoFunction: true,
    subFormRowNoVersionMap: JSON.stringify(subFormRowNoVersion ?? {}),
    authCode,
    ...(isTransferPositionInfo && { currentMapValue: JSON.stringify(await findPlace(calls)) }),
  }
}

async function findPlace({ $d }: Calls): Promise<object> {
  const map = await $d.api.form.getMapInstance<{ gdmap_instance: { configs: { webServiceKey: string } } }>()
  showLoading('正在定位')
  return currentPlace(map.gdmap_instance.configs.webServiceKey).finally(hideLoading)
}
