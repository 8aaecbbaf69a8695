import { perWorld, type World } from './core'
import type { Role, Membership, Unit } from './records'

/**
 * An app that enterprises work with: its menus stand in the application centre, on the home pages and in the PDA mode.
 * A file in `apps/` gives its own as `export const app: SampleApp = { … }`; nothing else is needed to offer it.
 */
export interface SampleApp {
  /** The business id of all calls of the app. */
  id: string
  name: string
  icon: string
  /** The codes of the enterprises that have it; all when missing. */
  units?: string[]
  menus: SampleMenu[]
  /** The page that the handheld terminal opens; an app without one is not offered there. */
  pdaPage?: string
}

export interface SampleMenu {
  id: string
  name: string
  icon: string
  /** Folders have none, and menus that nobody has bound to a function yet. */
  opens?: 'list' | 'affair' | 'report'
  pageId?: string
  functionId?: string
  report?: { id: string; version: 2 | 3 }
  /** Opens the form for a new record at once. */
  create?: boolean
  /** Who sees it; everybody when missing. */
  roles?: Role[]
  children?: SampleMenu[]
}

const files = import.meta.glob<SampleApp>('./apps/*.ts', { eager: true, import: 'app' })
export const apps = Object.values(files).filter(Boolean)
/** What the enterprises of a world have; a test may add some. */
export const appsIn = perWorld(() => [...apps])

const visible = (menus: SampleMenu[], membership: Membership): SampleMenu[] =>
  menus
    .filter(({ roles }) => !roles || roles.some((role) => membership.roles.includes(role)))
    .map((menu) => (menu.children ? { ...menu, children: visible(menu.children, membership) } : menu))
    .filter(({ opens, children }) => opens || !children || children.length > 0)

/** The apps of an enterprise with the menus that somebody may use there. */
export const appsOf = (world: World, unit: Unit, membership: Membership): SampleApp[] =>
  appsIn(world)
    .filter(({ units }) => !units || units.includes(unit.uniqueCode))
    .map((app) => ({ ...app, menus: visible(app.menus, membership) }))
    .filter(({ menus }) => menus.length > 0)
