/*
 * Keeps what a person manages about themselves: addresses, work and education entries, the
 * delegation of tasks and the profile picture. The three kinds of entries share the factories
 * `list`, `save` and `remove`, which work on one live array per kind and person. State is held per
 * world, with entries stored by person id and delegations by membership id. Changes also leave a
 * mark for the person in the record from `nextHeartbeat`, merged with the marks already there.
 */
import { findFile } from '../files'
import { ensureFound, ownFields, paged, perWorld, refuse, type HandlersFor, type Call } from '../core'
import { nextHeartbeat, people } from '../people'

/**
 * All values are text, which lets one set of handlers store the three kinds without knowing their
 * fields.
 */
type Entry = Record<string, string>
/**
 * These names also serve as keys of `required`, of the stored entries and of the change marks, and
 * as the argument of `newId`. A new kind has to be added in each of those tables.
 */
type Kind = 'address' | 'work' | 'education'

/** The required fields of each kind of entry. */
const required: Record<Kind, string[]> = {
  address: ['addressInfo', 'contactPerson'],
  work: ['orgName'],
  education: ['university'],
}

/** By person id. */
const entries = perWorld((): Record<Kind, Record<string, Entry[]>> => ({
  address: {
    p001: [
      {
        id: 'address1',
        province: '江苏省/苏州市/虎丘区',
        provinceCode: '320000',
        cityCode: '320500',
        districtCode: '320505',
        administrativeRegionId: '320505',
        addressInfo: '科技城锦峰路 158 号 3 幢 2 层收货处',
        street: '',
        contactPerson: '李敏',
        contactPhone: '13800000001',
        postcode: '215163',
        addressNature: '0',
      },
      {
        id: 'address2',
        province: '江苏省/苏州市/姑苏区',
        provinceCode: '320000',
        cityCode: '320500',
        districtCode: '320508',
        administrativeRegionId: '320508',
        addressInfo: '平江新城人民路 3188 号 6 幢 1202 室',
        street: '',
        contactPerson: '李敏',
        contactPhone: '13800000001',
        postcode: '215000',
        addressNature: '1',
      },
    ],
  },
  work: {
    p001: [
      {
        id: 'work1',
        beginTime: '2019-03-01',
        endTime: '2026-12-31',
        orgName: '苏州澄湖精密机械有限公司',
        dep: '运营中心',
        post: '运营总监',
        workType: '1',
        workTypeName: '全职',
        city: '江苏省/苏州市/虎丘区',
      },
      {
        id: 'work2',
        beginTime: '2012-07-01',
        endTime: '2019-02-20',
        orgName: '无锡金轮轴承有限公司',
        dep: '市场部',
        post: '市场经理',
        workType: '2',
        workTypeName: '兼职',
        city: '江苏省/无锡市/滨湖区',
      },
    ],
  },
  education: {
    p001: [
      {
        id: 'education1',
        university: '江南工业大学',
        city: '江苏省/无锡市/滨湖区',
        dep: '管理学院',
        major: '工业工程',
        degree: 'undergraduate',
        degreeName: '本科',
        beginTime: '2008-09-01',
        endTime: '2012-06-30',
      },
    ],
  },
}))

/**
 * Stores an empty array the first time a person is asked for, so the result is the stored array
 * itself. `save` and `remove` rely on that and change it in place.
 */
const ownEntries = ({ world, person }: Call, kind: Kind) => (entries(world)[kind][person.id] ??= [])

/**
 * Tells the client which kind of entry has changed. Marks under other keys, such as `org` or
 * `entrust`, survive the merge, but `branchCenter` holds one value: a change to an address
 * followed by one to work leaves 'WORK'.
 */
function notifyChange({ world, person }: Call, kind: Kind): void {
  const branchCenter = ({ address: 'ADDRESS', work: 'WORK', education: 'EDUCATION' } as const)[kind]
  nextHeartbeat(world)[person.id] = { ...nextHeartbeat(world)[person.id], branchCenter }
}

const list = (kind: Kind) => (call: Call) => paged(ownEntries(call, kind), call.fields)

/**
 * Serves creation and editing alike; the id in the path decides which of the two happens.
 */
