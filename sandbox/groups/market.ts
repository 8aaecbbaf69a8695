/*
 * Answers the marketplace requests of a sandbox world: index pages, category trees, searches,
 * paged lists and detail pages. Handlers are keyed by method and path. The paged ones take entries
 * from the catalogue or the articles, narrow them by seller, trade or type, and pass the rest to
 * `listing` with the caller's query and a function that turns an entry into a record. Handlers
 * that need no membership are in `publicHandlers`; the default export reads the membership to
 * narrow the menus. The controls act on the same world that the handlers read.
 */
import edition from '@edition'
import type { DigitalModel } from '../../src/http/groups/market'
import { ensureFound, onePage, type HandlersFor, type Call, type Controls, type PublicCall, type World } from '../core'
import { articles, asCase, asResource, resourceTypes } from '../market/articles'
import { catalogue, findEnterprise, findExpert, findProduct, findVariant, fillCatalogue } from '../market/catalogue'
import type { Entry } from '../market/entries'
import { menu, topCategories, treeOf } from '../market/categories'
import { cityMap, codeOf } from '../market/cities'
import { evaluations } from '../market/evaluations'
import { listing, queryOf } from '../market/listing'
import { asExpert, asGoods, asService, recommendationsFor } from '../market/records'
import { allowedMenus, models, type Model } from '../models'

/**
 * Products sold by experts are left out here, so the handlers built on this cover enterprise
 * offers alone. Expert services are read from the catalogue directly.
 */
const enterpriseProducts = (world: World) => catalogue(world).products.filter(({ seller }) => seller.kind === 'enterprise')
/**
 * Together with `casesOf` this splits the articles into two sets without overlap: an article of
 * type 'case' is in the other one, whatever else its type is lands here.
 */
const informationOf = (world: World) => articles(world).filter(({ type }) => type !== 'case')
const casesOf = (world: World) => articles(world).filter(({ type }) => type === 'case')
/**
 * Searches cases and information alike, so both detail handlers share one lookup and one refusal
 * message for an unknown id.
 */
const findArticle = (world: World, id: string) =>
  ensureFound(
    articles(world).find((article) => article.id === id),
    '内容已下线',
  )
/** The category tree of these entries. */
const treeFor = (entries: Entry[], categoryId = '') => {
  // The set merges categories shared between entries: entries with [a, b] and [b, c] yield a, b
  // and c once.
  const usedCategories = new Set(entries.flatMap(({ categories }) => [...categories]))
  // An empty `categoryId` keeps all top categories. Otherwise a top category stays if it is the
  // requested one or hangs under the requested menu, so the same parameter accepts ids of both
  // levels.
  return treeOf(
    usedCategories,
    topCategories.filter(({ id, menu }) => !categoryId || menu === categoryId || id === categoryId),
  )
}

/**
 * Children are reduced to their ids, and a menu without children keeps `children` undefined rather
 * than getting an empty list.
 */
const asModel = ({ id, name, icon, menus }: Model): DigitalModel => ({
  id,
  showName: name,
  icon,
  menuList: menus.map((entry) => ({ id: entry.id, showName: entry.name, children: entry.children?.map((child) => ({ id: child.id })) })),
})

