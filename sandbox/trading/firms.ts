/*
 * Generates the sample factories of a world and turns them into list rows and detail pages. A
 * stored firm keeps only what is the same for everybody; distance, average grade and favourite
 * mark are worked out per call from the viewer and the starting point. An enterprise has one id
 * for each side of a trade, and the checks on ids tell which side a caller acts for. The first
 * generated firm is the sample enterprise u1001 itself, so its factory id leads to an entry in the
 * list.
 */
import type { OutsourceScore, ServiceEnterprise, ServiceEnterpriseDetail } from '../../src/http/groups/trading'
import { isSampleVideo, sampleVideoId } from '../files'
import { perWorld, refuse, type Call, type World } from '../core'
import { avatar, picture } from '../pictures'
import { people } from '../people'
import type { Unit } from '../records'
import { day, names, pick, seededRandom } from '../sample'
import { addressAt, metresBetween, type Point } from '../streets'
import { categories } from './categories'

export const customerSide = '64b8ae3ef8b54039438591ac'
export const factorySide = '64b8ae3ef8b54039438591ad'

/** The id of an enterprise in the trade model, different on each side. */
export const tradeIdOf = ({ id }: Pick<Unit, 'id'>, side: string): string => `${side === factorySide ? 's' : 'c'}-${id}`

/** Returns the side of an id, which must belong to the caller's enterprise. */
export function requireOwnSide({ unit }: Call, id: unknown): string {
  // Both ids of the caller's own enterprise are tried, for example c-u1001 and s-u1001; an id of
  // another enterprise matches neither and is refused.
  const side = [customerSide, factorySide].find((it) => tradeIdOf(unit, it) === id)
  return side ?? refuse('只能操作本企业的数据')
}
export function requireOwnId(call: Call, id: unknown, side: string): string {
  return requireOwnSide(call, id) === side ? String(id) : refuse('当前身份不能进行此操作')
}

export interface Firm extends Omit<ServiceEnterpriseDetail, 'distance' | 'isCollect' | 'grade' | 'outsourceScoreVos' | 'categoryScoreVos'> {
  region: string
  serviceCategory: string[]
  scores: (OutsourceScore & { category: string })[]
}

const cities: { region: string; short: string; at: Point; count: number; brands: string[] }[] = [
  { region: '320500', short: '苏州', at: [120.675, 31.299], count: 36, brands: ['星湖', '金鸡湖', '阳澄', '石湖', '虎丘', '太湖', '双湖'] },
  { region: '330100', short: '杭州', at: [120.21, 30.246], count: 24, brands: ['钱塘', '西溪', '湘湖', '良渚', '运河', '青山湖', '萧山'] },
]
const crafts = ['精密机械', '齿轮', '五金制品', '模具', '数控加工', '钣金', '铸造', '热处理', '表面处理', '自动化设备']
export const scales = ['微型企业', '小型企业', '中型企业', '大型企业', '特大企业'].map((name, i) => ({ key: i + 1, name }))
/**
 * The trade order looks these up by key - 1, so an entry's place in the list must agree with its
 * key; the same holds for workTypes.
 */
export const payTypes = [
  { key: 1 as const, name: '账期支付' },
  { key: 2 as const, name: '现款支付' },
]
export const workTypes = [
  { key: 1 as const, name: '包工包料' },
  { key: 2 as const, name: '包工' },
]
const deliveryTypes = ['送货上门', '客户自提', '物流代运'].map((name, i) => ({ key: i + 1, name }))
const machines = ['五轴加工中心', '数控车床', '线切割机', '平面磨床', '三坐标测量机', '滚齿机', '激光切割机']
const remarks = [
  '齿面光洁度很好，尺寸都在公差内，下次还会合作。',
  '交期比约定提前了两天，包装也仔细。',
  '第一批有两件毛刺没处理干净，反馈后当天就补好了。',
  '沟通顺畅，图纸上的疑问主动来电确认。',
  '价格合适，加工质量稳定。',
]

function scoresOf(seed: number, technologyNames: string[]): Firm['scores'] {
  // Seeds 8, 17, 26 and so on give no scores; the others give 3 to 8, for example seed 10 gives 3
  // + 4 = 7.
  return Array.from({ length: seed % 9 === 8 ? 0 : 3 + (seed % 6) }, (_, i) => {
    const name = pick(names, seed * 3 + i)
    return {
      id: `score-${seed}-${i}`,
      userInfo: { avatar: avatar(name), nickname: name },
      gmtCreate: `${day(-4 - i * 11 - (seed % 5))} 1${i % 8}:2${i % 6}:00`,
      grade: 3 + Math.round(seededRandom(seed + i * 7) * 2),
      serviceQuality: i % 2 === 0,
      serviceManner: i % 3 === 0,
      deliverySpeed: i % 3 !== 1,
      comment: pick(remarks, seed + i),
      attachment:
        i % 2 ? [] : [picture('photo', pick(['gear', 'nut', 'wrench'], i), pick(technologyNames, i)), picture('photo', 'package', '到货')],
      category: pick(technologyNames, i),
    }
  })
}

