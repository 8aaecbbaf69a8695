/*
 * Lists the rows for pages under /pages/mail, all with the same requirement and the same
 * navigation style.
 */
import type { RouteEntry } from '@/shell/routes'

/**
 * One object is shared by all rows, and the route table copies rows only shallowly, so changing it
 * at run time would change every mail page.
 */
const meta = { needsEnterprise: true }

export default [
  { path: '/pages/mail/account/group', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/mail/account/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/mail/initPage/initPage', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/mail/mail-list/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/mail/mail/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/mail/view-mail/index', meta, window: { navigationStyle: 'custom' } },
  { path: '/pages/mail/write/index', meta, window: { navigationStyle: 'custom' } },
] satisfies RouteEntry[]
