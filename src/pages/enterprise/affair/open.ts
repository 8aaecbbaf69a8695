import type { AffairFile, AffairKeys, DraftExtra } from '@/http/groups/affair'
import type { PagePort } from '@/shell/events'
import { openOnce, openWith } from '@/shell/page-api'
import type { AffairState } from './codes'

/** How an affair is opened. In an address all of it is text. */
export interface AffairOpenParams extends Partial<AffairKeys> {
  state: AffairState
  /** From an affair list, a record, or the chat host; menus say nothing. */
  beFrom?: 'flow' | 'form' | 'IM'
  /** Starts the affair. */
  functionId?: string
  messageId?: string
  /** Of a draft: its id, and what it remembers of its to-do. */
  id?: string
  ext?: DraftExtra | string
  /** The record with which the affair starts. */
  formDataId?: string
  /** 1 as usual, 2 important, 3 urgent. */
  level?: number | string
  systemId?: string
  systemid?: string
  authCode?: string
  /** The record is handled under the data lock. */
  dataLock?: boolean
  dataId?: string
  /** More to-dos follow where this one comes from. */
  hasMoreTodo?: boolean
  serviceId?: string
}

/** What the page of an affair tells its opener, and what it asks. */
export interface AffairListeners {
  /** What the opener shows may be older than what is stored. */
  refresh?: () => void
  /** The server has accepted a step, a recall or a transfer, or a colleague was faster; `refresh` follows. */
  handled?: () => void
  /** The next to-do, for the same page; nothing when there is none. */
  next?: () => Promise<AffairOpenParams | undefined>
}

/** Opens an affair to be read and handled. */
export async function openAffair(
  params: AffairOpenParams,
  { refresh, handled, next }: AffairListeners = {},
): Promise<PagePort | undefined> {
  const page = await openOnce('/pages/enterprise/affair/manage')
  if (!page) return undefined
  if (refresh) page.on('refresh', refresh)
  if (handled) page.on('handled', handled)
  page.on('next', (take: (todo?: Promise<AffairOpenParams | undefined>) => void) => take(next?.()))
  page.emit('acceptDataFromOpenerPage', params)
  return page
}

/** Lets the user add attachments to an affair that is done or issued. `refreshBpmFiles` hears of what is stored. */
export function addFiles(
  affair: Partial<AffairKeys> & { systemId?: string },
  refreshBpmFiles: (files: AffairFile[]) => void,
): Promise<PagePort> {
  const { instanceId, bizId, bpmDefId, bpmViewFunctionId, systemId } = affair
  const query = { instanceId, bizId, bpmDefId, bpmViewFunctionId, systemId }
  return openWith<{ refreshBpmFiles: AffairFile[] }>('/pages/enterprise/affair/uploadFiles', { query, on: { refreshBpmFiles } })
}
