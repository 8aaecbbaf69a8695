import { nextTick } from 'vue'
import { platformSystemid } from '@/http/common'
import { quiet } from '@/http/endpoints'
import { beforeRestart } from '@/shell/code'
import { dialog, toast } from '@/shell/notices'
import type { Page, Unit } from '@/shell/page'
import { pages } from '@/shell/pages'
import type { Query } from '@/shell/routes'
import { isNative, isReloaded, newId } from '@/shell/system'
import { hasPendingSubmit, pendingSubmits } from '@/submit/pending-submits'
import type { Store } from '@/store'
import { datetime } from '@/utils/datetime'
import { addPageOfPreviousLogin } from '@/utils/login'
import { Snapshots } from './snapshots'
import { onInput } from './on-input'
import { restorers, partsOf, openingCalls, type Typed, type OpeningCall } from './persist-input'
import { waitForHome } from '@/utils/until-home'

/** The saved state of a page, and the messages from its opener. */
interface SavedPage {
  /** Stays the same when the page is restored. Older versions of the app saved none. */
  id?: string
  route: string
  query: Query
  told: [name: string, payload: unknown][]
  typed: Typed
  wasSending: boolean
  /** Uploads were pending or had failed: their files are lost. */
  lacksFiles: boolean
  way?: OpeningCall
  /** The page's enterprise, and the user's roles there. */
  unit?: Unit
  /** The page above, which only returns a result to this one. */
  above?: SavedPage
  /** The page has no input, and is restored only after a reload. */
  isUntouched?: boolean
}

/** The pages that one run of the app has saved. */
interface SavedRun {
  account?: string
  at: number
  /** The route of the lowest page, which a link may have opened. */
  lowest?: string
  pages: SavedPage[]
}

/** Restored as soon as the page's parts are ready. */
type UnrestoredInput = Pick<SavedPage, 'id' | 'typed' | 'above'>
const unrestoredInputs = new WeakMap<Page, UnrestoredInput>()
const ownId = newId()

/** The pages to save, from bottom to top. A page that only returns a result is saved inside its opener. */
function capturePages(): SavedPage[] {
  // A page that was left during a submit reappears if the submit fails.
  const hiddenPages = pages.mounted.filter((page) => page.isSubmitting && !pages.stack.includes(page))
  return [...pages.stack, ...hiddenPages].reduceRight<SavedPage[]>((saved, page) => {
    const above = saved[0]?.way ? saved.shift() : undefined
    return [...capturePage(page, above), ...saved]
  }, [])
}

/** Files that aren't uploaded, or input on a page that can't be saved. */
const hasUnrecoverableInput = () =>
  pages.mounted.some(
    (page) => [...page.uploads].some((state) => state()) || (page.hasUnsaved && !partsOf(page).size && !openingCalls.has(page)),
  )

/** Whether a page is useful after a reload without its opener: by its `standsAlone` hook, or if the opener expects no result. */
function standsAlone(page: Page): boolean {
  if (isNative || page === pages.stack[0] || openingCalls.has(page)) return false
  const [stands = !page.opener.hasListener] = page.hook('standsAlone')
  return stands === true
}

