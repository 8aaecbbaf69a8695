import { definePageApi, openWith } from '@/shell/page-api'
import type { UnitRecord } from '@/store'

export interface Preview {
  type: 'image' | 'video' | 'iframe'
  title?: string
  videoUrl?: string
  fileId?: string[]
  /** The index of the first picture shown. */
  current?: number
  canDown?: boolean
  h5Url?: string
}

export const preview = definePageApi<Preview>('/pages/common/preview')

/** Shows pictures, a video or a web page on the full screen. */
export const showPreview = (shown: Preview) => preview.open(shown)

/** Lets the user select one of their organisations. `oldselectedId` is the code of the preselected one. */
export const chooseUnit = (query: { oldselectedId?: string; pageTitle?: string }, chosen: (unit: UnitRecord) => void) =>
  openWith<{ successConfirm: UnitRecord }>('/pages/common/my-org-choose', { query, on: { successConfirm: chosen } })
