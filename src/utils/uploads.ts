import { inject, onBeforeUnmount, provide, type InjectionKey } from 'vue'
import { toast } from '@/shell/notices'
import type { Page, UploadState } from '@/shell/page'

/** A page, or a part of it that can close before the page does. */
type Part = Pick<Page, 'uploads'>

const partKey: InjectionKey<Part> = Symbol('part')

/** Makes a component a part that knows the files inside it. To be its `setup`. */
export function partWithUploads(): Part {
  const part: Part = { uploads: new Set() }
  provide(partKey, part)
  return part
}

/** Tells the page, and the nearest part around, how the files of a component stand, for as long as it is drawn. To be called in `created`. */
export function registerUploads(page: Page, state: () => UploadState): void {
  const told = [page, inject(partKey, undefined)]
  told.forEach((it) => it?.uploads.add(state))
  onBeforeUnmount(() => told.forEach((it) => it?.uploads.delete(state)))
}

/** Whoever sends or closes something asks first: a file that is seen there but not stored would be missing. */
export function checkUploads({ uploads }: Part, wait = '上传中'): boolean {
  const states = [...uploads].map((read) => read())
  if (states.includes('busy')) toast(wait)
  else if (states.includes('failed')) toast('有文件没有上传成功，请重试或删除')
  else return true
  return false
}