export const publicHandlers = {
  'GET /market/open/city': () => ({ cityMap }),
  'GET /license/center/license_info_name': () => edition.name,
  'GET /market/index': ({ world, fields: { cityCode } }) => {
    // The city filter comes first, so the policies, the document groups and the cases below all
    // show the same city.
    const own = articles(world).filter(({ city }) => city === cityCode)
    const ofType = (kind: string) => own.filter(({ type }) => type === kind)
    // Policies have their own field and are therefore taken out of the document groups. A type
    // without articles in this city stays in the answer with an empty list, unlike in the match
    // handler, which drops such groups.
    return {
      policy: ofType('policy').map(asResource),
      document: resourceTypes
        .filter(({ type }) => type !== 'policy')
        .map(({ name, type }) => ({ name, resourceVoList: ofType(type).map(asResource) })),
      enterpriseCase: ofType('case').map(asCase),
    }
  },
  'GET /market/index/category': () => menu,
  'GET /market/index/subcategory': ({ world, fields: { cityCode, categoryId = '' } }) => {
    const { enterprises, experts, products } = catalogue(world)
    // A category that is missing from the menu leaves `kind` undefined, and the choice below then
    // falls through to products.
    const kind = menu.find((entry) => entry.categoryId === categoryId)?.type.key
    const entries: Entry[] = kind === 'enterprise' ? enterprises : kind === 'expert' ? experts : products
    // For enterprises and experts the requested id is not passed on, because it would cut the tree
    // down to top categories that have this menu or id. Their tree covers all top categories
    // instead; for products the id does narrow it.
    return treeFor(
      entries.filter(({ city }) => city === cityCode),
      ['enterprise', 'expert'].includes(kind ?? '') ? '' : categoryId,
    )
  },
  'GET /market/index/resource/type/list': () => resourceTypes,
  'GET /market/index/merchant/subcategory/enterprise': ({ world, fields: { enterpriseId = '' } }) => {
    // Looks the enterprise up before filtering, and compares sellers with the id of the enterprise
    // found rather than with the requested text.
    const { id } = findEnterprise(world, enterpriseId)
    const own = enterpriseProducts(world).filter(({ seller }) => seller.id === id)
    return {
      serviceSubcategoryList: treeFor(own.filter(({ trade }) => trade === 'service')),
      goodsSubcategoryList: treeFor(own.filter(({ trade }) => trade === 'goods')),
    }
  },
  'GET /market/index/expert/subcategory': ({ world, fields: { expertId } }) =>
    treeFor(catalogue(world).products.filter(({ seller }) => seller.id === expertId)),

  'GET /market/match/detail': ({ world, fields }) => {
    // Gives a preview of at most three records for one group. Without a `matchText` the group is
    // empty instead of showing unfiltered entries. The page settings stand after the spread so
    // that they win over any sent by the caller.
    const first = <T extends Entry, R>(entries: T[], toRecord: (entry: T) => R) =>
      fields.matchText ? listing(entries, { ...fields, pageNum: 1, pageSize: 3 }, toRecord).records : []
    const { enterprises, experts } = catalogue(world)
    const offers = enterpriseProducts(world)
    // Goods and services are both drawn from `offers`, so an expert's service does not appear
    // among the services here. Document types without a match are removed at the end, while the
    // other groups stay even when empty.
    return {
      service: first(
        offers.filter(({ trade }) => trade === 'service'),
        asService,
      ),
      goods: first(
        offers.filter(({ trade }) => trade === 'goods'),
        asGoods,
      ),
      enterprise: first(enterprises, ({ detail }) => detail.enterpriseVO),
      expert: first(experts, asExpert),
      enterpriseCase: first(casesOf(world), asCase),
      document: resourceTypes
        .map(({ type }) => ({
          type,
          resourceVoList: first(
            informationOf(world).filter((article) => article.type === type),
            asResource,
          ),
        }))
        .filter(({ resourceVoList }) => resourceVoList.length),
    }
  },

  'POST /market/service/page': (call) => {
    const query = queryOf(call)
    // Without an `enterpriseId` this is a falsy value, which the filter below reads as "all
    // enterprises".
    const own = query.enterpriseId && findEnterprise(call.world, query.enterpriseId)
    // The seller is compared by object, not by id. This depends on products holding the very
    // object that `findEnterprise` returns; a copy in either place would empty the list.
    return listing(
      enterpriseProducts(call.world).filter(({ trade, seller }) => trade === 'service' && (!own || seller === own)),
      query,
      asService,
    )
  },
  'POST /market/goods/page': (call) => {
    const query = queryOf(call)
    const own = query.enterpriseId && findEnterprise(call.world, query.enterpriseId)
    // Works like the service page, with the same comparison by object, but for the trade 'goods'.
    return listing(
      enterpriseProducts(call.world).filter(({ trade, seller }) => trade === 'goods' && (!own || seller === own)),
      query,
      asGoods,
    )
  },
  'POST /market/expert/service/page': (call) => {
    // Takes the city and the expert out of the query so that the city can be put back
    // conditionally and the expert is handled by the filter below.
    const { cityCode, expertId, ...query } = queryOf(call)
    // With an expert given, the city is left out of the query, so the list is not narrowed by the
    // city the caller sent. Without one, services of all experts are listed and the city counts
    // again.
    return listing(
      catalogue(call.world).products.filter(({ seller }) => (expertId ? seller.id === expertId : seller.kind === 'expert')),
      expertId ? query : { ...query, cityCode },
      asService,
    )
  },
  'POST /market/merchant/page': (call) => listing(catalogue(call.world).enterprises, queryOf(call), ({ detail }) => detail.enterpriseVO),
  'POST /market/expert/page': (call) => listing(catalogue(call.world).experts, queryOf(call), asExpert),
  'POST /market/resource/page': (call) => {
    const query = queryOf(call)
    // An empty type admits all kinds of information. Asking for 'case' yields nothing, since
    // `informationOf` has already removed the cases.
    return listing(
      informationOf(call.world).filter(({ type }) => !query.type || type === query.type),
      query,
      asResource,
    )
  },
  'POST /market/merchant/case/page': (call) => {
    // The enterprise is kept out of the query because cases are matched by category here, not by
    // their owner.
    const { enterpriseId, ...query } = queryOf(call)
    const own = enterpriseId && findEnterprise(call.world, enterpriseId)
    // Shows the cases about categories in which the enterprise offers something.
    return listing(
      casesOf(call.world).filter(({ subjects }) => !own || treeFor([own]).some(({ categoryName }) => subjects.includes(categoryName))),
      query,
      asCase,
    )
  },

  'GET /market/merchant/detail/{0}/{1}': ({ world, path: [, id] }) => findEnterprise(world, id!).detail,
  'GET /market/expert/detail/{0}': ({ world, path: [id] }) => findExpert(world, id!).detail,
  'GET /market/spu/detail/{0}': ({ world, path: [id] }) => {
    // The recommendations are spread last, so a field of the same name in the product's detail
    // would be replaced by theirs.
    const product = findProduct(world, id!)
    return { ...product.detail, ...recommendationsFor(world, product, id) }
  },
  'GET /market/portal/evaluate/{0}/page': ({ world, path: [id], fields }) => {
    // A product without an evaluation list gives an empty page with total 0 instead of a refusal.
    // The total counts all evaluations, not those on the page.
    const all = evaluations(world).get(id!) ?? []
    return { records: onePage(all, fields), total: all.length }
  },
  'GET /market/merchant/case/detail/{0}': ({ world, path: [id] }) => {
    const article = findArticle(world, id!)
    return {
      name: article.title,
      describe: article.content,
      gmtCreate: article.date,
      enterpriseVo: { enterpriseName: article.source },
      ...recommendationsFor(world, article),
    }
  },
  'GET /market/resource/detail/{0}': ({ world, path: [id] }) => {
    const article = findArticle(world, id!)
    // The attachments become one text joined by commas, so ['a', 'b'] turns into 'a,b'. With none,
    // the spread of 0 adds nothing and the `annex` key is absent.
    return {
      id: article.id,
      title: article.title,
      content: article.content,
      publishDate: article.date,
      publishEnterpriseName: article.source,
      ...(article.annex.length && { annex: article.annex.join() }),
      ...recommendationsFor(world, article),
    }
  },
  'GET /aggregation/app/digital/all/menus/withoutlogin': () => models.map(asModel),
} satisfies HandlersFor<'market', PublicCall>

/**
 * Lists the same models as the handler without login, but with the menus this membership may use.
 * Each model is spread into a new object, so the narrowed menus are not written back into the
 * shared `models`.
 */
export default {
  'GET /aggregation/app/digital/all/menus': ({ membership }: Call) =>
    models.map((model) => asModel({ ...model, menus: allowedMenus(model.menus, membership) })),
} satisfies HandlersFor<'market'>

export const controls = {
  /** Adds services to a city until it has `count`: `{ count: 500, city: '苏州' }`. */
  services: (world, { count, city = '苏州' }) => fillCatalogue(world, codeOf(city), Number(count)),
  /** Changes the price of a variant: `{ sku: 'mg3-s1', price: 600 }`. */
  reprice: (world, { sku = '', price }) => {
    // Writes to the variant held by this world's catalogue, so later reads of the same variant see
    // the new price. Text such as '600' is converted to a number first.
    findVariant(world, sku).variant.fixedPrice = Number(price)
  },
} satisfies Controls
