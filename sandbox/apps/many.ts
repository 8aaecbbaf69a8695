/*
 * Builds demo data at any requested size. manyApps combines cities, topics and kinds into app and
 * menu names and spreads a total number of menus over the apps; longForm builds one form with
 * numbered text fields and an app that opens it. Ids and names derive from loop indexes, so equal
 * arguments give equal results.
 */
import type { SampleApp, SampleMenu } from '../apps'
import * as f from '../forms/fields'
import { form, menuOf, type Form } from '../forms/form'
import { readFunctions } from '../forms/common-functions'
import { picture } from '../pictures'
import { pick } from '../sample'

const cityNames = '苏州 无锡 常州 南通 上海 杭州 宁波 嘉兴 合肥 南京'.split(' ')
const topics =
  '质量管理 设备管理 工装管理 安全巡检 能源管理 合同管理 项目管理 培训管理 车辆管理 资产管理 访客管理 宿舍管理 食堂管理 工单管理 招标管理 费用管理 档案管理 环保管理 外协管理 售后服务'.split(
    ' ',
  )
const kinds = '登记 台账 计划 检查 整改 验收 统计 归档 申请 反馈 评分 通知'.split(' ')
const icons = 'clipboard-text gauge wrench shield-check chart-line-up package truck users-three storefront cube'.split(' ')

/** As many apps and menus as a large group has; the menus open the given forms in turn. */
export function manyApps(forms: Form[], apps: number, menus: number): SampleApp[] {
  return Array.from({ length: apps }, (_, i) => {
    // The city changes after every 20 topics, so i = 20 gives 无锡质量管理, and 10 cities make 200
    // distinct names.
    const name = pick(cityNames, Math.floor(i / topics.length)) + pick(topics, i)
    const id = `many${i + 1}`
    // The count is the difference of two rounded-down running totals, so the counts add up to
    // exactly `menus`: 10 menus over 3 apps give 3, 3 and 4. The new id and name must follow the
    // spread, since several menus can open the same form.
    const ownMenus = Array.from(
      { length: Math.floor(((i + 1) * menus) / apps) - Math.floor((i * menus) / apps) },
      (_menu, n): SampleMenu => ({
        ...menuOf(pick(forms, i + n)),
        id: `${id}-menu${n + 1}`,
        name: pick(topics, i).slice(0, 2) + pick(kinds, n) + (n < kinds.length ? '' : Math.floor(n / kinds.length) + 1),
      }),
    )
    // Every third app keeps half of its menus in a folder.
    const folderMenus = i % 3 === 2 ? ownMenus.splice(Math.ceil(ownMenus.length / 2)) : []
    // splice has removed these menus from ownMenus: of 5, the first 3 stay and 2 move here. A
    // single menu stays where it is, and the empty folder is then left out below.
    const folder = { id: `${id}-folder`, name: '历史数据', icon: '', children: folderMenus }
    return { id, name, icon: picture('logo', pick(icons, i), name), menus: folderMenus.length ? [...ownMenus, folder] : ownMenus }
  })
}

const machineParts = '主轴 导轨 丝杠 刀库 液压站 冷却系统 润滑系统 电气柜 伺服电机 排屑机 防护门 气动单元 操作面板 工作台 尾座'.split(' ')
const checks = '温度 噪音 振动 油位 压力 清洁 紧固 间隙 磨损 标识'.split(' ')

/** A form with `count` required text fields, to test how fast typing in it is. */
export function longForm(count: number): { form: Form; app: SampleApp } {
  // Index 12 gives part 1 and check 2, 导轨振动. The columns below name check1 to check3, so count
  // must be at least 3.
  const fields = Array.from({ length: count }, (_, i) => {
    const title = `${pick(machineParts, Math.floor(i / checks.length))}${pick(checks, i)}`
    return [`check${i + 1}`, f.text(title, { required: true })] as const
  })
  const inspectionForm: Form = form('inspection', '设备点检表', Object.fromEntries(fields), {
    biz: 'inspection',
    icon: 'gauge',
    functions: { ...readFunctions, create: { kind: 'Create', name: '新增点检' }, edit: { kind: 'Update', name: '编辑' } },
    columns: ['check1', 'check2', 'check3'],
    samples: () => [Object.fromEntries(fields.map(([name]) => [name, '正常']))],
  })
  const app = { id: 'inspection', name: '设备点检', icon: picture('logo', 'gauge', '设备点检'), menus: [menuOf(inspectionForm)] }
  return { form: inspectionForm, app }
}
