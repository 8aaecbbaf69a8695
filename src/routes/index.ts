import pages from 'virtual:pages'
import type { RegisteredRoute, RouteEntry } from '@/shell/routes'

const tables = import.meta.glob<{ default: RouteEntry[] }>('./areas/*.ts', { eager: true })

/** Every page of the app; one without a file of its own is not open to users yet. */
export const routes: RegisteredRoute[] = Object.values(tables)
  .flatMap((table) => table.default)
  .map((row) => ({ ...row, load: pages[`/src${row.path}.vue`] }))
