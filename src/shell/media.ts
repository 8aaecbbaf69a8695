import { reactive, shallowReactive } from 'vue'
import type { Page } from './page'

/** The pictures that lie over all pages now; `ImageViewer.vue` draws them. */
export const preview = reactive({ urls: [] as string[], current: 0, isVideo: false, close: () => {} })

/** Shows pictures over the whole screen, beginning with one of them; ends when they are closed. */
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

/** Plays a video over the whole screen. */
export function previewVideo(url: string): Promise<void> {
  const closed = previewImage([url])
  preview.isVideo = true
  return closed
}

export type MediaKind = 'image' | 'video'

/** The question where a picture shall come from; `SourceSheet.vue` draws it over the page that needs one. */
export const sources = shallowReactive({
  page: undefined as Page | undefined,
  isOpen: false,
  kinds: [] as MediaKind[],
  answer: (_source?: MediaKind | 'album') => {},
})
