/*
 * Handles how people come to belong to enterprises: applications to join, the registration of new
 * enterprises, identity checks and the recognition of uploaded documents. Requests leave open
 * entries in `applications` and `settlements`, and administrators or the controls decide on them
 * later. Each new membership goes through `addMembership`, which also marks the person's next
 * heartbeat so that the client learns of the change.
 */
import type { SettlementRecord } from '../../src/http/groups/org'
import { checkBusinessLicense } from '../../src/utils/checks'
import { findFile } from '../files'
import { ensureFound, ownFields, perWorld, refuse, type HandlersFor, type Call, type Controls, type World } from '../core'
import { nextHeartbeat, externalResources, people, personNamed } from '../people'
import type { Person } from '../records'
import { picture } from '../pictures'
import { checkSms } from './account'

/** An application to join an enterprise, to work for it externally, or for a role in one of its services. */
interface Application {
  id: string
  /**
   * Decides which route may settle the application. Only 'join' and 'relation' lead to a
   * membership; for the other two, approval changes nothing but the state.
   */
  kind: 'join' | 'relation' | 'organisation' | 'settlement'
  /** The applicant's main identity. */
  identity: string
  /**
   * The unit's `id`, not its `uniqueCode`.
   */
  unit: string
  /**
   * The post asked for, used when an approved 'relation' names no other.
   */
  post?: string
  state: 'open' | 'approved' | 'refused'
}

/**
 * Starts with one open application of each kind, all by the same person to the same unit, so each
 * decision route has something to act on.
 */
const applications = perWorld((world): Application[] =>
  (['join', 'relation', 'organisation', 'settlement'] as const).map((kind) => ({
    id: `apply-${kind}`,
    kind,
    identity: people(world).persons.find(({ name }) => name === '钱立新')!.identityId,
    unit: 'u1001',
    post: kind === 'relation' ? 'xu1001-3' : undefined,
    state: 'open',
  })),
)

/** Adds a person to an enterprise, as an employee or as an external contact. */
function addMembership(world: World, { id: person }: Person, unit: string, department: string, post: string): void {
  const { memberships } = people(world)
  // A department id starting with 'x' marks external contacts: 'xu1001' gives no roles, 'du1001'
  // the employee role. No check for an existing membership happens here; callers must see to that.
  memberships.push({ id: world.newId('i'), person, unit, department, post, roles: department.startsWith('x') ? [] : ['员工'] })
  // Spreads the pending entry first, so other news waiting for this person survives and only `org`
  // is replaced.
  nextHeartbeat(world)[person] = { ...nextHeartbeat(world)[person], org: 'IDENTITY' }
}

function apply({ world, person, path: [id], fields }: Call, kind: 'join' | 'relation'): void {
  const unit = ensureFound(people(world).units.find((it) => it.id === id))
  if (unit.disabled) refuse('该组织已停用')
  // Memberships refer to a person by `id`, applications by `identityId`; mixing the two up would
  // make these checks miss.
  if (people(world).memberships.some((it) => it.unit === id && it.person === person.id)) refuse('您已在该组织中')
  // Only an open application blocks a new one, so a person who was refused may apply again.
  if (applications(world).some((it) => it.unit === id && it.identity === person.identityId && it.state === 'open'))
    refuse('您已提交过申请，请等待审核')
  applications(world).push({
    id: world.newId('apply'),
    kind,
    identity: person.identityId,
    unit: unit.id,
    post: fields.postId,
    state: 'open',
  })
}

/** Approves or refuses an application. Only administrators of the enterprise may do so, and only once. */
function decide(call: Call, kind: Application['kind']): void {
  const { world, person, fields } = call
  const { persons, memberships } = people(world)
  // The kind must match as well as the id, so a message sent to the wrong route finds nothing.
  const application = ensureFound(
    applications(world).find((it) => it.id === fields.messageId && it.kind === kind),
    '申请不存在',
  )
  if (!memberships.some((it) => it.person === person.id && it.unit === application.unit && it.roles.includes('管理员')))
    refuse('您没有审批权限')
  if (application.state !== 'open') refuse('该申请已处理')
  // Only '1' approves; any other value, or none, refuses the application for good.
  const isApproved = fields.result === '1'
  application.state = isApproved ? 'approved' : 'refused'
  if (!isApproved) return
  const applicant = persons.find(({ identityId }) => identityId === application.identity)!
  // A new member may get a department and post later.
  if (kind === 'join') addMembership(world, applicant, application.unit, fields.departmentId ?? '', fields.postId ?? '')
  // The external department's id is 'x' plus the unit's id, so unit 'u1001' gives 'xu1001'. A
  // missing or empty `postId` falls back to the post in the application.
  if (kind === 'relation') addMembership(world, applicant, application.unit, `x${application.unit}`, fields.postId || application.post!)
}

/**
 * Holds one record per person id, so a later application replaces the earlier one along with its
 * outcome.
 */
const settlements = perWorld((): Record<string, SettlementRecord & Record<string, string>> => ({}))

