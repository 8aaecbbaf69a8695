/*
 * Lists of key and name pairs that stand in for the server's enumerations. `toPairs` parses the
 * compact texts, while the unit subtypes are built from `subTypes`, because their entries also
 * carry the group they belong to. Everything is built once when the module loads, so callers share
 * the same arrays.
 */
import type { EnumPair } from '../src/http/groups/others'

/** "key=name key=name …" or, where keys mean nothing, "name name …" with keys counted from 1. */
const toPairs = (text: string): EnumPair[] =>
  text
    .trim()
    .split(/\s+/)
    .map((entry, i) => {
      // An entry without "=" leaves `name` undefined, and its text lands in `key`. Since entries
      // are split at whitespace, a name can't contain a space.
      const [key = '', name] = entry.split('=')
      // "0=否" gives key "0" and name "否"; "一级 二级" gives keys "1" and "2", so inserting a name in
      // the middle renumbers those after it.
      return name ? { key, name } : { key: String(i + 1), name: key }
    })

/**
 * The order of groups and names determines the keys: group number, "0", position. 股份有限公司 is second
 * in the first group and gets "102"; 事业单位 gets "302". Append new names at the end to keep existing
 * keys.
 */
const subTypes = {
  盈利组织: '有限责任公司 股份有限公司 个人独资企业 合伙企业 个体工商户 外商投资企业',
  非盈利组织: '行业协会 基金会 民办非企业单位 社会团体',
  政府组织: '机关法人 事业单位',
}

/** The enumerations of the server by the last part of their class name. */
export const enums: Record<string, EnumPair[]> = {
  BooleanFlagEnum: toPairs('0=否 1=是'),
  OrgNextCodeEnum: toPairs('UNIT=组织 DEPARTMENT=部门 POST=岗位 IDENTITY=身份'),
  GroupResourceEnum: toPairs('ORG=本组织 OUTER=外部资源'),
  AuthenticationTypeEnum: toPairs('PASSWORD=账号密码 SMS=短信验证码 TOKEN=令牌'),
  SMSBizType: toPairs('1=登录 2=注册 5=企业入驻 6=找回密码'),
  OrgUnitIndustryEnum: toPairs(
    '制造业 批发和零售业 交通运输、仓储和邮政业 信息传输、软件和信息技术服务业 建筑业 农、林、牧、渔业 租赁和商务服务业 科学研究和技术服务业 住宿和餐饮业 金融业 水利、环境和公共设施管理业 教育 卫生和社会工作 其他',
  ),
  OrgUnitNatureEnum: toPairs('STATE=国有企业 PRIVATE=民营企业 FOREIGN=外资企业 JOINT=合资企业 COLLECTIVE=集体企业 OTHER=其他'),
  OrgIdentityIdentityStateEnum: toPairs('NORMAL=正常 DISABLED=停用 LEFT=离职'),
  OrgPersonSexEnum: toPairs('0=男 1=女 2=其他'),
  OrgPersonLicenseTypeEnum: toPairs('IDCard=身份证 Passport=护照 HKMacaoPermit=港澳居民来往内地通行证 TaiwanPermit=台湾居民来往大陆通行证'),
  OrgUnitLicenseTypeEnum: toPairs('UnifiedSocialCreditCode=统一社会信用代码 BusinessLicense=营业执照注册号'),
  OrgUnitUnitSubtypeEnum: Object.entries(subTypes).flatMap(([belong, names], group) =>
    names.split(' ').map((name, i) => ({ key: `${group + 1}0${i + 1}`, name, belong })),
  ),
  OrgUnitUnitSubtypeSpecialEnum: toPairs('HEAD=总公司 BRANCH=分公司 SUBSIDIARY=子公司'),
  OrgUnitAccountLicenseBankEnum: toPairs('ICBC=工商银行 CCB=建设银行 ABC=农业银行 BOC=中国银行 BOCOM=交通银行 CMB=招商银行'),
  OrgStructFeaRankEnum: toPairs('一级 二级 三级 四级'),
  OrgPersonOccupationEnum: toPairs(
    '企业管理 生产制造 市场销售 采购供应 仓储物流 财务会计 人力资源 技术研发 质量检验 客户服务 自由职业 其他',
  ),
  OrgIntentionEnum: toPairs('寻找供应商 寻找客户 寻找合作伙伴 求职 招聘 学习交流'),
  BizDataDefinitionSupportEnum: toPairs('FORM=表单 REPORT=报表 PROCESS=流程'),
  OrgPersonDegreeEnum: toPairs(
    'primary=小学 junior=初中 senior=高中 polytechnic=中专 juniorCollege=大专 undergraduate=本科 master=硕士 doctor=博士',
  ),
  OrgPersonHobbyEnum: toPairs('阅读 旅行 摄影 跑步 羽毛球 篮球 钓鱼 书法 音乐 烹饪 园艺'),
  PersonWorderEnum: toPairs('全职 兼职 实习 劳务派遣'),
  AddressNatureEnum: toPairs('0=单位 1=家 2=其他'),
}
