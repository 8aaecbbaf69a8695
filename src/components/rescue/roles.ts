/*
 * Describes as plain data what each rescue role sees and may do: its tabs, its buttons by task
 * status, and the parts of the detail page. `buttonsOf` in task.ts looks up `btns` by the status
 * of a task and then filters by view. Several roles refer to the same button, tab and flag
 * constants, so editing one of those constants changes each role that uses it.
 */
import type { TaskStatus } from '@/http/groups/rescue'
import { rescueMenus } from '@/utils/models'

/**
 * An action can carry different labels: `arriveScene` reads 到达 for the rescuer but 开始维修 for the
 * repairer.
 */
export type RescueAction =
  'receiveOrder' | 'arriveScene' | 'finishTask' | 'makeCollections' | 'refuse' | 'cancel' | 'callOpone' | 'reviewed' | 'next'

export interface RescueButton {
  text: string
  fun: RescueAction
  /** Before the label, in the list. */
  icon?: string
  /** `info` is neutral, `plain` outlined. */
  info?: boolean
  plain?: boolean
  /**
   * `buttonsOf` drops `onlyList` buttons in the detail view and `onlyDetail` buttons in the list.
   * A button with neither flag appears in both views, one with both flags in neither.
   */
  onlyList?: boolean
  onlyDetail?: boolean
}

/**
 * Tabs may overlap: the first tab of the repairer holds all five statuses, which its other tabs
 * divide among themselves. Since `key` is a plain string, the compiler doesn't check the statuses
 * in it, unlike the keys of `btns`.
 */
export interface RescueTab {
  name: string
  /** Task statuses joined by ",". */
  key: string
}

type Section =
  'showRescueInfo' | 'showCarInfo' | 'showPositionInfo' | 'showTaskInfo' | 'showImagesInfo' | 'showCostInfo' | 'showCommentInfo'
type HeadFlag = 'showTime' | 'showStatus' | 'showNavigation'

/** What a role shows and can do. */
export interface RescueRole {
  /** The id of the role's menu in the trade model. */
  id: string
  name: string
  icon: string
  color?: 'red' | 'green' | 'yellow'
  tabs: RescueTab[]
  /**
   * A status without an entry has no buttons. Those under FINISH also depend on the payment:
   * `buttonsOf` returns them only if the whole event is finished and its order is still to be
   * paid.
   */
  btns: Partial<Record<TaskStatus, RescueButton[]>>
  /**
   * Codes joined by ","; empty for the role that has none.
   */
  resourceType: string
  showWorkState?: boolean
  showWorkFun?: boolean
  showResource?: boolean
  showListStatus?: boolean
  showHistory?: boolean
  pageBtn?: boolean
  /**
   * Flags are looked up per status, so one that should stay visible throughout must be repeated
   * under each status.
   */
  detailHeadInfo?: Partial<Record<TaskStatus, Partial<Record<HeadFlag, boolean>>>>
  /** 1 time, 2 source, 3 contact, 4 phone number. */
  detailHeadList: number[]
  detailContent?: Partial<Record<Section, boolean>>
}

const check = 'rescue-check'
/**
 * Turns names into switches: `flags('showTime', 'showStatus')` gives `{ showTime: true,
 * showStatus: true }`. Names left out are undefined rather than false. The cast restores the key
 * names, which `Object.fromEntries` loses.
 */
const flags = <Flag extends string>(...names: Flag[]) =>
  Object.fromEntries(names.map((name) => [name, true])) as Partial<Record<Flag, boolean>>
const collect: RescueButton = { text: '收款', fun: 'makeCollections', icon: check }
/**
 * Offered to the repairer once a task is accepted; while it is PENDING, `refuse` takes this place.
 */
const cancel: RescueButton = { text: '取消订单', fun: 'cancel', info: true, plain: true }
const callCustomer: RescueButton = { text: '联系预约人', fun: 'callOpone', plain: true, icon: 'rescue-phone' }
const greenWave: RescueButton = { text: '申请绿波', fun: 'next', icon: check }
/**
 * The list shows both buttons, the detail view only 已阅, because the call button is `onlyList`.
 */
const alarmButtons: RescueButton[] = [
  { text: '联系报警人', fun: 'callOpone', plain: true, icon: 'rescue-phone', onlyList: true },
  { text: '已阅', fun: 'reviewed', icon: check },
]
/**
 * Only two statuses have a tab here, so a task that is RECEIVED, ARRAVIED or CANCEL belongs to
 * neither.
 */
const alarmTabs: RescueTab[] = [
  { name: '新事件', key: 'PENDING' },
  { name: '已处理', key: 'FINISH' },
]
/**
 * `as const` keeps the literal names, from which `flags` infers its keys; as plain strings they
 * would no longer tell which sections are set.
 */
const work = ['showCarInfo', 'showPositionInfo', 'showTaskInfo', 'showImagesInfo', 'showCostInfo', 'showCommentInfo'] as const
/**
 * Unlike `work`, this adds the rescue information and leaves out images, costs and comments.
 */
