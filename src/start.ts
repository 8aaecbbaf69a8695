import { watch } from 'vue'
import { routes } from './routes'
import { followBackKey } from './shell/history'
import { pages } from './shell/pages'
import { linkedPage, restart, system, takeLink } from './shell/system'
import { isTrial } from './shell/trial'
import { currentIndexUrl } from './utils/utils'

const entry = '/pages/guide/judge'

/** What links from outside the app may open. */
const openToLinks = [
  '/pages/bcenterbiz/enterprise-settlement/index',
  '/pages/bcenterbiz/meeting-share/index',
  '/pages/customized/vtq/index',
  '/pages/trading/factory-details/index',
]

/** Opens the page that the address asks for, else the entry page, which finds the first tab. */
export async function openFirstPage(): Promise<void> {
  pages.register(routes)
  pages.home = currentIndexUrl
  const link = takeLink()
  followBackKey()
  const [path = ''] = link.split('?')
  // A link may also be put into the address of the open app.
  addEventListener('hashchange', () => openToLinks.includes(location.hash.slice(1).split('?')[0]!) && restart())
  const linked = openToLinks.includes(path) ? link : linkedPage.get()
  if (isTrial && path.startsWith('kit')) await openKit(path.slice(4))
  else if (isTrial && !openToLinks.includes(path) && pages.has(path)) await pages.open(link)
  else if (pages.has(linked)) await openLinked(linked)
  else {
    await pages.open(entry)
    // The entry page takes the launch picture away itself.
    if (routes.find((row) => row.path === entry)?.load) return
  }
  system.closeSplash()
}

/** A reload comes back here as long as the page that the link has led to is the first one. */
async function openLinked(address: string): Promise<void> {
  linkedPage.keep(address)
  await pages.open(address)
  const stop = watch(
    () => pages.stack[0]!,
    ({ route, query, row }) => {
      if (!row.meta.isQuit) return linkedPage.keep(`/${route}?${new URLSearchParams(query)}`)
      linkedPage.forget()
      stop()
    },
  )
}

async function openKit(name: string): Promise<void> {
  pages.register([{ path: '/kit', meta: {}, window: { navigationBarTitleText: '组件' }, load: () => import('./demo-page/demo-page.vue') }])
  await pages.open('/kit', { name })
}
