/*
 * Sample data for a catalogue of services in two folders, built from one table of texts, plus the
 * app for users who have no enterprise. Ids, folder, state and roles follow from the position of a
 * row, so the order of the table is part of the data.
 */
import type { ServiceRecord } from '../src/http/groups/service'
import type { SampleApp } from './apps'
import { repairs } from './apps/repairs'
import { menuOf } from './forms/form'
import { platformApp } from './people'
import { picture } from './pictures'

/**
 * The ids '1' and '2' come from the position and are what folderId below refers to.
 */
export const folders = ['企业服务', '社会服务'].map((text, i) => ({ id: `${i + 1}`, text }))

const texts: [name: string, icon: string, provider: string, about: string][] = [
  ['设备巡检', 'wrench', '苏州工业服务中心', '按计划派发巡检任务，现场扫码签到、拍照上传，异常自动生成维修单。'],
  ['财税代办', 'receipt', '苏州明德财税服务有限公司', '代理记账、纳税申报、发票管理，由专属会计一对一跟进。'],
  ['物流协同', 'truck', '上海明远物流有限公司', '在线下单、实时跟踪、电子回单，覆盖长三角主要城市。'],
  ['质量检测', 'microscope', '江苏方圆检测技术有限公司', '金属材料、尺寸精度与环境可靠性检测，报告全国互认。'],
  ['法律咨询', 'scales', '浙江正衡律师事务所', '合同审查、劳动用工与知识产权咨询，工作日两小时内答复。'],
  ['人才招聘', 'identification-badge', '苏州人力资源中心', '发布职位、筛选简历、安排面试，技工与管理岗位均可代招。'],
  ['安全培训', 'hard-hat', '长三角安全生产培训基地', '特种作业、班组安全与消防演练课程，线上学习、线下考核。'],
  ['能耗管理', 'lightning', '无锡绿能科技有限公司', '电、水、气分项计量，给出削峰填谷与节能改造建议。'],
  ['政策申报', 'seal-check', '苏州产业服务中心', '匹配各级扶持政策，协助准备材料并跟踪申报进度。'],
  ['健康体检', 'heartbeat', '苏州康宁体检中心', '员工入职与年度体检，支持上门采样和电子报告。'],
  ['社区养老', 'hand-heart', '金鸡湖社区服务中心', '助餐、助浴与日间照料预约，家属可随时查看服务记录。'],
  ['志愿服务', 'hands-clapping', '同行公益服务队', '发布与报名志愿活动，自动累计服务时长。'],
]

/**
 * Rows 0 to 8 go to the first folder. Every third row gets roles: i = 3 makes service04 with
 * role41, role42 and role43, the last one not allowed. A row inserted in the middle shifts the ids
 * and special cases after it.
 */
export const services: ServiceRecord[] = texts.map(([name, icon, provider, serviceDes], i) => ({
  id: `service${String(i + 1).padStart(2, '0')}`,
  folderId: i < 9 ? '1' : '2',
  name,
  provider,
  logo: picture('logo', icon, name),
  state: i === 7 ? -2 : 1,
  ext: {
    serviceDes,
    howToUse: i === 4 ? '1,2' : '1',
    roles:
      i % 3 ? [] : ['服务专员', '服务商', '区域负责人'].map((roleName, n) => ({ roleId: `role${i + 1}${n + 1}`, roleName, allow: n < 2 })),
  },
}))

/** The app that a service opens for a user without an enterprise. */
export const personalApp: SampleApp = {
  id: platformApp,
  name: '企业服务平台',
  icon: picture('logo', 'wrench', '维修进度'),
  menus: [menuOf(repairs)],
}
