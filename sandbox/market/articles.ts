/*
 * Expands compact text rows into full articles for each city of `cityMap` and maps them to the
 * market's resource and case records. `articles` goes through the cities and the types in `texts`,
 * and `toArticle` turns each chosen row into an article whose id, date and source follow from the
 * row's position. Categories come from the menu and the top category that the row names, so a row
 * has to fit the tables in `categories`. `asResource` and `asCase` reduce finished articles to the
 * fields that lists show.
 */
import type { MarketCaseRecord, MarketResourceRecord, MarketResourceType } from '../../src/http/groups/market'
import { perWorld, type World } from '../core'
import { createPdf } from '../mail/pdf'
import { picture } from '../pictures'
import { timestamp, pick } from '../sample'
import { menuFor, topCategories } from './categories'
import type { Entry } from './entries'
import { centreOf, cityMap } from './cities'

/** Information, or the work of a provider for a customer ("case"). */
export interface Article extends Entry {
  id: string
  type: string
  title: string
  /** A line below the title. */
  subtitle: string
  image: string
  /**
   * HTML that opens with the subtitle and loads its banner through the market's file route.
   */
  content: string
  date: string
  source: string
  /**
   * The city's full name ending in 市, while the inherited `city` holds the code.
   */
  place: string
  /**
   * The top category's name, then that of its first subcategory: 数字化, 软件实施.
   */
  subjects: string[]
  /**
   * File references from `createPdf`; only policies get one, other types have an empty list.
   */
  annex: string[]
}

export const resourceTypes: MarketResourceType[] = [
  { name: '政策', showName: '政策申报', type: 'policy' },
  { name: '资讯', showName: '行业资讯', type: 'information' },
  { name: '标准', showName: '标准规范', type: 'standard' },
]

/**
 * A row is title, subtitle, icon and top category name, separated by `|`, with `{}` where the city
 * name goes. Smaller cities take rows from the front, so the order decides what they show.
 */
const texts: Record<string, string[]> = {
  policy: [
    '{}智能化改造数字化转型奖补办法|设备投入最高补贴三成，单个项目不超过五百万元|cpu|数字化',
    '{}高新技术企业培育申报指南|首次认定奖励二十万元，材料清单与时间节点一次看清|rocket-launch|财税服务',
    '{}稳岗扩岗补贴开始受理|不裁员、少裁员企业返还失业保险费，免申即享|users-three|人力资源',
    '{}绿色工厂评价与奖励细则|能耗、用水与固废三项指标有新要求|leaf|检测认证',
    '{}专利资助与质押融资贴息政策|发明专利授权后六个月内可申报|lightbulb|法律服务',
  ],
  information: [
    '长三角工业用电错峰方案公布|高温季将执行新的分时电价，企业可提前安排排产|lightning|设备维保',
    '{}制造业采购指数连续回升|新订单与生产指数同步走强，中小企业信心改善|chart-line-up|机电设备',
    '工业互联网平台接入指南|三步完成设备联网，老旧机床也能用|plugs-connected|数字化',
    '数电发票全面推行后要注意什么|开具、红冲、归档的十个常见问题|receipt|财税服务',
    '{}产业人才招聘月启动|线上线下二十场，技工岗位占六成|identification-badge|人力资源',
    '外贸企业如何应对新的碳关税|先摸清产品碳足迹，再谈成本分摊|globe-hemisphere-east|检测认证',
    '车间安全生产月活动综述|从“查隐患”到“会处置”，班组演练成为主角|hard-hat|劳保安防',
  ],
  standard: [
    '机械安全 防护装置通用要求解读|固定式与活动式防护装置怎么选|shield-check|劳保安防',
    '钢制件表面处理验收规范|盐雾时间、膜厚与外观的判定方法|ruler|检测认证',
    '包装运输测试标准汇总|跌落、堆码与振动试验一页看懂|package|包装材料',
  ],
  case: [
    '三周上线生产看板，交期缩短两成|一家汽车零部件工厂的数字化第一步|monitor|数字化',
    '一次工艺评审省下四十万元|焊接工艺重新评定后，返修率从百分之六降到百分之一|fire|工业设计',
    '从被动抢修到计划保养|四十台数控机床的停机时间减少了一半|wrench|设备维保',
    '研发费用归集，多享受加计扣除|财税顾问与车间一起把账理清楚|calculator|财税服务',
    '两个月招满六十名技工|校企合作与社区招聘双管齐下|users-three|人力资源',
    '换一种纸箱，破损率降为零|出口订单的包装重新设计|package|包装材料',
  ],
}
/**
 * `toArticle` reads these by index: the first goes before the banner, the other two after the list
 * of steps.
 */
