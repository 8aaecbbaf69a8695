/** Names, companies, places and dates that make sample records look like real ones. */

export const companies = [
  '宁波东海精工机械有限公司',
  '常州华东电机有限公司',
  '上海明远物流有限公司',
  '嘉兴瑞丰纺织有限公司',
  '昆山恒泰模具有限公司',
  '无锡金轮轴承有限公司',
  '南通海源船舶配件有限公司',
  '绍兴越新印染有限公司',
  '台州永固阀门有限公司',
  '温州正阳电器有限公司',
  '合肥启明自动化科技有限公司',
  '芜湖江淮汽车零部件有限公司',
  '镇江北固新材料有限公司',
  '扬州维扬照明有限公司',
  '湖州莫干山竹木制品有限公司',
  '金华双龙五金工具有限公司',
  '苏州吴门包装印刷有限公司',
  '徐州云龙工程机械有限公司',
  '泰州凤城医疗器械有限公司',
  '淮安运河粮油食品有限公司',
  '盐城黄海风电设备有限公司',
  '舟山定海水产有限公司',
  '衢州信安化工有限公司',
  '丽水瓯江源农业科技有限公司',
  '连云港云台石化有限公司',
]

export const names =
  '周建国 吴晓梅 郑志远 冯雅琴 褚卫东 卫思琪 蒋文博 沈佳怡 韩立军 杨雪 朱明辉 秦岚 许家豪 何静 吕海波 施雨桐 张伟 孔令仪 曹振华 严冬梅 华子轩 金晓燕 魏国强 陶然 姜涛 戚薇 谢俊杰 邹婷 喻伟民 苏婉清 潘长江 葛红 范思远 彭丽华 鲁大勇 韦佳 马超群 苗青 方正 俞敏'.split(
    ' ',
  )

export const streets = [
  '工业园区星湖街 328 号',
  '高新区科技路 18 号',
  '滨江区江南大道 1288 号',
  '开发区新港路 56 号',
  '经开区振兴东路 99 号',
]

/** The entry at index `i`; after the last entry the list starts again. */
export const pick = <T>(list: readonly T[], i: number): T => list[((i % list.length) + list.length) % list.length]!

/** A pseudo-random number between 0 and 1, always the same for a seed. */
export function seededRandom(seed: number): number {
  const value = Math.sin(seed * 12.9898 + 4.1414) * 43758.5453
  return value - Math.floor(value)
}

const padNumber = (value: number) => String(value).padStart(2, '0')

/** "yyyy-MM-dd", `days` days from today. */
export function day(days = 0): string {
  const date = new Date()
  date.setDate(date.getDate() + days)
  return `${date.getFullYear()}-${padNumber(date.getMonth() + 1)}-${padNumber(date.getDate())}`
}

/** "yyyy-MM-dd HH:mm:ss", `days` days from today, at the given or the current time. */
export function timestamp(days = 0, time?: string): string {
  const now = new Date()
  return `${day(days)} ${time ? `${time}:00`.slice(0, 8) : [now.getHours(), now.getMinutes(), now.getSeconds()].map(padNumber).join(':')}`
}
