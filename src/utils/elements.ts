import { nextTick, onBeforeUnmount, type ComponentPublicInstance } from 'vue'
import { pages } from '@/shell/pages'

type Component = ComponentPublicInstance & Record<string, any>

/** The nearest ancestor component with this name, or `false`. */
export function $parent(component: Pick<ComponentPublicInstance, '$parent'>, name: string): Component | false {
  let ancestor = component.$parent
  while (ancestor && ancestor.$options.name !== name) ancestor = ancestor.$parent
  return (ancestor as Component | null) ?? false
}

/** Looks up elements only inside the component, as ids repeat between pages. A page's popups are in its layer. */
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

/** Measures inside the top page. */
export const getRect: Measure = async (selector: string, all?: boolean): Promise<any> => {
  const page = pages.stack.at(-1)?.vm
  if (!page) throw new Error('没有获取到dom')
  return $dGetRect.call(page, selector, all)
}

/** What `getParentData` sets in a component. */
export interface KitChild {
  parent?: Component | false
  parentData?: Record<string, unknown>
}

/** Stores the nearest ancestor with this name as `parent`, and copies its values for the keys of `parentData`. */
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