function capturePage(page: Page, above: SavedPage | undefined): SavedPage[] {
  const unrestored: UnrestoredInput = unrestoredInputs.get(page) ?? { id: ownId + page.id, typed: {} }
  above ??= unrestored.above
  const parts = [...partsOf(page)]
  const openingCall = openingCalls.get(page)
  const isTouched = page.hasUnsaved || page.state.submitting || (openingCall && parts.some(([, { isEdited }]) => isEdited?.()))
  // Without saved input there is nothing to restore, unless the opener knows it.
  const isKept = () => openingCall || Object.keys(unrestored.typed).length > 0 || parts.some(([, { isEdited }]) => isEdited?.() ?? true)
  const isUntouched = !above && !(isTouched && isKept())
  if (isUntouched && !standsAlone(page)) return []
  const typed: Typed = isUntouched ? {} : { ...Object.fromEntries(parts.map(([part, { read }]) => [part, read()])), ...unrestored.typed }
  const { JWT: _, ...query } = page.query
  const lacksFiles = [...page.uploads].some((state) => state())
  const { route, opener, state: pageState } = page
  return [
    {
      id: unrestored.id,
      route,
      query,
      // Its opener sends them again; they may contain more than can be saved.
      told: openingCall ? [] : [...opener.received],
      typed,
      wasSending: pageState.submitting || (!isUntouched && hasPendingSubmit(page)) || Boolean(above?.wasSending),
      lacksFiles,
      way: openingCall,
      unit: page.unit,
      above,
      isUntouched,
    },
  ]
}

function restoreInput(page: Page, saved: UnrestoredInput): void {
  const { typed, above } = saved
  const parts = partsOf(page)
  for (const [part, typing] of parts) {
    if (typing.isLoading || !(part in typed)) continue
    const value = typed[part]
    delete typed[part]
    if (typing.write(value) !== false) continue
    for (const rest in typed) delete typed[rest]
    return void delete saved.above
  }
  const { part = '', method = '', given = [] } = above?.way ?? {}
  const opener = parts.get(part)
  if (!above || !opener?.component || opener.isLoading || Object.keys(typed).length) return
  delete saved.above
  void nextTick(() => reopenPage(above, () => opener.component![method](...given)))
}

async function reopenPage(saved: SavedPage, reopen?: () => Promise<void>): Promise<void> {
  const { id, route, query, told: messages, typed, above, lacksFiles, unit } = saved
  const [lowest, ...others] = pages.stack
  // After a reload, the link has already opened the page again.
  const isAlreadyOpen = !others.length && lowest?.route === route && JSON.stringify(lowest.query) === JSON.stringify(query)
  if (reopen) await reopen()
  else if (!isAlreadyOpen) {
    const port = await pages.open(`/${route}`, query, { force: true, unit })
    for (const [name, payload] of messages) port.emit(name, payload)
  }
  const page = pages.stack.at(-1)!
  // The page was already visible before.
  if (isReloaded) page.state.motion = ''
  if (page.route !== route) return
  addPageOfPreviousLogin(page)
  if (saved.wasSending && !above?.wasSending) for (const sent of pendingSubmits()) sent.sender ??= page
  await nextTick()
  const unrestored: UnrestoredInput = { id, typed, above }
  unrestoredInputs.set(page, unrestored)
  restorers.set(page, () => restoreInput(page, unrestored))
  // Otherwise, input that only the opener has saved wouldn't count as the user's.
  const isFilledByOpener = Boolean(reopen) && !Object.keys(typed).length
  page.unsaved.add(() => isFilledByOpener || Boolean(unrestored.above) || Object.keys(typed).length > 0)
  restoreInput(page, unrestored)
  if (lacksFiles) toast('有照片或文件还没有上传成功，请重新添加', 5000)
}

