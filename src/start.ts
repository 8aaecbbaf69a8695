import { watch } from 'vue'
import { routes } from './routes'
import { followBackKey } from './shell/history'
import { makeRoomForKeyboard } from './shell/keyboard'
import { launchLink, onLink } from './shell/links'
import { dialog } from './shell/notices'
import { unsavedChangesDialog, pages } from './shell/pages'
import { parseAddress } from './shell/routes'
import { isNative, isReloaded, linkedPage, restart, system, takeLink } from './shell/system'
import { isTestBuild } from './shell/test-build'
import { currentIndexUrl } from './utils/modes'

const entryPage = '/pages/guide/judge'

/** The pages that links from outside the app may open. */
const openToLinks = [
  '/pages/bcenterbiz/enterprise-settlement/index',
  '/pages/bcenterbiz/meeting-share/index',
  '/pages/customized/vtq/index',
  '/pages/trading/factory-details/index',
]
function isOpenToLinks(link: string): boolean {
  const { route, query } = parseAddress(link)
  // A shared record is read-only, and the server checks who may read it.
  return openToLinks.includes(`/${route}`) || (route === 'pages/enterprise/form-page/index' && query.fromPage === 'shared')
}

/** On a phone, the app does nothing else until the user has agreed. */
export async function askConsent(): Promise<void> {
  pages.register(routes)
  followBackKey()
  await pages.open('/pages/guide/consent')
  system.closeSplash()
}

/** Opens the page in the address, else the entry page, which selects the first tab. */
export async function openFirstPage(): Promise<void> {
  pages.register(routes)
  pages.home = currentIndexUrl
  // Only a reload returns to the last linked page. On a phone, nothing else loads the app again.
  if (!isReloaded && !isNative) linkedPage.forget()
  const link = takeLink() || (await launchLink())
  followBackKey()
  makeRoomForKeyboard()
  onLink(openLink)
  const [path = ''] = link.split('?')
  // A link can also be entered in the address bar of the open app; in development and tests, any page can.
  addEventListener('hashchange', () => (isTestBuild || isOpenToLinks(location.hash.slice(1))) && restart())
  const linked = isOpenToLinks(link) ? link : linkedPage.get()
  if (isTestBuild && path.startsWith('kit')) await openKit(path.slice(4))
  else if (isTestBuild && !isOpenToLinks(link) && pages.has(path)) await pages.open(link)
  else if (pages.has(linked)) await openLinked(linked)
  else {
    await pages.open(entryPage)
    // The entry page closes the splash screen itself.
    if (routes.find((row) => row.path === entryPage)?.load) return
  }
  system.closeSplash()
}

/** Opens a link tapped while the app is running on a phone. If it contains a login, all pages of the present login are closed. */
async function openLink(link: string): Promise<void> {
  if (!isOpenToLinks(link)) return
  // The entry page will soon be replaced by the first tab.
  while ([undefined, entryPage].includes(pages.stack[0] && `/${pages.stack[0].route}`)) await new Promise((done) => setTimeout(done, 100))
  if (!link.includes('JWT=')) return void pages.open(link)
  const dialogOptions = { ...unsavedChangesDialog, content: '填写的内容还没有保存，确定要离开并打开链接吗？' }
  if (!pages.hasUnsaved || (await dialog(dialogOptions))) await pages.relaunch(link)
}

/** Opens a linked page. A reload returns to it, or to the page that has replaced it, until a tab page opens. */
async function openLinked(address: string): Promise<void> {
  linkedPage.keep(address)
  await pages.open(address)
  const stop = watch(
    () => pages.stack[0]!,
    ({ route, query, routeEntry }) => {
      // The login page returns to the linked page.
      if (query.routeAfterLogin) return
      if (!routeEntry.meta.isQuit) return linkedPage.keep(`/${route}?${new URLSearchParams(query)}`)
      linkedPage.forget()
      stop()
    },
  )
}

async function openKit(name: string): Promise<void> {
  pages.register([{ path: '/kit', meta: {}, window: { navigationBarTitleText: '组件' }, load: () => import('./demo-page/demo-page.vue') }])
  await pages.open('/kit', { name })
}
