/** The mall has no server yet: goods and catalogues are samples, returned with a delay. */

export interface MallGoodsItem {
  name: string
  src: string
  /** On presale. */
  advance?: 1
}

export interface MallCatalogueItem {
  /** Its index in the list. */
  id: number
  name: string
}

export interface MallGoodsPage {
  list: MallGoodsItem[]
  totalCount: number
  totalPage: number
  hasNext: boolean
}

/**
 * The id is the array index, so inserting a name shifts the ids after it and the positions picked
 * below.
 */
const catalogues: MallCatalogueItem[] = ['全部', '数码配件', '家居日用', '办公文具', '岚小熊', '青豆鸟', '户外运动'].map((name, id) => ({
  id,
  name,
}))
/**
 * Picked by position: 0 is '全部', 4 is '岚小熊', 5 is '青豆鸟'. Reordering the names changes what the
 * filters below compare with.
 */
const [all, , , , bear, bird] = catalogues.map(({ name }) => name) as [string, string, string, string, string, string]

const title = '周年纪念款'
const pictures = ['/static/img/mall/backpack.svg', '/static/img/mall/tote.svg']
const bags = [
  '双肩包',
  '',
  '',
  '帆布袋',
  '通勤背包',
  '手提袋',
  '旅行背包',
  '购物袋',
  '儿童书包',
  '午餐袋',
  '电脑背包',
  '收纳袋',
  '迷你背包',
]
/**
 * The pictures alternate by index, and only the first item gets `advance`.
 */
const goods: MallGoodsItem[] = bags.map((bag, i) => ({
  name: bag ? `${title} ${bear}${bag}` : title,
  src: pictures[i % 2]!,
  ...(i === 0 && { advance: 1 }),
}))

async function fetchGoods(
  pageNum: number,
  pageSize: number,
  choose: (item: MallGoodsItem) => boolean,
  queryText: string,
): Promise<MallGoodsPage> {
  await new Promise((done) => setTimeout(done, 1000))
  const chosen = goods.filter(choose)
  const totalCount = chosen.length
  const totalPage = Math.ceil(totalCount / pageSize)
  // `pageNum` starts at 1. With all 13 goods and a `pageSize` of 10, page 2 is slice(10, 20): 3
  // items, and `hasNext` is false. A page past the end is an empty list.
  const list = chosen.slice((pageNum - 1) * pageSize, pageNum * pageSize)
  const hasNext = pageNum < totalPage
  const found = `data.list.length=${list.length}, totalCount=${totalCount}, totalPage=${totalPage}, hasNext=${hasNext}`
  console.log(`pageNum=${pageNum}, pageSize=${pageSize}, ${found}${queryText}`)
  return { list, totalCount, totalPage, hasNext }
}

/**
 * '全部' lets all goods through; any other catalogue has to occur in the goods name, so '数码配件' gives
 * an empty list with `totalPage` 0.
 */
export const goodsApi = (pageNum: number, pageSize: number, catalogue = ''): Promise<MallGoodsPage> =>
  fetchGoods(pageNum, pageSize, ({ name }) => catalogue === all || name.includes(catalogue), catalogue && `, catalogue=${catalogue}`)

export const goodsSearchApi = (pageNum: number, pageSize: number, keyword = ''): Promise<MallGoodsPage> =>
  fetchGoods(pageNum, pageSize, ({ name }) => !keyword || (keyword === bird && name.includes(keyword)), keyword && `, keyword=${keyword}`)

/**
 * Resolves without the delay of the goods calls, and with the shared array itself: a change made
 * by one caller is seen by the others.
 */
export const catalogueApi = (): Promise<MallCatalogueItem[]> => Promise.resolve(catalogues)

/** The initial search history. */
export const sampleSearches = [{ name: '保温杯' }, { name: bear }]
export const sampleGoods = goods[0]!
