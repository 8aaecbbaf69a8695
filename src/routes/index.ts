import NoPage from '@/shell/NoPage.vue'
import type { PageModule, RegisteredRoute, RouteEntry } from '@/shell/routes'

const tables = import.meta.glob<{ default: RouteEntry[] }>('./areas/*.ts', { eager: true })

/** Opened at the start. The list of all other page files is loaded later. */
const first = import.meta.glob<Awaited<ReturnType<PageModule>>>([
  '/src/pages/guide/{judge,guide}.vue',
  '/src/pages/{market,bcenterbiz/index}/index/index.vue',
])

export const findPages = async () => (await import('virtual:pages')).default

const noPage: PageModule = async () => ({ default: NoPage })

/** Every page of the app. */
export const routes: RegisteredRoute[] = Object.values(tables)
  .flatMap((table) => table.default)
  .map((row) => {
    const file = `/src${row.path}.vue`
    return { ...row, load: first[file] ?? (async () => ((await findPages())[file] ?? noPage)()) }
  })