/** Saves the user's input, and offers to restore it after the app has ended unexpectedly. */
export async function recoverPages($d: HelperObject, store: Store): Promise<void> {
  const snapshots = await Snapshots.open<SavedRun>()
  // Two runs may contain the same page, if the app ended before all were restored, or a tab was duplicated. The latest version counts.
  const earlier = [...(await snapshots.earlier())].sort(([, one], [, other]) => other.at - one.at)
  const knownIds = new Set<string | undefined>()
  for (const [, saved] of earlier) {
    saved.pages = saved.pages.filter(({ id }) => !knownIds.has(id))
    for (const { id } of saved.pages) if (id) knownIds.add(id)
  }
  const saveSnapshot = (isUrgent = false) => {
    const capturedPages = capturePages().filter(({ isUntouched }) => !isUntouched || store.vJWT)
    const saved = { account: store.vUserInfo.accountId, at: Date.now(), lowest: pages.stack[0]?.route, pages: capturedPages }
    return snapshots.save(capturedPages.length ? saved : undefined, isUrgent)
  }
  onInput(saveSnapshot)
  beforeRestart(async () => {
    if (hasUnrecoverableInput()) return false
    await saveSnapshot(true)
    return true
  })
  const offerRestore = async ([run, saved]: [string, SavedRun]) => {
    const isOtherAccount = () => saved.account !== store.vUserInfo.accountId
    // Not after a reload: there, the pages of several runs open above each other.
    if (!isReloaded) {
      await waitForHome(store, saved.lowest)
      saved.pages = saved.pages.filter(({ isUntouched }) => !isUntouched)
    }
    // After a reload or by a link, pages are restored without asking, unless a submit is pending.
    const restoresSilently = (isReloaded || !pages.stack[0]!.routeEntry.meta.isTabBar) && !hadPendingSubmit(saved)
    const shouldRestore = saved.pages.length > 0 && !isOtherAccount() && (restoresSilently || !(await dialog(restoreDialog(saved))))
    // The login may have expired in the meantime.
    if (shouldRestore && !restoresSilently) await waitForHome(store, saved.lowest)
    const saveRemaining = async (missing: SavedPage[]) => {
      // Until the next line, both runs contain the restored pages.
      await saveSnapshot()
      await snapshots.drop(run, missing.length ? { ...saved, pages: missing } : undefined)
    }
    const pagesToRestore = shouldRestore && !isOtherAccount() ? saved.pages : []
    let missing = pagesToRestore
    for (const page of pagesToRestore) {
      // Only the last page may open another one itself: those above the others are restored.
      if (page !== pagesToRestore.at(-1)) delete page.query.openId
      const currentUnit = store.vUnits.find(({ uniqueCode }) => uniqueCode === page.unit?.uniqueCode)
      const isReopened = await reopenPage({ ...page, unit: page.unit && { ...page.unit, ...currentUnit } }).then(() => true, console.error)
      if (!isReopened || page.isUntouched) continue
      missing = missing.filter((it) => it !== page)
      await saveRemaining(missing)
    }
    // A page that could not be opened is offered once more at the next start.
    await saveRemaining(missing.filter(({ isUntouched }) => !isUntouched))
  }
  // If pages opened at the same time, only one would remain, and the others would count as restored.
  let lastOffer = Promise.resolve()
  let loginCheck: Promise<unknown> | undefined
  const restoreRun = async (run: [string, SavedRun]) => {
    const { lowest } = run[1]
    await waitForHome(store, lowest)
    // The login may have expired overnight: then the pages wait for the next one, unless a link has opened its page.
    if (isReloaded && pages.stack[0]!.routeEntry.meta.isTabBar) {
      // Without a response, the login counts as valid.
      await (loginCheck ??= $d.api.org.authinfo({ systemid: platformSystemid }, [], { ...quiet, timeout: 5000 }).catch(() => {}))
      await waitForHome(store, lowest)
    }
    await (lastOffer = lastOffer.catch(console.error).then(() => offerRestore(run)))
  }
  await Promise.all(earlier.map(restoreRun))
}

const hadPendingSubmit = ({ pages: saved }: SavedRun) => saved.some((page) => page.wasSending)

/** The back key means "继续填写", so that nothing is lost. */
function restoreDialog(saved: SavedRun) {
  const { at } = saved
  const isToday = new Date(at).toDateString() === new Date().toDateString()
  const inputText = `${isToday ? '上次' : datetime.formatDate2Str('M月d日', at)}填写的内容`
  const content = hadPendingSubmit(saved)
    ? `${inputText}可能已经提交成功，再次提交时会先核实。确定不再填写吗？`
    : `${inputText}还没有保存，确定不要了吗？`
  return { content, confirmText: '不需要了', cancelText: '继续填写', isCancelMain: true }
}
