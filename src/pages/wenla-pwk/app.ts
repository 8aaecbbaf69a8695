/*
 * Connects the shop with the platform app that stores its records. `findFunctions` tells which
 * function ids the user has; `openForm` takes one of them and builds a form from the server's
 * definition, data and rights; `valuesOf` reads such a form back as a record. The ids of the app
 * itself are fixed here and go along with the requests.
 */
import { buildForm, type BuiltForm } from '@/components/kolt-form/build'
import { collectForm, collectSubform, type CollectOptions } from '@/components/kolt-form/collected-values'
import { getFuncActionTypeHandlerName } from '@/components/kolt-form/formUtils'
import { readRights } from '@/components/kolt-form/rights'
import type { ExtParam, FormDataRecord, FunctionRecord, SavedFormRecord } from '@/components/kolt-form/types'
import { platformSystemid } from '@/http/common'
import { quiet, type ApiCallOptions } from '@/http/endpoints'
import { ApiError } from '@/http/envelope'
import type { RecordLoadReply } from '@/http/groups/form'
import { fileAddress, thumbAddress } from '@/utils/space'

/** The shop's records are stored in one app of the platform. */
const app = { bizId: '6204b50edd10bc703b005e65', pageId: '6268ffc84e6c06614af75648', menuId: '6268ffc84e6c06614af7564a' }
export const { bizId } = app

/** Ids of the app's functions that the user may use. */
export interface Functions {
  create?: string
  list?: string
  show?: string
  /** Loads whole records. */
  read?: string
  /** Changes the contact. */
  change?: string
}

/**
 * Compared with the whole handler name before the roles are tried, so this handler becomes `read`
 * whatever action type its name yields.
 */
const batchRead = 'BizFunction-form-BizFormDataBatchUpdateFunctionHandlerImpl'
const roles: Record<string, keyof Functions> = { New: 'create', List: 'list', Show: 'show', Update: 'change' }

/**
 * A role without a function stays undefined, which callers have to check before they use the id.
 * If two functions have the same role, the later one in the reply wins.
 */
export async function findFunctions({ api }: HelperObject): Promise<Functions> {
  const owned = await api.form.getFormFunctionsOwnedByUser<FunctionRecord[]>({ menuId: app.menuId }, [bizId, app.pageId], quiet)
  const found: Functions = {}
  // Entries without a handler name are dropped first, because the action type is derived from that
  // name.
  for (const { id, handlerName } of owned.filter((it) => it.handlerName)) {
    const role = handlerName === batchRead ? 'read' : roles[getFuncActionTypeHandlerName(handlerName)]
    if (role) found[role] = id
  }
  return found
}

/**
 * Creates a new error per call, so that its stack shows where the right was missing.
 */
export const noRightError = () => new ApiError({ code: 403, msg: '没有权限' })

/**
 * `stored` is undefined if the server sent no record, as for a form that creates one.
 */
export interface OpenForm extends BuiltForm {
  stored?: FormDataRecord
  formId?: string
}

const commands = {
  New: 'dataCreateFunctionShowFormDef',
  Update: 'dataUpdateFunctionShowFormDef',
  Show: 'dataShowFunctionFormDef',
}

/** Builds a form of the app without rendering it. */
export async function openForm(
  { api }: HelperObject,
  isEdit: ExtParam['isEdit'],
  functionId: string,
  dataId?: string,
  options: ApiCallOptions = quiet,
): Promise<OpenForm> {
  // Neither request needs the other's result, so they run together; if one fails, no form is
  // built.
  const [{ formDefinition, formData, defaultFormData }, functionDefinition] = await Promise.all([
    api.form.getFormData<RecordLoadReply>({ acture: commands[isEdit], dataId }, [bizId, functionId], options),
    api.form.getFormFunctionData({}, [bizId, functionId], options),
  ])
  // Has to wait for the function's definition, which holds the resource id. Forms for changing or
  // showing a record are built with an empty list of quotes.
  const hasQuotes = isEdit === 'New' && functionDefinition.resourceId
  const quotes = hasQuotes ? await api.form.getFormQuoteData({}, [bizId, functionDefinition.resourceId!], quiet) : []
  // Turns the server's null into undefined, the mark for a missing record in `OpenForm`.
  const stored = formData ?? undefined
  const extParam: ExtParam = {
    isEdit,
    bizId,
    functionId,
    dataId,
    formId: stored?.formId,
    fromPage: 'outer_chain',
    systemid: platformSystemid,
  }
  const built = buildForm({
    definition: formDefinition,
    defaults: defaultFormData,
    stored,
    rights: readRights(functionDefinition, extParam),
    extParam,
    quotes,
    fileUrl: fileAddress,
  })
  return { ...built, stored, formId: stored?.formId }
}

/**
 * Rows of a subform come from its `rowCache`, and a subform without one counts as having no rows.
 * The stored version goes into the record, or undefined for a new one.
 */
export function valuesOf({ list, stored }: OpenForm, options: CollectOptions): SavedFormRecord {
  return collectForm(list, options, stored?.version, (item) => collectSubform(item, item.rowCache ?? [], [], options))
}

/**
 * A picture field can hold several ids joined by commas: "a1,b2" gives the thumbnail of a1, and an
 * empty value gives an empty address.
 */
export const pictureOf = (id: unknown): string => (id ? thumbAddress(String(id).split(',')[0]!) : '')
