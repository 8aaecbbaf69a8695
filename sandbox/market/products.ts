/*
 * Builds a full catalogue product from one compact text row. `toProduct` splits the row, looks up
 * its category and price rule, lets `toVariants` expand the specifications into priced variants,
 * and joins the fields used for searching with the detail shown to the buyer. Score and sales are
 * drawn from `seededRandom` with a seed made of the price and the length of the name. It also
 * changes the seller it is given, who collects the categories of the products created for them.
 */
import type { MarketEnterpriseDetail, SkuDetailVo, SpecificationVo } from '../../src/http/groups/market'
import { ensureFound } from '../core'
import { picture } from '../pictures'
import { seededRandom } from '../sample'
import type { Enterprise, Expert, Product } from './entries'
import { topCategories, type TopCategory, type Trade } from './categories'

/** Between 4.2 and 5. */
export const score = (seed: number) => Math.round(42 + seededRandom(seed) * 8) / 10
/**
 * Up to 999 the exact number is shown; above that it is rounded down to hundreds, so 1234 becomes
 * "1200+".
 */
export const soldText = (sold: number) => ({ name: sold > 999 ? `${Math.floor(sold / 100) * 100}+` : `${sold}` })
const rules = { FIXED: '固定价格', RANGE: '区间价格', LADDER: '阶梯价格' }

/**
 * Creates one variant for each combination of specification values. Two specifications with two
 * values each give four variants with levels 0, 1, 1 and 2; at a price of 100 they cost 100, 118,
 * 118 and 136.
 */
function toVariants(id: string, text: string[], price: number, rule: keyof typeof rules, trade: Trade, image: string) {
  const specifications = text.map((spec, i): SpecificationVo => {
    // The capturing group keeps everything after the first colon in one piece, so a value may
    // itself contain a colon.
    const [specificationName = '', values = ''] = spec.split(/:(.*)/)
    const specificationId = `${id}-${i + 1}`
    return {
      specificationId,
      specificationName,
      specificationValueVoList: values.split('/').map((specificationValue, n) => ({
        specificationId,
        specificationValueId: `${specificationId}-${n + 1}`,
        specificationValue,
      })),
    }
  })
  // The list must start with one empty choice: `flatMap` over an empty list would never produce
  // any. The level adds up the positions of the chosen values, so later values make a variant
  // dearer.
  let choices: { values: SpecificationVo['specificationValueVoList']; level: number }[] = [{ values: [], level: 0 }]
  for (const { specificationValueVoList: values } of specifications)
    choices = choices.flatMap((choice) => values.map((value, n) => ({ values: [...choice.values, value], level: choice.level + n })))
  const variants = choices.map(({ values, level }, i): SkuDetailVo => {
    const variantPrice = Math.round(price * (1 + level * 0.18) * 100) / 100
    // One step of the ladder price. With parts 1, 0.92 and 0.85, a variant at 100 costs 100, 92
    // and 85 as the quantity grows.
    const stage = (n: number, startQuantity: number, endQuantity: number, part: number) => ({
      id: `${id}-l${n}`,
      startQuantity,
      endQuantity,
      unitPrice: Math.round(variantPrice * part * 100) / 100,
    })
    // Just one kind of price is set, depending on the rule, and the readers in `records.ts` choose
    // by which one is there. The second variant of goods is sold out if the number after the
    // two-letter prefix of the product id is divisible by 3, so code that orders variants has to
    // check the quantity.
    return {
      id: `${id}-s${i + 1}`,
      isDefault: i === 0,
      picture: trade === 'goods' && choices.length < 20 ? image : '',
      quantity: trade === 'service' ? 999 : i === 1 && Number(id.slice(2)) % 3 === 0 ? 0 : Math.round(80 + seededRandom(i + price) * 900),
      specificationValueVoList: values,
      ...(rule === 'FIXED' && { fixedPrice: variantPrice }),
      ...(rule === 'RANGE' && { startPrice: variantPrice, endPrice: Math.round(variantPrice * 1.6 * 100) / 100 }),
      ...(rule === 'LADDER' && { ladderPricingVoList: [stage(1, 1, 99, 1), stage(2, 100, 499, 0.92), stage(3, 500, -1, 0.85)] }),
    }
  })
  return { specifications, variants }
}