const save = (kind: Kind) => (call: Call) => {
  // `code` and `addressNatureName` are taken out so that they are not stored with the entry. The
  // first is split into separate fields below, the second is dropped.
  const { code, addressNatureName: _, ...entry } = ownFields(call.fields)
  // Applies to edits too, so an edit has to send the required fields again. It runs before
  // anything is stored, so a refused call leaves the entries as they were.
  if (required[kind].some((name) => !entry[name])) refuse('请完整填写信息')
  // '320000,320500,320505' becomes province, city and district; parts missing at the end become
  // empty text.
  const [provinceCode = '', cityCode = '', districtCode = ''] = (code ?? '').split(',')
  // Without a `code` the three region fields are not written here, so an edit that omits them
  // keeps the stored ones.
  if (code) Object.assign(entry, { provinceCode, cityCode, districtCode })
  const own = ownEntries(call, kind)
  const [id] = call.path
  // An edit is merged into the stored object, so fields that were not sent remain. The id comes
  // last in both branches, so that an `id` among the submitted fields cannot replace the real one.
  // New entries go to the front of the list.
  if (id) Object.assign(ensureFound(own.find((it) => it.id === id)), entry, { id })
  else own.unshift({ ...entry, id: call.world.newId(kind) })
  notifyChange(call, kind)
}

const remove = (kind: Kind) => (call: Call) => {
  const own = ownEntries(call, kind)
  // `ensureFound` has to stop an unknown id before `splice` runs: `indexOf` would give -1 for it,
  // and `splice(-1, 1)` would delete the last entry.
  own.splice(own.indexOf(ensureFound(own.find(({ id }) => id === call.path[0]))), 1)
  notifyChange(call, kind)
}

/** Membership id → id of the membership that handles its tasks. */
export const delegates = perWorld((): Record<string, string> => ({ i114: 'i103' }))

export default {
  'GET /bcenterorg/org/persons/commonaddress/list': list('address'),
  'POST /bcenterorg/org/persons/commonaddress': save('address'),
  'POST /bcenterorg/org/persons/commonaddress/{0}/info': save('address'),
  'POST /bcenterorg/org/persons/commonaddress/{0}': remove('address'),
  'GET /bcenterorg/org/persons/common_work_experiences': list('work'),
  'POST /bcenterorg/org/persons/common_work_experiences': save('work'),
  'POST /bcenterorg/org/persons/common_work_experiences/{0}/info': save('work'),
  'POST /bcenterorg/org/persons/common_work_experiences/{0}': remove('work'),
  'GET /bcenterorg/org/persons/common_education_experiences': list('education'),
  'POST /bcenterorg/org/persons/common_education_experiences': save('education'),
  'POST /bcenterorg/org/persons/common_education_experiences/{0}/info': save('education'),
  'POST /bcenterorg/org/persons/common_education_experiences/{0}': remove('education'),

  'GET /bpm/run_ext/bpmRun/trust/user': ({ world, membership }) => {
    const { memberships, persons } = people(world)
    // Without a delegation the looked-up id is undefined, which matches no membership, so the
    // answer is null.
    const delegate = memberships.find(({ id }) => id === delegates(world)[membership.id])
    return delegate ? JSON.stringify({ name: persons.find(({ id }) => id === delegate.person)!.name, identityId: delegate.id }) : null
  },
  'POST /bpm/run_ext/bpmRun/trust/user': ({ world, person, unit, membership, fields: { id } }) => {
    nextHeartbeat(world)[person.id] = { ...nextHeartbeat(world)[person.id], entrust: 'ENTRUST' }
    // A call without an id ends the delegation. Deleting a key that does not exist has no effect,
    // so repeating the call is harmless.
    if (!id) {
      delete delegates(world)[membership.id]
      return
    }
    // The `id` field is itself JSON text. `identityId` takes precedence, and `sourceId` stands in
    // when it is absent: {"sourceId":"i103"} gives 'i103'.
    const { sourceId, identityId = sourceId } = JSON.parse(id) as Record<string, string>
    // The unit is part of the search, so a membership in another unit gets the same refusal as an
    // unknown id.
    const delegate = ensureFound(
      people(world).memberships.find((it) => it.id === identityId && it.unit === unit.id),
      '该员工不在本企业',
    )
    // Compares objects, not ids, and therefore needs the caller's membership to be the same object
    // as the one in `people(world)`.
    if (delegate === membership) refuse('不能委托给自己')
    delegates(world)[membership.id] = delegate.id
  },
  'GET /bpm/run_ext/bpmRun/trust/entrustParty': ({ world, membership }) =>
    Object.entries(delegates(world))
      .filter(([, delegate]) => delegate === membership.id)
      .map(([party]) => party),
  'POST /bcenterorg/orgidentities/my_logo_resource': ({ world, person, fields: { logoResource = '' } }) => {
    // A missing file makes the whole expression undefined, so it is refused in the same way as a
    // file that is not an image.
    if (!findFile(world, logoResource)?.type.startsWith('image/')) refuse('头像文件不存在')
    person.logo = logoResource
    nextHeartbeat(world)[person.id] = { ...nextHeartbeat(world)[person.id], org: 'PERSON' }
  },
} satisfies HandlersFor<'mine'>
