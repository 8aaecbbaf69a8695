import type { FieldValue } from '@/components/kolt-form/types'
import type { PagePort } from '@/shell/events'
import { openOnce } from '@/shell/page-api'

/** How a record is opened. `fromPage` is "list", "penetrate", "IM", "outer_chain" or "shared". */
export interface RecordPageParams {
  bizId?: string
  functionId?: string
  dataId?: string
  fromPage?: string
  systemId?: string
  systemid?: string
  authCode?: string
  serviceId?: string
  extElements?: (FieldValue & { forPda?: boolean })[]
  copyDataId?: string
  copyFuncId?: string
  nonceStr?: string
  penetrateElementsMap?: Record<string, unknown>
  /** The versions of the record and of its rows when the list was loaded. */
  version?: number
  subFormRowNoVersion?: Record<string, number>
  viewButton?: ViewButton
  /** The function whose list will contain a new record. */
  listFunctionId?: string
}

/** What the record page may do with the rows of the list that has opened it. */
export interface ViewButton<Button extends ListButton = ListButton> {
  showBtns: Button[]
  canNew?: boolean
  newName?: string
  isPenetrate?: boolean
  isFormList?: boolean
}
interface ListButton {
  title: string
  actionObj: { actionName: string; id: string }
}

/** What a record page reports to its opener. */
export interface RecordEvents {
  /** The opener may show outdated data. */
  refresh: () => void
  saved: (dataId?: string) => void
  /** A code for the opener, scanned while the record was being saved or its page closed. */
  scanned: (code: string) => void
}

/**
 * What a record page requests from the list that has opened it. The response to a step is "listToView" (the next record) or "listAtEnd"
 * (there is none). A record counts as viewed only after `recordShown`: a step can fail or be slow.
 */
export interface BrowsingEvents<Button extends ListButton = any> {
  /** The page now shows this version of the record. */
  recordShown: (record: { id: string; version?: number }) => void
  newItem: () => void
  /** `dataId`: the record that was on the screen at the tap. */
  operate: (action: { button: Button; dataId: string }) => void
  upData: () => void
  nextData: () => void
}

type RecordListeners = Partial<RecordEvents & BrowsingEvents>

/** Events that were emitted before are delivered now. */
export function subscribe(page: PagePort, on: RecordListeners): void {
  for (const [name, listener] of Object.entries(on)) page.on(name, listener)
}

/** Opens a record above the current page. */
export async function openRecord(params: RecordPageParams, on: RecordListeners = {}): Promise<PagePort | undefined> {
  const page = await openOnce('/pages/enterprise/form-page/index')
  if (!page) return undefined
  subscribe(page, on)
  page.emit('transParam', params)
  return page
}
