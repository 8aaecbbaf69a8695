import { definePageApi } from '@/shell/page-api'

/** One thing to look at: pictures, a video or a page of the web. */
export interface PreviewedMedia {
  type: 'image' | 'video' | 'iframe'
  title?: string
  fileId?: string[]
  videoUrl?: string
  h5Url?: string
}

export const mediaPreview = definePageApi<PreviewedMedia>('/pages/trading/purview/purview')
