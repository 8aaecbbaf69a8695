/*
 * Maps the element names of a form to Vue components that are fetched on demand and shared through
 * `loaded`. `fieldOf` only reads that map synchronously, so `loadFields` must have finished before
 * a form looks up its fields.
 */
import { markRaw, type Component, type ComponentCustomOptions } from 'vue'
import { fetchCode } from '@/shell/code'
import type { Page } from '@/shell/page'
import { elementTypes } from './elementTypes'

const modules = import.meta.glob<{ default: Component }>(['./b-*/b-*.vue', '!./b-quote/*'])
type Field = Component & ComponentCustomOptions
const loaded = new Map<string, Field>()

/** Loads the components of a form's fields before it is rendered. */
export async function loadFields(fields: { elementName: string }[], page: Page): Promise<void> {
  const load = () => fetchFields(fields.map(({ elementName }) => elementName))
  await fetchCode(load, '表单加载失败，请检查网络后重新打开', () => page.isTop, false)
}

async function fetchFields(elementNames: Iterable<string>): Promise<void> {
  // Element names can share a tag, so the set fetches each component once; names without a known
  // tag are dropped.
  const tags = new Set([...elementNames].map((name) => elementTypes[name]?.tag).filter((tag) => tag !== undefined))
  await Promise.all(
    [...tags].map(async (tag) => {
      if (loaded.has(tag)) return
      // Stored only after the import succeeds, so a tag that failed in `prepareFields` is
      // requested again by `loadFields`.
      loaded.set(tag, markRaw((await modules[`./${tag}/${tag}.vue`]!()).default))
    }),
  )
}

/** Loads the most common components while the form's data is still loading. */
export function prepareFields(): void {
  void fetchFields(['inputbox', 'staff', 'department', 'number', 'pull_down', 'calendar_date']).catch(() => {})
}

export const fieldOf = (elementName: string): Field | undefined => loaded.get(elementTypes[elementName]?.tag ?? '')
