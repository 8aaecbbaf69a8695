import { onBeforeUnmount } from 'vue'
import { toast } from '@/shell/notices'
import type { Page, UploadState } from '@/shell/pages'

/** Tells the page how the files of a component stand, for as long as it is drawn. To be called in `created`. */
export function reportUploads(page: Page, state: () => UploadState): void {
  page.uploads.add(state)
  onBeforeUnmount(() => page.uploads.delete(state))
}

/** Whoever sends asks first: a file that is seen on the page but not stored would be missing. */
export function hasAllFiles(page: Page): boolean {
  const states = [...page.uploads].map((read) => read())
  if (states.includes('busy')) toast('上传中')
  else if (states.includes('failed')) toast('有文件没有上传成功，请重试或删除')
  else return true
  return false
}