const describeProduct = (name: string, trade: Trade, image: string, seller: string) =>
  trade === 'service'
    ? `<h3>服务内容</h3><p>${seller}为您提供${name}，由专人全程跟进，进度随时可查。</p><ol><li>沟通需求，确认范围与时间</li><li>签订订单，按阶段付款</li><li>交付成果，确认后结算</li></ol><p><img src="/kolt_rest/market/file/${image}" alt=""></p><h3>服务承诺</h3><p>两小时内响应；成果未达约定，可以拒绝结算并要求修改。</p>`
    : `<h3>商品介绍</h3><p>${name}，工厂直供，出厂前逐件检验，附合格证。</p><p><img src="/kolt_rest/market/file/${image}" alt=""></p><table><tr><th>发货</th><td>付款后 48 小时内</td></tr><tr><th>质保</th><td>十二个月</td></tr><tr><th>发票</th><td>增值税专用发票</td></tr></table>`

/**
 * The second lookup can't fail, because the top category was chosen by the same test on its
 * subcategories.
 */
export const findSubcategory = (name: string): [TopCategory, TopCategory['subcategories'][number]] => {
  const topCategory = ensureFound(topCategories.find(({ subcategories }) => subcategories.some((part) => part.name === name)))
  return [topCategory, topCategory.subcategories.find((part) => part.name === name)!]
}

/** Creates a product from a row of `goods.ts`. */
export function toProduct(id: string, row: string, partName: string, seller: Enterprise | Expert): Product {
  // Fields are separated by single spaces, so a name can't contain one; everything after the unit
  // is a specification.
  const [name = '', icon = '', cost = '', unitText = '', ...specs] = row.split(' ')
  const [topCategory, subcategory] = findSubcategory(partName)
  const { trade } = topCategory
  // The unit may end in a mark that selects the price rule: "项~" becomes the unit 项 with a price
  // range, "件≥" the unit 件 with ladder prices, and no mark means a fixed price.
  const unit = unitText.replace(/[~≥]/, '')
  const rule = unitText.endsWith('~') ? 'RANGE' : unitText.endsWith('≥') ? 'LADDER' : 'FIXED'
  const price = Number(cost)
  const seed = price + name.length
  const image = picture(trade === 'service' ? 'scene' : 'goods', icon, name)
  const spec = specs.length ? specs : trade === 'service' ? ['服务方式:标准服务/加急服务'] : ['规格:标准']
  const { specifications, variants } = toVariants(id, spec, price, rule, trade, image)
  if (unit === '吨') for (const variant of variants) variant.quantity /= 8
  // Cheap products sell more: below a price of 100 the random factor is scaled to 5200, otherwise
  // to 640.
  const sold = Math.round(seededRandom(seed) * (price < 100 ? 5200 : 640))
  const categories = [topCategory.menu, topCategory.id, subcategory.id]
  // Adds the product's categories to the seller too, so that a listing filtered by category also
  // finds the seller. The names below are kept in an array, hence the check for duplicates.
  for (const category of categories) seller.categories.add(category)
  const { detail } = seller
  const names = seller.kind === 'enterprise' ? seller.detail.enterpriseVO.subcategoryNames : seller.detail.subcategoryNames
  if (!names.includes(subcategory.name)) names.push(subcategory.name)
  return {
    id,
    trade,
    city: seller.city,
    categories: new Set(categories),
    text: `${name} ${seller.name} ${subcategory.name} ${topCategory.name}`,
    score: score(seed),
    sold,
    at: seller.at,
    seller,
    detail: {
      id,
      name,
      images: [image, picture('photo', icon, name)],
      priceRuleType: { key: rule, name: rules[rule] },
      transactionType: rule === 'RANGE' ? { key: 'CONSULT', name: '在线咨询' } : { key: 'CASH', name: '现金交易' },
      type: trade === 'service' ? { key: 'SERVICE', name: '服务' } : { key: 'GOODS', name: '商品' },
      unit: { name: unit },
      turnover: soldText(sold),
      customAttributes:
        trade === 'service'
          ? { 服务区域: '长三角', 响应时间: '2小时内', 发票: '可开专票' }
          : { 产地: '江苏', 质保: '12个月', 发货: '48小时内' },
      detailInfo: describeProduct(name, trade, picture('photo', icon, name), seller.name),
      skuDetailVoList: variants,
      specificationVoList: specifications,
      enterpriseVo: seller.kind === 'enterprise' ? pickEnterprise(detail as MarketEnterpriseDetail) : null,
      expertVo: seller.kind === 'expert' ? { id: seller.id, name: seller.name } : null,
      subcategoryId: subcategory.id,
      subcategoryName: `${topCategory.name}_${subcategory.name}`,
    },
  }
}

/**
 * `toProduct` uses this constant from above its declaration, so it must not be called before the
 * module has finished loading.
 */
const pickEnterprise = ({ enterpriseVO: { id, enterpriseId, enterpriseName } }: MarketEnterpriseDetail) => ({
  id,
  enterpriseId,
  enterpriseName,
})
