import type { AffairFile, AffairKeys, DraftExtra } from '@/http/groups/affair'
import type { PagePort } from '@/shell/events'
import { openOnce, openWith } from '@/shell/page-api'
import type { AffairState } from './codes'

/** In a query all values are strings. */
export interface AffairOpenParams extends Partial<AffairKeys> {
  state: AffairState
  /** Opened from a list of affairs, a record or the chat host; undefined for menus. */
  beFrom?: 'flow' | 'form' | 'IM'
  /** Starts the affair. */
  functionId?: string
  messageId?: string
  /** Of a draft: its id, and what it has stored. */
  id?: string
  ext?: DraftExtra | string
  /** The record with which the affair starts. */
  formDataId?: string
  /** 1: normal, 2: important, 3: urgent. */
  level?: number | string
  systemId?: string
  systemid?: string
  authCode?: string
  /** The record is edited under a data lock. */
  dataLock?: boolean
  dataId?: string
  /** The opener has more to-dos. */
  hasMoreTodo?: boolean
  serviceId?: string
}

/** Callbacks of the opener. */
export interface AffairListeners {
  /** The opener's data may be outdated. */
  refresh?: () => void
  /** The server has accepted a step, a recall or a transfer, or another user has handled the affair. `refresh` follows. */
  handled?: () => void
  /** Returns the next to-do for the same page; undefined if there is none. */
  next?: () => Promise<AffairOpenParams | undefined>
}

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

/** Lets the user add attachments to a handled or issued affair. `refreshBpmFiles` receives the stored files. */
export function addFiles(
  affair: Partial<AffairKeys> & { systemId?: string },
  refreshBpmFiles: (files: AffairFile[]) => void,
): Promise<PagePort> {
  const { instanceId, bizId, bpmDefId, bpmViewFunctionId, systemId } = affair
  const query = { instanceId, bizId, bpmDefId, bpmViewFunctionId, systemId }
  return openWith<{ refreshBpmFiles: AffairFile[] }>('/pages/enterprise/affair/uploadFiles', { query, on: { refreshBpmFiles } })
}
