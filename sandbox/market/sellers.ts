/*
 * Holds the sellers of the sample market as compact text and turns each into a full entry with
 * search fields and a detail. Ids, phone numbers, scores, sales and positions all derive from the
 * index `i` passed to the converters, so a seller given another index gets other values. Both
 * converters start with only the menu category and no subcategory names; `toProduct` adds the rest
 * as it creates products for the seller.
 */
import { picture } from '../pictures'
import { pick, seededRandom } from '../sample'
import type { Enterprise, Expert } from './entries'
import { menuFor } from './categories'
import { centreOf, codeOf } from './cities'
import { score, soldText } from './products'

/** Enterprises on the market: city, icon, categories, street. */
export const enterprises: Record<string, string> = {
  苏州明德财税服务有限公司: '苏州 receipt 财税服务 工业园区苏虹中路225号',
  江苏正衡律师事务所: '苏州 scales 法律服务 工业园区星海街199号',
  苏州吴越人力资源有限公司: '苏州 identification-badge 人力资源 姑苏区干将东路636号',
  苏州澄观品牌设计有限公司: '苏州 palette 品牌营销 工业园区金鸡湖大道88号',
  江苏方圆检测技术有限公司: '苏州 microscope 检测认证 高新区科技城锦峰路8号',
  苏州匠图工业设计有限公司: '苏州 compass-tool 工业设计 相城区高铁新城青龙港路58号',
  苏州迅修设备服务有限公司: '苏州 wrench 设备维保 吴中区东吴北路98号',
  苏州云擎数字科技有限公司: '苏州 cpu 数字化 工业园区独墅湖大道1号',
  苏州工联工业品有限公司: '苏州 gear-six 机电设备,五金工具,劳保安防 吴中区郭巷街道吴淞路18号',
  苏州同泰机电有限公司: '苏州 engine 机电设备,五金工具 高新区浒墅关永安路66号',
  苏州文川办公用品有限公司: '苏州 printer 办公用品 姑苏区人民路1188号',
  苏州吴门包装印刷有限公司: '苏州 package 包装材料 相城区黄埭春申路12号',
  杭州钱塘直播科技有限公司: '杭州 video-camera 品牌营销 滨江区江南大道588号',
  杭州湖畔品牌策划有限公司: '杭州 paint-brush 品牌营销 西湖区文三路478号',
  杭州之江企业服务有限公司: '杭州 briefcase 财税服务,法律服务,人力资源,检测认证 上城区庆春路118号',
  杭州云岫软件有限公司: '杭州 code 数字化 余杭区文一西路998号',
  杭州青山办公有限公司: '杭州 desk 办公用品,包装材料,劳保安防 拱墅区石祥路71号',
  宁波东海精工机械有限公司: '宁波 gear-six 机电设备 北仑区新港路56号',
  常州华东电机有限公司: '常州 engine 机电设备 新北区汉江路368号',
  上海明远物流有限公司: '上海 truck 劳保安防,品牌营销,数字化 浦东新区外高桥富特北路211号',
  嘉兴瑞丰纺织有限公司: '嘉兴 t-shirt 劳保安防 秀洲区康和路1288号',
  无锡金轮轴承有限公司: '无锡 circle-dashed 五金工具 惠山区洛社配套区2号',
  南通海源船舶配件有限公司: '南通 anchor 五金工具 崇川区通富北路9号',
  绍兴越新印染有限公司: '绍兴 drop 包装材料 柯桥区滨海工业区兴滨路6号',
  台州永固阀门有限公司: '台州 pipe 机电设备 路桥区金清镇工业园3号',
  温州正阳电器有限公司: '温州 lightning 机电设备 乐清市柳市镇新光大道12号',
  南京紫金传感技术有限公司: '南京 broadcast 机电设备 江宁区秣周东路9号',
  合肥启明自动化科技有限公司: '合肥 robot 五金工具,数字化 高新区望江西路800号',
  扬州维扬照明有限公司: '扬州 lightbulb 办公用品 广陵区文昌东路18号',
  镇江北固新材料有限公司: '镇江 stack 包装材料 丹徒区恒顺大道7号',
}

/** Experts: city, description, and by subcategory what they offer (name, icon, price, unit). */
export const experts: Record<string, [city: string, about: string, offers: Record<string, string>]> = {
  顾明远: [
    '苏州',
    '三十年机床行业经验，曾任大型机床厂总工程师，主持过十余条柔性产线的设计与改造。',
    { 工艺优化: '产线诊断与改造方案 factory 6800 次', 设备维修: '疑难设备故障会诊 stethoscope 1500 次' },
  ],
  沈若兰: [
    '苏州',
    '注册会计师、税务师，长期服务制造业客户，擅长研发费用归集与高新技术企业认定。',
    { 税务筹划: '高新技术企业认定辅导 medal 12000 项' },
  ],
  陆振东: ['苏州', '精益生产顾问，帮助六十多家工厂缩短交期、降低在制品。', { 工艺优化: '精益生产驻厂辅导 chart-line-up 3500 天' }],
  许慧中: ['苏州', '执业律师，专注知识产权与技术合同，代理过多起专利无效与侵权案件。', { 知识产权: '专利布局咨询 lightbulb 2000 次' }],
  方启航: ['苏州', '工业软件架构师，主导过二十余家工厂的数据平台建设。', { 软件实施: '数字化转型规划 strategy 26000 套' }],
  钱学礼: ['苏州', '材料学博士，金属失效分析专家，国家认可实验室技术委员。', { 产品检测: '金属失效分析 microscope 2600 样' }],
  俞静秋: ['杭州', '十二年电商运营经验，从零搭建过年销过亿的家居品牌。', { 店铺运营: '店铺诊断与爆款规划 storefront 3800 次' }],
  叶知秋: ['杭州', '品牌设计师，作品多次获得国内外包装设计奖项。', { 视觉设计: '品牌升级顾问 sparkle 18000 套' }],
  楼海平: ['杭州', '跨境合规顾问，熟悉欧盟与北美市场的产品准入要求。', { 体系认证: '出口认证路径咨询 globe 1800 次' }],
}

