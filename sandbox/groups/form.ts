/*
 * Answers form requests: it runs functions, describes pages and functions, checks rights, lists
 * options and locks records. Page and resource handlers first find the form, then narrow its
 * functions by kind and by `mayRun`, and convert the rest for the client. Running a function is
 * left to `runCommand`. The controls change the apps, forms and locks of the same world that the
 * handlers read, so their effect shows in later requests.
 */
import type { CascadeBatch, EnumBatch, PageRecord } from '../../src/http/groups/form'
import { appsIn } from '../apps'
import { longForm, manyApps } from '../apps/many'
import { repairs } from '../apps/repairs'
import { reservations, reservationSearchMenuId } from '../apps/reservations'
import { formsIn, findForm, findFunction, mayRun } from '../forms/catalogue'
import { runCommand } from '../forms/command'
import { tabId } from '../forms/commands/list'
import { toQuoteFunction } from '../forms/definition'
import type { Options } from '../forms/fields'
import type { Form, Kind } from '../forms/form'
import { lock, locks, unlock } from '../forms/locks'
import { fieldsOf, isSubform } from '../forms/records'
import { handlerOf, toFunction } from '../forms/rights'
import { refuse, type HandlersFor, type Call, type Controls, type World } from '../core'
import { login, people, membershipsOf } from '../people'

/** The functions that a form offers as buttons. */
const buttonKinds: Kind[] = ['List', 'Show', 'Create', 'Update', 'Copy', 'UpOrDelForBpm', 'Delete', 'BatchDelete', 'BatchUpdate']
/**
 * The result follows the order of `form.functions`, not that of `kinds`. Only the membership is
 * taken from the call, so the page info can ask on behalf of another one.
 */
const functionsOf = (call: Pick<Call, 'membership'>, form: Form, kinds: Kind[]) =>
  Object.values(form.functions).filter((fn) => kinds.includes(fn.kind) && mayRun(call, form, fn))
const formOfPage = (call: Call) => findForm(call, ({ list }) => list.pageId === call.path[1])
/**
 * A form with the id `f1` is found by the resource id `f1-resource`.
 */
const formOfResource = (call: Call) => findForm(call, ({ id }) => `${id}-resource` === call.path[1])

/** The option lists with the requested ids. */
function optionsOf({ world, fields }: Call): Options[] {
  const ids = new Set((fields.ids ?? '').split(','))
  // A subform is replaced by its own fields, so that option lists used only inside subforms are
  // found too.
  const allFields = formsIn(world)
    .flatMap((form) => fieldsOf(form.fields))
    .flatMap((field) => (isSubform(field) ? fieldsOf(field.fields) : field))
  // Fields that share an option list yield it repeatedly. The handlers turn the result into an
  // object keyed by id, where the repeats collapse.
  return allFields.flatMap(({ options }) => (options && ids.has(options.id) ? options : []))
}

/**
 * Locks go by record id, so a record without one is refused before `lock` or `unlock` runs.
 */
const lockedRecord = ({ fields }: Call) => fields.dataId || refuse('请先保存数据')

/**
 * Getting a lock and extending it both call `lock`, so any difference between them has to come
 * from the lock's state. Of the two option requests, the plain batch gives only the top level of
 * each list, the tree batch the whole tree.
 */
