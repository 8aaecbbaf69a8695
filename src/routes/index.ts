import type { PageModule, RegisteredRoute, RouteEntry } from '@/shell/routes'

const modules = import.meta.glob<Awaited<ReturnType<PageModule>>>([
  '../pages/**/*.vue',
  '../wasteOilPages/**/*.vue',
  '../corvex-ui/components/d-avatar-cropper/d-avatar-cropper.vue',
])

const tables = import.meta.glob<{ default: RouteEntry[] }>('./areas/*.ts', { eager: true })

/** Every page of the app; one without a file of its own is not open to users yet. */
export const routes: RegisteredRoute[] = Object.values(tables)
  .flatMap((table) => table.default)
  .map((row) => ({ ...row, load: modules[`..${row.path}.vue`] }))
