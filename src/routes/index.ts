import closed from 'virtual:closed-pages'
import type { PageModule, RegisteredRoute, RouteEntry } from '@/shell/routes'

const tables = import.meta.glob<{ default: RouteEntry[] }>('./areas/*.ts', { eager: true })

/** They come with the app itself; of the others even the files' names are fetched when the first one is opened. */
const first = import.meta.glob<Awaited<ReturnType<PageModule>>>('/src/pages/guide/{judge,guide}.vue')

const find = async (file: string) => {
  const { default: pages } = await import('virtual:pages')
  return pages[file]!()
}

/** Every page of the app; one without a file of its own is not open to users yet. */
export const routes: RegisteredRoute[] = Object.values(tables)
  .flatMap((table) => table.default)
  .map((row) => {
    const file = `/src${row.path}.vue`
    return { ...row, load: closed.includes(row.path) ? undefined : (first[file] ?? (() => find(file))) }
  })