export default {
  'GET /bizs/run_{0}/functions/{1}/excuter': (call) => runCommand('GET', call),
  'POST /bizs/run_{0}/functions/{1}/excuter': (call) => runCommand('POST', call),

  'GET /bizs/run_{0}/pages/{1}/purview': (call) => {
    const form = formOfPage(call)
    // If no tab matches, `functions` stays undefined and the filter below keeps all available
    // functions.
    const { functions } = form.tabs?.find((_, i) => tabId(form, i) === call.fields.tabId) ?? {}
    // A tab refers to functions by their keys in `form.functions`. They are compared by identity,
    // so `functionsOf` must return the form's own objects and not copies.
    const availableFunctions = functionsOf(call, form, buttonKinds).filter(
      (fn) => !functions || functions.some((name) => form.functions[name] === fn),
    )
    return availableFunctions.map((fn) => toFunction(form, fn, call.membership))
  },
  'GET /bizs/run_{0}/pages/{1}/info': (call): PageRecord => {
    const form = formOfPage(call)
    // Handheld terminals send this request without an enterprise.
    const membership = membershipsOf(call)[0] ?? call.membership
    // Without a `scanFunction`, the first `Show` function that the membership may run takes its
    // place. If there is none either, the answer has no scan entries.
    const scanner = form.scanFunction ? form.functions[form.scanFunction] : functionsOf({ membership }, form, ['Show'])[0]
    return {
      bizFunctionVos: functionsOf({ membership }, form, buttonKinds).map(({ id }) => ({
        id,
        groupName: `${form.biz}:${form.id}:${form.title}`,
      })),
      ...(form.scanField &&
        scanner && { pdaQueryUniqueName: form.key(form.scanField), pdaQueryFunction: toFunction(form, scanner, membership) }),
    }
  },
  'GET /bizs/{0}/functions/{1}/info': (call) => {
    const { form, fn } = findFunction(call, call.path[1])
    if (!mayRun(call, form, fn)) refuse(`您没有「${fn.name}」的权限`)
    return { ...toFunction(form, fn, call.membership), groupName: [form.biz, form.id, '表单', form.title, fn.name].join(':') }
  },
  'GET /bizs/run_{0}/purviewtree_check_one': (call) => {
    const { form, fn } = findFunction(call, call.fields.functionId)
    return mayRun(call, form, fn)
  },
  'GET /bizs/run_{0}/resources/{1}/func_{2}/list': (call) => {
    const form = formOfResource(call)
    // The candidates share one kind, so the filter on the `func_` part of the path keeps either
    // all of them or none.
    return functionsOf(call, form, ['Penetrate'])
      .filter(({ kind }) => handlerOf(kind) === call.path[2])
      .map((fn) => toFunction(form, fn, call.membership))
  },

  'GET /bizs/run_{0}/resources/{1}/quotefuncsearchlist': (call) => {
    const form = formOfResource(call)
    return functionsOf(call, form, ['Quote']).map((fn) => toQuoteFunction(form, fn))
  },

  'GET /sys_enum/batch': (call): EnumBatch =>
    Object.fromEntries(optionsOf(call).map(({ id, tree }) => [id, { enumValue: tree.map(({ key, value }) => ({ key, value })) }])),
  'GET /sys_enum/batch/tree': (call): CascadeBatch =>
    Object.fromEntries(optionsOf(call).map(({ id, tree }) => [id, { tree: { childList: tree } }])),

  'POST /form/data/lock/get': (call) => lock(call, lockedRecord(call)),
  'POST /form/data/lock/add/time': (call) => lock(call, lockedRecord(call)),
  'POST /form/data/lock/down': (call) => unlock(call, lockedRecord(call)),
} satisfies HandlersFor<'form'>

/** Opens a form's list, logged in as a person without an enterprise. */
function sharedLink(world: World, list: Record<string, string>) {
  // Each call logs in anew, and the token travels in the link.
  const JWT = login(
    world,
    people(world).persons.find(({ name }) => name === '赵新')!,
  ).token
  // `list` is spread last, so its entries replace defaults of the same name.
  const query = new URLSearchParams({ JWT, toPath: 'form-list', fromPage: 'outer_chain', vmode: 'default', ...list })
  // The query stands behind the `#`, so browsers don't send it with the request for `/`; the
  // page's own script reads it.
  return new Response(null, { status: 302, headers: { location: `/#/pages/customized/vtq/index?${query}` } })
}

/**
 * Parameters arrive as text, hence the quoted defaults and the conversions with `Number`.
 */
export const controls = {
  /** Adds as many apps as a large group has: `{ apps, menus }`. */
  manyApps: (world, { apps = '200', menus = '2000' }) => {
    // The apps are appended, so a second call adds to those of the first.
    appsIn(world).push(...manyApps(formsIn(world), Number(apps), Number(menus)))
  },
  /** The link that a workshop sends to its customers: opens the search for their repairs. */
  repairs: (world) => sharedLink(world, { ...repairs.list, outerChainMode: 'query' }),
  /** A shop's link for reserving goods; with `?search=1`, for finding reservations. */
  reservations: (world, { search }) => sharedLink(world, { ...reservations.list, ...(search && { menuId: reservationSearchMenuId }) }),
  /** Adds an app whose form has `{ fields }` required text fields. Calling it again replaces the form. */
  longForm: (world, { fields = '150' }) => {
    const { form, app } = longForm(Number(fields))
    const forms = formsIn(world)
    // The form is recognized by its `biz`. On the first call the index is -1: the app is added,
    // and `splice` at the end of the list removes nothing and appends the form. If a later call
    // finds it at 7, `splice(7, 1, form)` swaps it in place and the app isn't added again.
    const existingIndex = forms.findIndex(({ biz }) => biz === form.biz)
    if (existingIndex < 0) appsIn(world).push(app)
    forms.splice(existingIndex < 0 ? forms.length : existingIndex, 1, form)
  },
  /** Lets time pass until locks expire: `{ minutes }`. */
  passTime: (world, { minutes }) => {
    // Calls add up: 5 and then 10 minutes make 900,000 ms.
    locks(world).elapsedMs += Number(minutes) * 60_000
  },
} satisfies Controls
