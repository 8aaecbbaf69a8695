/*
 * Provides sample repair shops and car parks around a city centre, ordered by distance from the
 * caller, along with the comments and ratings of a shop. Places are laid out once when the module
 * loads; each search copies them and adds the distance. A search needs the id that
 * `organisationOf` returns, so that call comes first. A shop's grade also decides whether it has
 * comments at all.
 */
import type { Recommendation, RescueSku, ShopComment, ShopGrades } from '../../src/http/groups/rescue'
import { ensureFound, refuse } from '../core'
import { avatar, picture } from '../pictures'
import { day, pick } from '../sample'
import { addressAt, metresBetween, type Point } from '../streets'
import { packages, singles } from './goods'

type Place = Omit<Recommendation, 'distance'>

/**
 * Longitude first, as in the other points here; `coordinate` names its fields instead.
 */
const cityCentre: Point = [120.674, 31.299]
const brands = '顺达 恒通 安捷 金顺 路通 众诚 宏发 百事通 迅捷 东方 永固 华兴'.split(' ')
const kinds = { shop: '汽修', park: '停车场' }

/** Places around the centre of the sample city, at increasing distances. */
const placesOf = (kind: keyof typeof kinds): Place[] =>
  brands.map((brand, i) => {
    // The turning angle and growing radius form a spiral from 0.006 to 0.0555 degrees out. Parks
    // are turned by 1 radian so that they don't land on the shops.
    const [angle, radius] = [i * 2.4 + (kind === 'park' ? 1 : 0), 0.006 + i * 0.0045]
    const [lng, lat]: Point = [cityCentre[0] + radius * Math.cos(angle), cityCentre[1] + radius * Math.sin(angle)]
    const name = `${brand}${kinds[kind]}`
    // Grades run from 3.6 to 4.9: the second shop gets (36 + 5) / 10 = 4.1. Shops 1, 6 and 11 have
    // empty opening hours, and parks get neither field.
    return {
      id: `${kind}${i + 1}`,
      name,
      address: `苏州市${addressAt([lng, lat])}`,
      coordinate: { lat, lng },
      images: picture('firm', kind === 'shop' ? 'wrench' : 'car', name),
      // One shop has no ratings.
      ...(kind === 'shop' && { grade: i === 4 ? 0 : (36 + ((i * 5) % 14)) / 10, businessTime: i % 5 ? '08:00-20:00' : '' }),
    }
  })
const shops = placesOf('shop')
const parks = placesOf('park')

function sortByDistance(places: Place[], { currentPosition = '', dispatchOrgId }: Record<string, string>): Recommendation[] {
  // `organisation` is declared further down, which works because this runs only after the module
  // has loaded.
  if (dispatchOrgId !== organisation.id) refuse('没有这个调度机构')
  // A missing position is read as an empty object, so it ends in the refusal below rather than in
  // a parse error.
  const { lat, lng } = JSON.parse(currentPosition || '{}') as { lat?: number; lng?: number }
  if (!lat || !lng) refuse('缺少当前位置')
  return places
    .map((place) => ({ ...place, distance: Math.round(metresBetween([lng!, lat!], [place.coordinate.lng, place.coordinate.lat])) }))
    .toSorted((a, b) => a.distance - b.distance)
}

const organisation = { id: 'org-su' }
export const organisationOf = (area = ''): { id?: string } => (area.startsWith('3205') ? organisation : {})

export function shopsNear(fields: Record<string, string>): Recommendation[] {
  const rows = sortByDistance(shops, fields)
  // The flag arrives as text. Sorting by grade is stable, so equally rated shops would stay
  // nearest first.
  return fields.isBestGrade === 'true' ? rows.toSorted((a, b) => b.grade! - a.grade!) : rows
}
export const parksNear = (fields: Record<string, string>): Recommendation[] => sortByDistance(parks, fields)

const sampleComments = [
  ['修得快，价格也公道，师傅还顺手帮我检查了胎压和刹车片，下次还来。', '现场换胎 保养'],
  ['换胎只用了二十分钟。', '现场换胎'],
  ['半夜高速上没电，打了电话不到半小时就到了。师傅很有耐心，还告诉我电瓶该换了，没有多收一分钱。', '搭电启动'],
  ['等得有点久，手艺不错。', '保养 刹车片'],
] as const
/**
 * One list shared by all rated shops, newest first in steps of three days, with grades cycling
 * through 5, 4.5 and 4.
 */
const comments: ShopComment[] = Array.from({ length: 25 }, (_, i) => {
  const commenterName = pick(['周建国', '吴晓梅', '冯雅琴', '沈佳怡', '郑志远'], i)
  const [context, items] = pick([...sampleComments], i)
  const photos = pick([0, 4, 1, 0, 3, 5], i)
  return {
    commenterLogo: avatar(commenterName),
    commenterName,
    grade: 5 - (i % 3) / 2,
    commentDate: day(-2 - i * 3),
    context,
    itemNames: items.split(' '),
    uploadImages: Array.from({ length: photos }, (_, n) => picture('photo', pick(['wrench', 'tire', 'car'], n), `${items}${n + 1}`)).join(
      ',',
    ),
  }
})

const gradeOf = (id?: string) =>
  ensureFound(
    shops.find((shop) => shop.id === id),
    '维修厂不存在',
  ).grade
/**
 * A grade of 0 counts as unrated and gives no comments; an unknown id already fails in `gradeOf`.
 */
const commentsOf = (id?: string): ShopComment[] => (gradeOf(id) ? comments : [])

/**
 * Rated shops show 25 * 13 = 325 services, the unrated one 0. The items are picked by position and
 * are the same for each shop.
 */
export const shopDetail = (id?: string): { serviceNum: number; items: RescueSku[]; comments: ShopComment[] } => ({
  comments: commentsOf(id).slice(0, 5),
  serviceNum: commentsOf(id).length * 13,
  items: [packages[2]!, { single: singles[0] }, { single: singles[22] }],
})

export function shopComments({ maintenanceShopId, pageNum = '0', pageSize = '20' }: Record<string, string>) {
  const all = commentsOf(maintenanceShopId)
  // Pages count from 0: page 1 of size 20 starts at row 20 and holds the last 5 of 25 comments. A
  // page past the end is empty but keeps the total.
  const from = Number(pageNum) * Number(pageSize)
  const grades: ShopGrades = all.length
    ? {
        serviceAttitudeGrade: 4.8,
        serviceQualityGrade: 3.6,
        serviceEffectiveGrade: 4.2,
        servicePriceGrade: 4.4,
        totalGrade: gradeOf(maintenanceShopId),
      }
    : {}
  return { ...grades, comments: { records: all.slice(from, from + Number(pageSize)), total: all.length } }
}
