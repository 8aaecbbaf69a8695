import { parseJson } from '@/components/kolt-form/formUtils'
import type { FunctionRecord } from '@/components/kolt-form/types'

export type ListAction = 'List' | 'Show' | 'Update' | 'copy' | 'New' | 'Emit' | 'Delete' | 'BatchDelete'
export interface ListFunction extends FunctionRecord {
  actionName: ListAction
}
export interface ListButton {
  title: string
  actionObj: ListFunction
}

const actions: Record<string, ListAction> = {
  List: 'List',
  Show: 'Show',
  Update: 'Update',
  Copy: 'copy',
  Create: 'New',
  UpOrDelForBpm: 'Emit',
  Delete: 'Delete',
  BatchDelete: 'BatchDelete',
}
const buttonActions = new Set<ListAction>(['Show', 'Update', 'copy', 'Emit', 'Delete'])
/** Blocked while another user is editing the record. */
const changingActions = new Set<ListAction>(['Update', 'Emit', 'Delete'])
export const isBlockedByLock = ({ actionName }: ListFunction, row?: { lock: boolean }): boolean =>
  Boolean(row?.lock) && changingActions.has(actionName)

/** Changes a record with one tap, without a page. */
export const isAutoFunction = ({ config }: FunctionRecord): boolean =>
  Boolean(parseJson<{ isAutoFunction?: boolean }>(config, {}).isAutoFunction)

/** What the user may do with the records of a menu. */
export interface AllowedFunctions {
  /** If an action has several functions, the last one. */
  myFunctions: Partial<Record<ListAction, ListFunction>>
  buttons: ListButton[]
}

/** Undefined for a function that the list doesn't know. */
export function toListFunction(fn?: FunctionRecord): ListFunction | undefined {
  const kind = /^BizFunction-form-BizFormData(\w+)FunctionHandlerImpl$/.exec(fn?.handlerName ?? '')?.[1] ?? ''
  const actionName = actions[kind]
  return fn && actionName && { ...fn, actionName }
}

export function toAllowedFunctions(userFunctions: FunctionRecord[]): AllowedFunctions {
  const listFunctions = userFunctions.flatMap((fn) => toListFunction(fn) ?? [])
  return {
    myFunctions: Object.fromEntries(listFunctions.map((fn) => [fn.actionName, fn])),
    buttons: listFunctions
      .filter(({ actionName }) => buttonActions.has(actionName))
      .map((actionObj) => ({ title: actionObj.showName ?? '', actionObj })),
  }
}

/** Shows the buttons that fit; the others go to a menu, whose button takes one place in the bar, but none on a tile. */
export function layOutButtons(buttons: ListButton[], { isTile, isPda }: { isTile: boolean; isPda: boolean }) {
  const slots = isTile || isPda ? 3 : 5
  const barCount = buttons.length <= slots || isTile ? slots : slots - 1
  return { showBtns: buttons.slice(0, barCount), popMenuList: buttons.slice(barCount) }
}