function applyForSettlement({ world, person, fields }: Call, required: string[]): void {
  const record = ownFields(fields)
  // Blocks only while a decision is pending. After a refusal or an approval the person may submit
  // again.
  if (settlements(world)[person.id]?.state === 'APPROVALING') refuse('您的入驻申请正在审核中')
  if (required.some((name) => !record[name])) refuse('请完整填写企业信息')
  if (!checkBusinessLicense(record.unitLicenseNo!)) refuse('请输入正确的社会统一信用代码')
  if (people(world).units.some(({ name }) => name === record.unitName)) refuse('该企业已入驻')
  // `state` and `replay` come after the spread, so request fields with these names can't replace
  // them.
  settlements(world)[person.id] = { ...record, state: 'APPROVALING', replay: '' }
}

/**
 * Both registration routes require these; the one with an SMS code also asks for the legal
 * representative's details.
 */
const unitFields = ['unitName', 'unitLicenseNo']

export default {
  'POST /bcenterorg/orgunits/{0}/applyjoin': (call) => apply(call, 'join'),
  'POST /bcenterorg/orgunits/{0}/apply_relation': (call) => apply(call, 'relation'),
  'POST /org/orgunits/join': (call) => decide(call, 'join'),
  'POST /enterpriseorg/org/orgunits/relation': (call) => decide(call, 'relation'),
  'POST /enterpriseorg/org/orgunits/org_relation': (call) => decide(call, 'organisation'),
  'GET /enterprise_affair/affair/biz_service_outer_role_entry': (call) => decide(call, 'settlement'),

  'POST /bcenterorg/orgunits/fastregisterState': ({ world, person }) => settlements(world)[person.id] ?? { state: '', replay: '' },
  'POST /bcenterorg/orgunits/fastregister': (call) => {
    // Runs before the form is examined, so a failure here leaves the settlement record as it was.
    checkSms(call.world, call.fields.legalEntityPhone ?? '', 5, call.fields.vcode ?? '')
    applyForSettlement(call, [...unitFields, 'legalEntityName', 'legalEntityUniqueCode'])
  },
  'POST /bcenterorg/orgunits/fastregister/v20240118': (call) => applyForSettlement(call, unitFields),

  // The file name decides the result: "模糊" is unreadable, "长期" a card without an expiry date.
  'POST /ocr/recognitionImg4Biz': ({ world, fields: { ocrType, spaceId = '', side } }) => {
    const file = findFile(world, spaceId)
    if (!file?.type.startsWith('image/')) refuse('图片无法识别，请重新上传')
    if (file.name.includes('模糊')) refuse('图片模糊，请重新拍摄')
    // A blank image isn't refused: the client gets an answer without any recognised values.
    if (file.name.includes('空白')) return {}
    if (ocrType === '营业执照') return { name: '苏州星湖智能装备有限公司', regNum: '91320594MA1X7Q2E63' }
    // `side` arrives as text, and 'false' asks for the issuer and dates. Any other value, or none,
    // gives the personal details.
    if (side === 'false')
      return { issue: '苏州市公安局工业园区分局', startDate: '20180612', endDate: file.name.includes('长期') ? '长期' : '20380612' }
    return { name: '赵新', num: '320503199003120510', sex: '男', birth: '19900312' }
  },
  'POST /bcenterorg/org/orgidentities/{0}/authentication': ({ world, person, path: [id], fields }) => {
    if (id !== person.identityId) refuse('只能提交本人的实名信息')
    // Submission is possible only in state 1. State 0 means already verified, and other values,
    // such as the -1 set below, mean under review.
    if (person.authState !== 1) refuse(person.authState ? '实名信息正在审核中' : '您已完成实名认证')
    if (!fields.name || !fields.uniqueCode || !fields.resource) refuse('请完整填写实名信息')
    // The submitted details apply at once, before the check is decided; `reviewPerson` later
    // changes only `authState`.
    Object.assign(person, { authState: -1, name: fields.name, idNumber: fields.uniqueCode, sex: Number(fields.sex) })
    nextHeartbeat(world)[person.id] = { ...nextHeartbeat(world)[person.id], org: 'PERSON' }
  },
} satisfies HandlersFor<'org'>

const kinds = {
  join: 'AFFAIR_BIZ_NAME',
  relation: 'RELATION_ORG_BIZ_NAME',
  organisation: 'ORG_RELATION_ORG_BIZ_NAME',
  settlement: 'BIZ_SERVICE_OUTER_ENT_ROLE_ENTRY',
}

