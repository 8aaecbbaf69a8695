/*
 * Generates evaluations for the products of the catalogue and stores them by product id.
 * Everything follows from the product's position and the evaluation's number, so a changed order
 * of products changes their evaluations too.
 */
import type { MarketEvaluation } from '../../src/http/groups/market'
import { perWorld } from '../core'
import { picture } from '../pictures'
import { timestamp, pick, seededRandom } from '../sample'
import { catalogue } from './catalogue'

const texts = [
  '响应很快，当天就安排了人上门，沟通顺畅。',
  '比之前合作的那家专业，材料一次通过。',
  '质量不错，尺寸都在公差内，下次还会再来。',
  '价格透明，阶段付款让人放心。',
  '交付比约定晚了一天，不过提前说明了原因。',
  '包装很扎实，没有磕碰。',
  '',
  '顾问很耐心，把我们没想到的问题也一起处理了。',
]

/** "138****0012": phone numbers of buyers are hidden from others. */
export const maskPhone = (phone: string): string => phone.replace(/^(\d{3})\d+(\d{4})$/, '$1****$2')

/** Product id → evaluations, newest first. */
export const evaluations = perWorld((world) => {
  const all = new Map<string, MarketEvaluation[]>()
  for (const [i, { id, trade, detail }] of catalogue(world).products.entries()) {
    // The first service and goods have several pages, every fifth product none.
    const count = /^m[sg]1$/.test(id) ? 43 : i % 5 === 4 ? 0 : 1 + Math.round(seededRandom(i) * 7)
    // The score is 5, less one if (i + n) % 4 is 3 and less one if n % 9 is 8, so i = 3 and n = 8
    // give 3. The day offset falls by 5 with each n, which puts the newest first.
    const own = Array.from({ length: count }, (_, n): MarketEvaluation => {
      const firm = `mo${1 + ((i + n) % 12)}`
      return {
        buyerLogo: `/kolt_rest/org/orgunits/${firm}/logo`,
        buyerPersonPhone: maskPhone(`13${(i + n) % 10}${String(10240317 + i * 7919 + n * 6131).slice(0, 8)}`),
        score: 5 - ((i + n) % 4 === 3 ? 1 : 0) - (n % 9 === 8 ? 1 : 0),
        content: pick(texts, i + n),
        evaluatePic: trade === 'goods' && n % 3 === 0 ? [detail.images[1]!, picture('photo', 'package', '已收货')] : [],
        createDate: timestamp(-1 - n * 5, `${10 + (n % 9)}:24`),
      }
    })
    // Products without evaluations get an empty list, not a missing key.
    all.set(id, own)
  }
  return all
})
