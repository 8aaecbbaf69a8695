import { inject, onBeforeUnmount, provide, type InjectionKey } from 'vue'
import { toast } from '@/shell/notices'
import type { Page, UploadState } from '@/shell/page'

/** A page, or a part of it that can close before the page does. */
type Part = Pick<Page, 'uploads'>

const partKey: InjectionKey<Part> = Symbol('part')

/** The `setup` of a component that collects the uploads inside it. */
export function collectUploads(): Part {
  const part: Part = { uploads: new Set() }
  provide(partKey, part)
  return part
}

/**
 * Reports the state of a component's uploads to the page and the nearest part around it, until the component is unmounted. Call it in
 * `created`.
 */
export function registerUploads(page: Page, state: () => UploadState): void {
  const parts = [page, inject(partKey, undefined)]
  parts.forEach((it) => it?.uploads.add(state))
  onBeforeUnmount(() => parts.forEach((it) => it?.uploads.delete(state)))
}

/** Call this before submitting or closing: returns `false` if a visible file isn't stored, as it would be missing. */
export function checkUploads({ uploads }: Part, wait = '上传中'): boolean {
  const states = [...uploads].map((read) => read())
  if (states.includes('busy')) toast(wait)
  else if (states.includes('failed')) toast('有文件没有上传成功，请重试或删除')
  else return true
  return false
}
