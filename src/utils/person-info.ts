/**
 * Fixed texts for personal data; the names are split at single blanks, so the blank that ends the
 * first string must stay, or two names would merge.
 */
const nations =
  '汉 蒙古 彝 侗 哈萨克 畲 纳西 仫佬 仡佬 怒 保安 鄂伦春 回 壮 瑶 傣 高山 景颇 羌 锡伯 乌孜别克 裕固 赫哲 藏 布依 白 黎 拉祜 柯尔克孜 布朗 ' +
  '阿昌 俄罗斯 京 门巴 维吾尔 朝鲜 土家 傈僳 水 土 撒拉 普米 鄂温克 塔塔尔 珞巴 苗 满 哈尼 佤 东乡 达斡尔 毛南 塔吉克 德昂 独龙 基诺'

/** The ethnic groups of GB 3304. */
export const nationData = nations.split(' ').map((name) => ({ text: `${name}族`, value: `${name}族` }))

export const addressNature: Record<string, string> = { 0: '单位', 1: '家', 2: '其他' }

export const degree: Record<string, string> = {
  primary: '小学',
  junior: '初中',
  senior: '高中',
  polytechnic: '中专',
  juniorCollege: '大专',
  undergraduate: '本科',
  master: '硕士',
  doctor: '博士',
}
