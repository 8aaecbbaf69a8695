/*
 * Derives the market's menu and its categories from the single table `menus`. Menu entries and top
 * categories both compute the id `m1`, `m2` … from the row's position, and a loop at load time
 * uses it to hang the categories below their entries. Moving a row therefore changes ids
 * throughout the market. `treeOf` builds a separate tree for a given set of subcategories and
 * leaves out top categories that end up empty.
 */
import type { MarketCategory, MenuCategory } from '../../src/http/groups/market'
import { picture } from '../pictures'

export type Trade = 'service' | 'goods'

/** A category of the market with its subcategories, "财税服务" with "代理记账" … */
export interface TopCategory {
  id: string
  name: string
  glyph: string
  /** The menu entry that it belongs to. */
  menu: string
  trade: Trade
  subcategories: { id: string; name: string }[]
}

/**
 * A key of `shelves` is a top category's name and its glyph, separated by a space; the value lists
 * the subcategories. Rows without shelves are plain menu entries.
 */
const menus: [name: string, icon: string, type: string, shelves?: Record<string, string>][] = [
  [
    '企业服务',
    'briefcase',
    'service',
    {
      '财税服务 leimu2': '代理记账 税务筹划 审计验资',
      '法律服务 leimu3': '合同审查 劳动用工 知识产权',
      '人力资源 leimu5': '招聘猎头 社保代理 技能培训',
      '品牌营销 leimu8': '视觉设计 店铺运营 展会服务',
    },
  ],
  [
    '技术服务',
    'cpu',
    'service',
    {
      '检测认证 leimu17': '产品检测 体系认证 计量校准',
      '工业设计 leimu7': '结构设计 工艺优化 样件试制',
      '设备维保 leimu14': '设备维修 预防保养',
      '数字化 leimu6': '软件实施 设备联网 网络运维',
    },
  ],
  [
    '工业物资',
    'gear-six',
    'goods',
    {
      '机电设备 a-gongye6': '电机 泵阀 传感器',
      '五金工具 a-gongye4': '紧固件 刀具量具 电动工具',
      '劳保安防 leimu16': '防护用品 消防器材',
    },
  ],
  [
    '办公物资',
    'printer',
    'goods',
    {
      '办公用品 form': '文具纸品 办公设备 办公家具',
      '包装材料 package': '纸箱 缓冲材料',
    },
  ],
  ['优选企业', 'buildings', 'enterprise'],
  ['专家智库', 'graduation-cap', 'expert'],
  ['政策申报', 'seal-check', 'policy'],
  ['行业资讯', 'newspaper', 'information'],
  ['标杆案例', 'trophy', 'case'],
]

export const menu: MenuCategory[] = menus.map(([name, icon, type], i) => ({
  categoryId: `m${i + 1}`,
  categoryName: name,
  categoryIcon: picture('logo', icon, name),
  type: { key: type, name },
  secondCategoryList: [],
}))
/**
 * Returns the first entry of the type. Two rows share `service` and two share `goods`, so
 * `menuFor('service')` gives `m1` and never `m2`. A type without an entry throws.
 */
export const menuFor = (type: string): string => menu.find((entry) => entry.type.key === type)!.categoryId

export const topCategories: TopCategory[] = menus.flatMap(([, , type, own = {}], m) =>
  Object.entries(own).map(([title, parts], i) => {
    const [name = '', glyph = ''] = title.split(' ')
    // Positions are strung together: 财税服务 is `c11` and its 代理记账 `c111`, 检测认证 is `c21`. This stays
    // unambiguous as long as each position is a single digit.
    const id = `c${m + 1}${i + 1}`
    // The cast to `Trade` holds because only rows of type `service` or `goods` have shelves; the
    // compiler would not notice shelves on another type.
    return {
      id,
      name,
      glyph: `icon-${glyph}`,
      menu: `m${m + 1}`,
      trade: type as Trade,
      subcategories: parts.split(' ').map((subcategory, n) => ({ id: `${id}${n + 1}`, name: subcategory })),
    }
  }),
)
// Runs after both lists exist, since `menu` starts with empty lists. Entries without categories
// keep an empty one.
for (const entry of menu) {
  entry.secondCategoryList = topCategories
    .filter((topCategory) => topCategory.menu === entry.categoryId)
    .map(({ id, name }) => ({ categoryId: id, categoryName: name, categoryIcon: '', type: entry.type, secondCategoryList: [] }))
}

/** The category tree, limited to the subcategories in `ids`. */
export const treeOf = (ids: ReadonlySet<string>, among: TopCategory[] = topCategories): MarketCategory[] =>
  among
    .map(({ id, name, glyph, subcategories }) => ({
      categoryId: id,
      categoryName: name,
      categoryIcon: glyph,
      secondSubcategoryList: subcategories
        .filter((subcategory) => ids.has(subcategory.id))
        .map((subcategory) => ({
          categoryId: subcategory.id,
          categoryName: subcategory.name,
          categoryIcon: '',
          secondSubcategoryList: [],
        })),
    }))
    .filter((category) => category.secondSubcategoryList.length)
