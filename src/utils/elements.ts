import { nextTick, onBeforeUnmount, type ComponentPublicInstance } from 'vue'
import { pages } from '@/shell/pages'

type Component = ComponentPublicInstance & Record<string, any>

/** The nearest component of that name around the given one, or false. */
export function $parent(component: Pick<ComponentPublicInstance, '$parent'>, name: string): Component | false {
  let around = component.$parent
  while (around && around.$options.name !== name) around = around.$parent
  return (around as Component | null) ?? false
}

/** Elements are looked up inside one component, since ids repeat between pages; a page's popups lie in its layer. */
async function measure(component: ComponentPublicInstance, selector: string): Promise<DOMRect[]> {
  await nextTick()
  const element = component.$el as Node
  const roots = [element instanceof Element ? element : element.parentElement]
  if (component === component.$page?.vm) roots.push(component.$page.layer)
  const found = roots.flatMap((root) => (root ? [...(root.matches(selector) ? [root] : []), ...root.querySelectorAll(selector)] : []))
  return found.map((it) => it.getBoundingClientRect())
}

export interface Measure {
  (selector: string): Promise<DOMRect>
  (selector: string, all: true): Promise<DOMRect[]>
}

async function $dGetRect(this: ComponentPublicInstance, selector: string, all?: boolean): Promise<any> {
  const found = await measure(this, selector)
  if (all) return found
  if (!found[0]) throw new Error('没有获取到dom')
  return found[0]
}

/** Measures inside the page that is on top. */
export const getRect: Measure = async (selector: string, all?: boolean): Promise<any> => {
  const page = pages.stack.at(-1)?.vm
  if (!page) throw new Error('没有获取到dom')
  return $dGetRect.call(page, selector, all)
}

/** What a child keeps about the component around it. */
export interface KitChild {
  parent?: Component | false
  parentData?: Record<string, unknown>
}

/** Keeps the component of that name around this one as `parent`, and takes over the values named in `parentData`. */
function getParentData(this: ComponentPublicInstance & KitChild, name = ''): void {
  const isNew = this.parent === undefined
  const parent = (this.parent = $parent(this, name))
  if (!parent) return
  for (const key of Object.keys(this.parentData ?? {})) this.parentData![key] = parent[key]
  if (!isNew) return
  onBeforeUnmount(() => {
    const children: unknown[] | undefined = parent.children
    const index = children?.indexOf(this) ?? -1
    if (index >= 0) children!.splice(index, 1)
  }, this.$)
}

/** Members of every component. */
export const kitMembers = {
  $dGetRect,
  getParentData,
  preventEvent: (event?: { stopPropagation?(): void }) => event?.stopPropagation?.(),
}

export interface KitMembers {
  $dGetRect: Measure
  getParentData(name?: string): void
  preventEvent(event?: { stopPropagation?(): void }): void
}
