import type { FieldValue } from '@/components/kolt-form/types'
import type { PagePort } from '@/shell/events'
import { openOnce } from '@/shell/page-api'

/** How a record is opened; "list", "penetrate", "IM", "outer_chain" and "shared" tell from where. */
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
  /** As the list has read the record, and the versions of its rows. */
  version?: number
  subFormRowNoVersion?: Record<string, number>
  viewButton?: ViewButton
  /** The function that lists the records among which a new one will stand. */
  listFunctionId?: string
}

/** What the record list lets a viewer of its rows do. */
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

/** What a record page tells its opener. */
export interface RecordEvents {
  /** What the opener shows may be older than what is stored. */
  refresh: () => void
  saved: (dataId?: string) => void
  /** A code that is meant for the opener: the record is stored, and its page about to close. */
  scanned: (code: string) => void
}

/**
 * What the viewer of a list's rows asks of the list, which answers each step with "listToView" (the next record) or
 * "listAtEnd" (there is none). The list follows what the viewer shows: a step may fail, or arrive late.
 */
export interface BrowsingEvents<Button extends ListButton = any> {
  /** This record is drawn now, in this version. */
  recordShown: (record: { id: string; version?: number }) => void
  newItem: () => void
  /** `dataId` is the record that the user sees and means. */
  operate: (action: { button: Button; dataId: string }) => void
  upData: () => void
  nextData: () => void
}

type RecordListeners = Partial<RecordEvents & BrowsingEvents>

/** What was said before somebody listens waits for him. */
export function subscribe(page: PagePort, on: RecordListeners): void {
  for (const [name, listener] of Object.entries(on)) page.on(name, listener)
}

/** Opens a record above the page that asks for it. */
export async function openRecord(params: RecordPageParams, on: RecordListeners = {}): Promise<PagePort | undefined> {
  const page = await openOnce('/pages/enterprise/form-page/index')
  if (!page) return undefined
  subscribe(page, on)
  page.emit('transParam', params)
  return page
}
