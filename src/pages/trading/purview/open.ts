import { definePageApi } from '@/shell/page-api'

/** One thing to look at: pictures, a video or a page of the web. */
export interface Purview {
  type: 'image' | 'video' | 'iframe'
  title?: string
  fileId?: string[]
  videoUrl?: string
  h5Url?: string
}

export const purview = definePageApi<Purview>('/pages/trading/purview/purview')
