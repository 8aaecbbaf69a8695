import { definePageApi, openWith } from '@/shell/page-api'
import type { UnitRecord } from '@/store'

export interface Preview {
  type: 'image' | 'video' | 'iframe'
  title?: string
  videoUrl?: string
  fileId?: string[]
  /** The picture to begin with. */
  current?: number
  canDown?: boolean
  h5Url?: string
}

export const preview = definePageApi<Preview>('/pages/common/preview')

/** Pictures, a video or a web page over the whole screen. */
export const showPreview = (shown: Preview) => preview.open(shown)

/** The user picks one of the own organisations; the code of the one that is marked at first may be given. */
export const chooseUnit = (query: { oldselectedId?: string; pageTitle?: string }, chosen: (unit: UnitRecord) => void) =>
  openWith<{ successConfirm: UnitRecord }>('/pages/common/my-org-choose', { query, on: { successConfirm: chosen } })