/** A point near the city centre. */
const pointNear = (city: string, seed: number): [number, number] => {
  // Shifts the centre by up to 0.1° of latitude and 0.12° of longitude, given random values from 0
  // to 1. By the factors used for sorting by distance that is about 11 km each way. The second
  // seed differs by 0.5 so that the two shifts are drawn separately.
  const [lat, lon] = centreOf(city)
  return [lat + (seededRandom(seed) - 0.5) * 0.2, lon + (seededRandom(seed + 0.5) - 0.5) * 0.24]
}

/**
 * The index must be unique, as it forms both ids: index 0 gives `me1` for the entry and `mo1` as
 * its `enterpriseId`. The search text is the name alone.
 */
export const toEnterprise = (name: string, text: string, i: number): Enterprise => {
  // The gap skips the third field, the list of subcategories, which isn't needed here. Text after
  // a space in the street would be lost.
  const [cityName = '', icon = '', , street = ''] = text.split(' ')
  // The seeds for scores and positions are offset differently here and in `toExpert`, so with
  // lists of this length no expert shares a seed with an enterprise.
  const [city, id, stars] = [codeOf(cityName), `me${i + 1}`, score(i + 3)]
  // Between 60 and 2460. The entry keeps the exact number for sorting, while the detail shows the
  // rounded text.
  const sold = Math.round(60 + seededRandom(i) * 2400)
  const address = `${cityName}市${street}`
  // Several details cycle with the index. There are `i % 4` certificates, so every fourth
  // enterprise has none. The licence year runs from 2004 to 2018, and the month from 1 to 9, which
  // is why a fixed leading zero works. The business scope takes the third to sixth characters of
  // the name, so a name should begin with a place of two characters.
  return {
    kind: 'enterprise',
    id,
    name,
    city,
    address,
    phone: `0512-6${String(2570000 + i * 731)}`,
    logo: picture('logo', icon, name),
    categories: new Set([menuFor('enterprise')]),
    text: name,
    score: stars,
    sold,
    at: pointNear(city, i),
    detail: {
      enterpriseVO: {
        id,
        enterpriseId: `mo${i + 1}`,
        enterpriseName: name,
        promotionalImage: picture('firm', icon, name),
        score: stars,
        turnover: soldText(sold),
        subcategoryNames: [],
        enterpriseLocation: address,
      },
      licenseStartDate: `${2004 + (i % 15)}-0${1 + (i % 9)}-18`,
      registeredCapital: `${pick([200, 500, 1000, 3000], i)}万元人民币`,
      registeredAddress: address,
      scale: pick(['20-50人', '50-100人', '100-300人', '300人以上'], i),
      certificateInfos: ['质量管理体系认证', '高新技术企业证书', '安全生产标准化证书']
        .slice(0, i % 4)
        .map((qualificationCertificateName) => ({ qualificationCertificateName })),
      businessScope: `${name.slice(2, 6)}相关的产品与技术服务；技术咨询、技术转让；货物与技术进出口。`,
    },
  }
}

/**
 * The third element of the tuple, the offers, is ignored here. The introduction is part of the
 * search text, so experts are also found by words from it. The portrait is chosen by whether the
 * name contains one of three characters.
 */
export const toExpert = (name: string, [cityName, introduce]: [string, string, unknown], i: number): Expert => {
  // The prefix `mx` keeps expert ids apart from those of enterprises. Sales lie between 12 and
  // 272, far fewer than an enterprise can reach.
  const [city, id, stars, sold] = [codeOf(cityName), `mx${i + 1}`, score(i + 40), Math.round(12 + seededRandom(i + 9) * 260)]
  return {
    kind: 'expert',
    id,
    name,
    city,
    address: `${cityName}市`,
    phone: `1396218${String(1024 + i * 97)}`,
    categories: new Set([menuFor('expert')]),
    text: `${name} ${introduce}`,
    score: stars,
    sold,
    at: pointNear(city, i + 70),
    detail: {
      id,
      name,
      picture: picture('portrait', /[兰慧秋]/.test(name) ? 'long' : 'short', name),
      score: stars,
      turnover: soldText(sold),
      subcategoryNames: [],
      address: `${cityName}市`,
      introduce,
      certificateNames: pick([['高级工程师'], ['注册会计师', '税务师'], ['六西格玛黑带', '高级工程师'], ['律师执业证']], i),
    },
  }
}
