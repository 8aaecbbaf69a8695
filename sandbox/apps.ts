import { perWorld, type World } from './core'
import type { Role, Membership, Unit } from './records'

/**
 * An app for enterprises, with menus in the application centre, on the home pages and in PDA mode. To add one, create a file in `apps/`
 * that exports it as `app`.
 */
export interface SampleApp {
  /** Sent as the business id in all requests of the app. */
  id: string
  name: string
  icon: string
  /** Codes of the enterprises that have the app; all if missing. */
  units?: string[]
  menus: SampleMenu[]
  /** Id of the page that opens in PDA mode; without it the app isn't offered there. */
  pdaPage?: string
}

export interface SampleMenu {
  id: string
  name: string
  icon: string
  /** Missing for folders, and for menus without a function. */
  opens?: 'list' | 'affair' | 'report'
  pageId?: string
  functionId?: string
  report?: { id: string; version: 2 | 3 }
  /** Opens the form for a new record at once. */
  create?: boolean
  /** The roles that see the menu; all if missing. */
  roles?: Role[]
  children?: SampleMenu[]
}

const files = import.meta.glob<SampleApp>('./apps/*.ts', { eager: true, import: 'app' })
export const apps = Object.values(files).filter(Boolean)
/** The apps in a world; a test may add some. */
export const appsIn = perWorld(() => [...apps])

const filterVisible = (menus: SampleMenu[], membership: Membership): SampleMenu[] =>
  menus
    .filter(({ roles }) => !roles || roles.some((role) => membership.roles.includes(role)))
    .map((menu) => (menu.children ? { ...menu, children: filterVisible(menu.children, membership) } : menu))
    .filter(({ opens, children }) => opens || !children || children.length > 0)

/** The apps of an enterprise, with the menus that this member may use. */
export const appsOf = (world: World, unit: Unit, membership: Membership): SampleApp[] =>
  appsIn(world)
    .filter(({ units }) => !units || units.includes(unit.uniqueCode))
    .map((app) => ({ ...app, menus: filterVisible(app.menus, membership) }))
    .filter(({ menus }) => menus.length > 0)
