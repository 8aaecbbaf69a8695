import { definePageApi } from '@/shell/page-api'

/** Pictures, a video or a web page to view. */
export interface PreviewedMedia {
  type: 'image' | 'video' | 'iframe'
  title?: string
  fileId?: string[]
  videoUrl?: string
  h5Url?: string
}

export const mediaPreview = definePageApi<PreviewedMedia>('/pages/trading/purview/purview')