export const controls = {
  /** The chat message about an open application: `{ kind: 'join' }`, optionally with the applicant's `name`. */
  application: (world, { kind, name = '钱立新' }) => {
    const { units, posts } = people(world)
    const person = personNamed(world, name)
    // Works only while the application is open, so no message can be produced once it has been
    // decided.
    const application = ensureFound(
      applications(world).find((it) => it.kind === kind && it.state === 'open' && it.identity === person.identityId),
    )
    const unit = units.find(({ id }) => id === application.unit)!
    return {
      id: application.id,
      type: kinds[application.kind],
      businessType: kinds[application.kind],
      sysId: unit.uniqueCode,
      senderIdentityId: person.identityId,
      senderName: person.name,
      titile: `${person.name}申请与${unit.name}建立关联`,
      data: {
        orgId: unit.id,
        postId: application.post,
        postName: posts.find(({ id }) => id === application.post)?.name,
        name: '设备巡检',
        applyIdentityName: person.name,
        applyIdentityPhone: person.phone,
        applyIdentityRealNameStatus: person.authState ? '未实名' : '已实名',
        applyIdentityOrgName: '个人',
        roleName: '服务专员',
      },
    }
  },
  /** The platform finishes a person's identity check: `{ name: '王强', result: '1' }`; '0' refuses it. */
  reviewPerson: (world, { name, result }) => {
    const person = personNamed(world, name)
    // The numbers run opposite ways: result '0' sets state 1, which lets the person submit again,
    // while any other result sets 0, verified.
    person.authState = result === '0' ? 1 : 0
    nextHeartbeat(world)[person.id] = { ...nextHeartbeat(world)[person.id], org: 'PERSON' }
  },
  /** The platform decides on a person's new enterprise: `{ name: '赵新', result: 'PASS' }`, or 'UNPASS' with `replay`. */
  reviewEnterprise: (world, { name, result, replay = '' }) => {
    const person = personNamed(world, name)
    const record = ensureFound(settlements(world)[person.id])
    // Changes the stored record in place, so the person's next status request shows the decision
    // and the reason.
    Object.assign(record, { state: result, replay })
    if (result !== 'PASS') return
    const { units, departments, posts } = people(world)
    // The other ids derive from this one. For a unit 'u7' they would be 'du7' for the department,
    // 'xu7' for external contacts and 'ou7' for the post.
    const id = world.newId('u')
    units.push({
      id,
      uniqueCode: id,
      name: record.unitName!,
      logo: record.unitLogo || picture('logo', 'buildings', record.unitName),
      disabled: false,
    })
    departments.push({ id: `d${id}`, unit: id, name: '总经办' }, { id: `x${id}`, unit: id, name: externalResources })
    posts.push({ id: `o${id}`, unit: id, department: `d${id}`, name: '总经理' })
    addMembership(world, person, id, `d${id}`, `o${id}`)
    // `addMembership` appends, so the last entry is the founder's only if nothing is added in
    // between. The administrator role lets the founder decide on applications.
    people(world).memberships.at(-1)!.roles = ['管理员', '主管', '员工']
  },
  /** An enterprise approves a person's application to join: `{ name: '赵新' }`. */
  letIn: (world, { name }) => {
    const person = personNamed(world, name)
    // Takes the person's newest open application of any kind, whichever enterprise it is for.
    const application = ensureFound(applications(world).findLast((it) => it.identity === person.identityId && it.state === 'open'))
    const { departments, posts } = people(world)
    // Uses the post applied for, or else the unit's last post outside the external department. A
    // missing post stops the control before the application is marked as approved.
    const post = ensureFound(
      posts.findLast((it) =>
        application.post ? it.id === application.post : it.unit === application.unit && !it.department.startsWith('x'),
      ),
    )
    application.state = 'approved'
    addMembership(world, person, application.unit, departments.find(({ id }) => id === post.department)!.id, post.id)
  },
  /** Adds a person to an enterprise: `{ name: '李敏', unit: 'partner001' }`. */
  hire: (world, { name, unit }) => {
    const { units, posts } = people(world)
    const { id } = ensureFound(units.find(({ uniqueCode }) => uniqueCode === unit))
    // The first post listed for the unit also determines the department, and through it whether
    // the person gets the employee role.
    const post = ensureFound(posts.find((it) => it.unit === id))
    addMembership(world, personNamed(world, name), id, post.department, post.id)
  },
  /** Changes the logo of an enterprise: `{ unit: 'velomirask' }`. */
  newLogo: (world, { unit }) => {
    const { units, memberships } = people(world)
    const changedUnit = ensureFound(units.find(({ uniqueCode }) => uniqueCode === unit))
    changedUnit.logo = picture('logo', 'buildings', changedUnit.name)
    // Everyone with a membership in the unit gets the news, not only employees.
    for (const { person } of memberships.filter((it) => it.unit === changedUnit.id))
      nextHeartbeat(world)[person] = { ...nextHeartbeat(world)[person], org: 'UNIT' }
  },
  /** Removes a person from an enterprise: `{ name: '李敏', unit: 'velomirask' }`. */
  expel: (world, { name, unit }) => {
    const records = people(world)
    const { id } = personNamed(world, name)
    const formerUnit = ensureFound(records.units.find(({ uniqueCode }) => uniqueCode === unit))
    // Assigns a new array to the shared records, so a list read from them earlier still contains
    // the removed membership. Only this unit's entries go; the person's other memberships stay.
    records.memberships = records.memberships.filter((it) => it.person !== id || it.unit !== formerUnit.id)
    nextHeartbeat(world)[id] = { ...nextHeartbeat(world)[id], org: 'IDENTITY' }
  },
} satisfies Controls