export const firms = perWorld((world): Firm[] => {
  const own = people(world).units.find(({ id }) => id === 'u1001')!
  const leaves = categories.filter(({ parentId }) => parentId !== '0')
  // Numbering runs on through both cities: 1 to 36 in the first, 37 to 60 in the second, so
  // generated ids stay unique.
  let seed = 0
  return cities.flatMap(({ region, short, at, count, brands }) =>
    Array.from({ length: count }, (): Firm => {
      const n = ++seed
      const isOwn = n === 1
      // A pseudo-random angle and radius scatter the firms around the centre, up to about 0.09
      // degrees away. The factor 0.85 shrinks the latitude part, because a degree of latitude is
      // longer than one of longitude here.
      const radius = isOwn ? 0.004 : 0.006 + 0.085 * seededRandom(n * 3)
      const angle = seededRandom(n * 5) * 2 * Math.PI
      const [lng, lat] = [at[0] + radius * Math.cos(angle), at[1] + radius * Math.sin(angle) * 0.85]
      const craft = pick(crafts, n * 7)
      const name = isOwn ? own.name : `${short}${pick(brands, n)}${craft}有限公司`
      // Steps of 4 through 19 leaves give three different technologies: n = 1 takes the entries at
      // 5, 9 and 13.
      const technologies = [0, 1, 2].map((j) => pick(leaves, n * 5 + j * 4))
      // The own enterprise takes its id from tradeIdOf, so that requireOwnSide accepts it. One of
      // the three delivery types drops out for each firm. Firms 12, 25, 38 and 51 have no
      // enterpriseScale, so readers must expect undefined.
      return {
        enterpriseId: isOwn ? tradeIdOf(own, factorySide) : `s-f${String(n).padStart(3, '0')}`,
        enterpriseName: name,
        enterpriseAddress: `${short}市${addressAt([lng, lat])}`,
        enterprisePhoto: [picture('firm', pick(['factory', 'buildings', 'gear-six'], n), name), picture('photo', 'gear', `${craft}车间`)],
        enterpriseVideo: n % 3 ? [] : [sampleVideoId(`${craft}车间`)],
        deliveryType: deliveryTypes.filter((_type, j) => (n + j) % 3 !== 0),
        payType: n % 4 ? payTypes : [payTypes[n % 2]!],
        enterpriseScale: n % 13 === 12 ? undefined : pick(scales, Math.floor(seededRandom(n) * 5)),
        contactsPhone: `1381234${String(1000 + n)}`,
        lng: Number(lng.toFixed(6)),
        lat: Number(lat.toFixed(6)),
        equipmentVos: [0, 1, 2].map((j) => {
          const machine = pick(machines, n + j * 2)
          return {
            name: machine,
            photo: [picture('photo', 'wrench', machine), picture('photo', 'gear', `${machine}工位`)],
            video: j ? [] : [sampleVideoId(machine)],
          }
        }),
        technologyVos: technologies.map((technology) => ({
          name: technology.name,
          photo: [picture('photo', 'nut', technology.name)],
          video: [],
        })),
        region,
        serviceCategory: technologies.map(({ id }) => id),
        scores: scoresOf(
          n,
          technologies.map((technology) => technology.name),
        ),
      }
    }),
  )
})

/**
 * The caption is stored in the id itself, after the first six characters, so no list of videos is
 * needed.
 */
export const posterOf = (id: string): string | undefined =>
  isSampleVideo(id) ? picture('photo', 'film-strip', Buffer.from(id.slice(6), 'base64url').toString()) : undefined

export const findFirm = (world: World, id: unknown): Firm | undefined => firms(world).find(({ enterpriseId }) => enterpriseId === id)

const averageGrade = (scores: { grade: number }[]) =>
  scores.length ? Math.round((scores.reduce((sum, it) => sum + it.grade, 0) / scores.length) * 10) / 10 : 0

export function asServiceEnterprise(firm: Firm, from: Point): ServiceEnterprise & { distance: number } {
  const { enterpriseId, enterpriseName, enterpriseAddress, enterprisePhoto, deliveryType, payType, enterpriseScale, lng, lat, scores } =
    firm
  // Metres to kilometres with two decimals: 1234 m becomes 123.4, then 123, then 1.23.
  const distance = Math.round(metresBetween(from, [lng, lat]) / 10) / 100
  return {
    enterpriseId,
    enterpriseName,
    enterpriseAddress,
    enterprisePhoto,
    deliveryType,
    payType,
    enterpriseScale,
    lng,
    lat,
    distance,
    grade: averageGrade(scores),
  }
}

/**
 * Keyed by the viewer's trade id. Indices 3, 12, 21 and so on up to 57 start as favourites, seven
 * of the 60 firms; a viewer without an entry has none.
 */
export const favourites = perWorld(
  (world) =>
    new Map([
      [
        'c-u1001',
        firms(world)
          .filter((_, i) => i % 9 === 3)
          .map(({ enterpriseId }) => enterpriseId),
      ],
    ]),
)

export function asDetail(world: World, firm: Firm, viewerId: string, from: Point): ServiceEnterpriseDetail {
  const { scores, enterpriseVideo, contactsPhone, equipmentVos, technologyVos } = firm
  // These dates have fixed-width fields, so comparing them as text sorts them by time. The
  // category is removed from what is sent.
  const newestScores = scores.toSorted((a, b) => b.gmtCreate.localeCompare(a.gmtCreate)).map(({ category: _, ...score }) => score)
  // Since newestScores have lost their category, each group finds its members again by id in the
  // stored scores, and keeps the newest-first order.
  return {
    ...asServiceEnterprise(firm, from),
    enterpriseVideo,
    contactsPhone,
    equipmentVos,
    technologyVos,
    isCollect: Boolean(favourites(world).get(viewerId)?.includes(firm.enterpriseId)),
    outsourceScoreVos: newestScores,
    categoryScoreVos: Object.fromEntries(
      [...new Set(scores.map(({ category }) => category))].map((name) => [
        name,
        newestScores.filter(({ id }) => scores.some((score) => score.id === id && score.category === name)),
      ]),
    ),
  }
}
