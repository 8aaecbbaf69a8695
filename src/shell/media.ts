import { reactive, shallowReactive } from 'vue'
import type { Page } from './page'

/** The pictures or video above all pages; `ImageViewer.vue` renders them. */
export const preview = reactive({ urls: [] as string[], current: 0, isVideo: false, close: () => {} })

/** Shows pictures full screen, starting with `current`; resolves when they are closed. */
export function previewImage(urls: string[], current: string | number = 0): Promise<void> {
  preview.close()
  if (!urls.length) return Promise.resolve()
  preview.urls = urls
  preview.isVideo = false
  preview.current = Math.max(0, typeof current === 'number' ? current : urls.indexOf(current))
  return new Promise((closed) => {
    preview.close = () => {
      preview.urls = []
      closed()
    }
  })
}

export function previewVideo(url: string): Promise<void> {
  const closed = previewImage([url])
  preview.isVideo = true
  return closed
}

export type MediaKind = 'image' | 'video'

/** The choice between camera and album; `SourceSheet.vue` renders it above the page that needs a picture. */
export const sources = shallowReactive({
  page: undefined as Page | undefined,
  isOpen: false,
  kinds: [] as MediaKind[],
  resolve: (_source?: MediaKind | 'album') => {},
})