const paragraphs = [
  '近日，相关部门发布了最新通知，对适用范围、办理流程与时间安排作了说明。企业可以对照自身情况，提前做好准备。',
  '记者从多家企业了解到，普遍关注的是“怎么做、要花多少钱、多久见效”。专家建议先从一个车间、一条产线做起，跑通后再推广。',
  '平台同步上线了对应的服务，可以在线咨询、比较方案并分阶段付款，成果确认后再结算。',
]

const toArticle = (world: World, type: string, row: string, city: string, cityName: string, i: number): Article => {
  const [title = '', subtitle = '', icon = '', subject = ''] = row.replaceAll('{}', cityName).split('|')
  // The `!` hides a missing match from the compiler: an unknown name throws further down, where
  // `topCategory.menu` is read.
  const topCategory = topCategories.find(({ name }) => name === subject)!
  const image = picture('article', icon, title)
  const steps = ['对照条件，确认是否适用', '准备材料，在线提交', '等待审核，留意通知'].map((step) => `<li>${step}</li>`).join('')
  // The third policy of 苏州 (i = 2) gets the id `policy-320500-3`, a day offset of -13 and the time
  // 12:30. `standard` has no menu entry of its own and is filed under `information`, because
  // `menuFor` throws for a type it can't find.
  return {
    id: `${type}-${city}-${i + 1}`,
    type,
    title,
    subtitle,
    image,
    city,
    categories: new Set([menuFor(type === 'standard' ? 'information' : type), topCategory.menu, topCategory.id]),
    text: `${title} ${subtitle}`,
    score: 0,
    sold: 0,
    at: centreOf(city),
    date: timestamp(-i * 6 - 1, `${10 + (i % 7)}:30`),
    source: type === 'case' ? '长三角产业服务中心' : pick([`${cityName}工业和信息化局`, '工业观察网', '长三角制造周刊'], i),
    place: cityName,
    subjects: [topCategory.name, topCategory.subcategories[0]!.name],
    annex: type === 'policy' ? [createPdf(world, `${title}.pdf`, ['Application guide', 'Please see the notice for details.'])] : [],
    content: `<p>${subtitle}。</p><p>${paragraphs[0]}</p><p><img src="/kolt_rest/market/file/${picture('banner', icon, `${subject}|${cityName}`)}" alt=""></p><h3>怎么办理</h3><ol>${steps}</ol><p>${paragraphs[1]}</p><p>${paragraphs[2]}</p>`,
  }
}

export const articles = perWorld((world): Article[] =>
  Object.values(cityMap)
    .flat()
    .flatMap(({ code, name }) => {
      // 苏州 and 杭州 have all articles, other cities the first two of each type.
      const count = ['苏州市', '杭州市'].includes(name) ? Infinity : 2
      // `slice(0, Infinity)` keeps the whole list, so a full city gets 5 + 7 + 3 + 6 = 21 articles
      // and any other 2 × 4 = 8.
      return Object.entries(texts).flatMap(([type, rows]) =>
        rows.slice(0, count).map((row, i) => toArticle(world, type, row, code, name, i)),
      )
    }),
)

export const asResource = ({ id, title, image, subtitle, date }: Article): MarketResourceRecord => ({
  id,
  title,
  image,
  promotionalContent: subtitle,
  createDate: date,
})

export const asCase = ({ id, title, image, subtitle, date, place, subjects }: Article): MarketCaseRecord => ({
  id,
  name: title,
  image,
  address: place,
  relationSubcategoryNames: subjects,
  promotionalContent: subtitle,
  createDate: date,
})
