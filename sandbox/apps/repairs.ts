/*
 * Defines the repair form that customers use themselves. Beyond the read functions it offers only
 * the creation of a request, which starts as 已受理 in a read-only state field. The samples give each
 * customer several repairs, so a search by phone has more than one result.
 */
import * as f from '../forms/fields'
import { form } from '../forms/form'
import { readFunctions } from '../forms/common-functions'
import { platformApp } from '../people'
import { day, names, pick, seededRandom } from '../sample'
import { phoneOf } from './customers'

const devices = f.options('repair-device', ['数控机床', '空压机', '激光切割机', '工业机器人', '叉车'])
const states = f.options('repair-state', ['已受理', '维修中', '待取件', '已完成'])
/**
 * Entry i belongs to device i: sample 3 is an 工业机器人 with 第三轴报警停机. Keep the order in step with the
 * devices and hours in the samples.
 */
const faults = ['主轴异响，加工面有振纹', '压力上不去，频繁启动', '切割头无法回零', '第三轴报警停机', '货叉下降缓慢']

/** Customers without an enterprise look up their repairs through a link in an SMS. */
export const repairs = form(
  'repair',
  '维修进度',
  {
    code: f.autoNumber('维修单号', 'WX'),
    customer: f.text('报修人', { required: true }),
    phone: f.phone('手机号', { required: true }),
    email: f.email('电子邮箱'),
    device: f.choice('设备类型', devices, { required: true }),
    fault: f.text('故障描述', { required: true, length: '500' }),
    date: f.date('报修日期', { defaultValue: () => day() }),
    visit: f.dateTime('上门时间'),
    hours: f.number('维修工时', { number_units: '小时' }),
    state: f.choice('维修状态', states, { mode: '状态流模式-保留状态', readOnly: true, defaultValue: () => '已受理' }),
  },
  {
    biz: platformApp,
    icon: 'wrench',
    functions: { ...readFunctions, create: { kind: 'Create', name: '我要报修' } },
    columns: ['device', 'fault', 'date', 'state', 'code', 'customer', 'phone'],
    search: ['phone', 'customer', 'device', 'date', 'visit', 'email', 'hours'],
    // Three records in a row share customer and phone, so 30 records make 10 customers: 3, 4 and 5
    // belong to the second. The visit is the day after the report. The first 20 are 已完成; the other
    // 10 get one of the earlier states, chosen by seed.
    samples: () =>
      Array.from({ length: 30 }, (_, i) => ({
        customer: pick(names, Math.floor(i / 3)),
        phone: phoneOf(Math.floor(i / 3)),
        device: pick(['数控机床', '空压机', '激光切割机', '工业机器人', '叉车'], i),
        fault: pick(faults, i),
        date: day(i - 30),
        visit: `${day(i - 29)} 09:30:00`,
        hours: pick([6, 2, 4.5, 8, 3], i),
        state: i < 20 ? '已完成' : pick(['待取件', '维修中', '已受理'], Math.floor(seededRandom(i) * 3)),
      })),
  },
)

export const forms = [repairs]