const alarm = ['showRescueInfo', 'showCarInfo', 'showPositionInfo', 'showTaskInfo'] as const
const toScene = { PENDING: flags('showNavigation') }

/** Roles that pages compare by id: the rescuer accepts, arrives and finishes through separate endpoints. */
export const { rescuer, repairer, greenWaver } = rescueMenus

/**
 * The statuses in `tabs`, `btns` and `detailHeadInfo` must be spelled exactly like the
 * `planStatus.key` of a task, or the lookup finds nothing. For the rescuer, each status up to
 * ARRAVIED offers just the one button for the next step.
 */
export const ALL_ROLES: RescueRole[] = [
  {
    id: rescuer,
    name: '施救人员',
    icon: 'rescue-personnel',
    resourceType: 'CAR',
    detailHeadList: [1, 2, 3, 4],
    ...flags('showWorkState', 'showResource', 'showWorkFun', 'showListStatus', 'showHistory'),
    tabs: [
      { name: '新任务', key: 'PENDING' },
      { name: '进行中', key: 'RECEIVED,ARRAVIED' },
      { name: '完成/取消', key: 'FINISH,CANCEL' },
    ],
    btns: {
      PENDING: [{ text: '接单', fun: 'receiveOrder', icon: check }],
      RECEIVED: [{ text: '到达', fun: 'arriveScene', icon: check }],
      ARRAVIED: [{ text: '完成', fun: 'finishTask', icon: check }],
      FINISH: [collect],
    },
    detailHeadInfo: {
      PENDING: flags('showTime', 'showStatus'),
      RECEIVED: flags('showTime', 'showNavigation'),
      ARRAVIED: flags('showTime', 'showStatus'),
      FINISH: flags('showStatus'),
      CANCEL: flags('showStatus'),
    },
    detailContent: flags(...work),
  },
  {
    id: repairer,
    name: '接单员',
    icon: 'form-slash',
    resourceType: 'REPAIRPARKING',
    detailHeadList: [1, 2, 3, 4],
    ...flags('showWorkState', 'showListStatus'),
    tabs: [
      { name: '全部', key: 'PENDING,RECEIVED,ARRAVIED,FINISH,CANCEL' },
      { name: '待接单', key: 'PENDING' },
      { name: '进行中', key: 'RECEIVED,ARRAVIED' },
      { name: '完成/取消', key: 'FINISH,CANCEL' },
    ],
    btns: {
      PENDING: [
        { text: '拒绝接单', fun: 'refuse', info: true, plain: true },
        callCustomer,
        { text: '确认接单', fun: 'receiveOrder', icon: check },
      ],
      RECEIVED: [cancel, callCustomer, { text: '开始维修', fun: 'arriveScene', icon: check }],
      ARRAVIED: [cancel, callCustomer, { text: '完成维修', fun: 'finishTask', icon: check }],
      FINISH: [collect],
    },
    detailHeadInfo: {
      PENDING: flags('showStatus'),
      RECEIVED: flags('showNavigation'),
      ARRAVIED: flags('showStatus'),
      FINISH: flags('showStatus'),
      CANCEL: flags('showStatus'),
    },
    detailContent: flags(...work),
  },
  {
    id: rescueMenus.medic,
    name: '医护人员',
    icon: 'medical-staff',
    color: 'red',
    resourceType: 'AMBULANCE',
    detailHeadList: [1, 2, 3, 4],
    tabs: [
      { name: '已申请', key: 'PENDING' },
      { name: '已接收', key: 'FINISH' },
    ],
    btns: { PENDING: [greenWave] },
    detailHeadInfo: toScene,
    detailContent: flags('showRescueInfo', 'showPositionInfo', 'showTaskInfo'),
  },
  {
    id: greenWaver,
    name: '绿波接收员',
    icon: 'green-wave-receiver',
    color: 'green',
    resourceType: '',
    detailHeadList: [1, 2, 3, 4],
    tabs: [
      { name: '待接收', key: 'PENDING' },
      { name: '已接收', key: 'FINISH' },
    ],
    btns: { PENDING: [greenWave] },
  },
  {
    id: rescueMenus.alarmTaker,
    name: '接警员',
    icon: 'rescue-personnel',
    resourceType: 'RESPONSEVEHICLE,RECONNAISSANCE',
    detailHeadList: [1, 2],
    ...flags('showWorkState', 'showResource', 'showWorkFun'),
    tabs: alarmTabs,
    btns: { PENDING: alarmButtons },
    detailHeadInfo: toScene,
    detailContent: flags(...alarm),
  },
  {
    id: rescueMenus.responder,
    name: '救援响应者',
    icon: 'material-administrator',
    color: 'yellow',
    resourceType: 'EXPERT,SANDPARKING,FIREENGINE,EQUIPMENT',
    detailHeadList: [1, 2],
    tabs: alarmTabs,
    btns: { PENDING: alarmButtons },
    detailHeadInfo: toScene,
    detailContent: flags(...alarm),
  },
]
