/*
 * The first test takes the person picker through a visit record in the simulated phone. The others
 * call Directory and the selection functions directly, with small trees built by node and
 * loadStaff. In these, a tree is added first, then persons, and only then are entries looked up or
 * turned into a result.
 */
import { expect, test } from 'vitest'
import type { OrgTreeNode } from '@/http/groups/org'
import { Directory } from '@/pages/enterprise/person-select/directory'
import { toResult, sortByKind, partitionsOf } from '@/pages/enterprise/person-select/selection'
import { openPhone } from './phone'
import { button, holdRequests, openRecord } from './steps'

test('a selected colleague is saved in a visit, and stays selected if their data fails to load', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  let treeRequests = 0
  // Counts the requests for the department tree. The picker is opened twice, but the final check
  // allows a single request, so the tree has to be reused.
  page.on('request', (request) => void (treeRequests += Number(request.url().includes('dept_tree'))))
  // The picker doesn't wait for the recently selected people.
  const release = await holdRequests(phone, /bizComponentRecents/)
  await openRecord(phone, 'crm', 'visit-edit')
  await top.getByLabel('拜访人').click()

  await button(phone, '按部门选').click()
  await top.getByRole('button', { name: '销售部' }).click()
  await top.getByRole('checkbox', { name: '冯雅琴' }).click()
  await top.getByRole('checkbox', { name: '韩立军' }).click()
  // The second tap replaces the first person instead of adding to the selection, so one box
  // remains checked.
  expect(await top.getByRole('checkbox', { checked: true }).count()).toBe(1)
  await button(phone, '确定').click()
  release()

  expect(await top.getByLabel('拜访人').textContent()).toContain('韩立军')
  await button(phone, '保存').click()
  await page.getByText('数据保存成功').waitFor()
  await openRecord(phone, 'crm', 'visit-edit')
  await phone.control('fault', { path: '/identity_info', break: 'before' })
  await top.getByLabel('拜访人').click()
  await button(phone, '移除韩立军').waitFor()
  // Confirming without any change has to keep the person, even though the request for their data
  // was broken.
  await button(phone, '确定').click()
  expect(await top.getByLabel('拜访人').textContent()).toContain('韩立军')
  expect(treeRequests).toBe(1)
})

/**
 * Every field derived from the id gets its own prefix, so an expected value such as code-b reveals
 * which field Directory has used.
 */
const node = (id: string, struct: OrgTreeNode['structType']['key'], kind: string, parentId?: string): OrgTreeNode => ({
  id,
  parentId,
  name: `${id}的名称`,
  unitId: `unit-${id}`,
  uniqueCode: `code-${id}`,
  structType: { key: struct },
  structSubtype: { key: kind },
  num: 0,
  orgName: '',
})

test("Directory lists organisations by the ids that the server stores, and doesn't find folders that the app has created", () => {
  const directory = new Directory('struct')
  const roots = directory.addTree([
    node('a', 'RootStruct', 'Struct'),
    node('k', 'VirtualStruct', 'Struct'),
    node('b', 'SolidStruct', 'Struct', 'k'),
  ])
  // The root is listed under 本组织 by its unitId, while b, below the virtual node k, is listed by
  // its uniqueCode.
  expect(roots.map(({ name, children }) => [name, children.map(({ id }) => id)])).toEqual([
    ['本组织', ['unit-a']],
    ['k的名称', ['code-b']],
  ])
  expect(directory.find('-1')).toBeUndefined()
  expect(partitionsOf(['all'], 'struct')).not.toContain('外部资源')
  expect(partitionsOf(['全部'], 'staff')).toMatch(/^本组织,.*,外部资源$/)
})

/**
 * Builds the chain root, sales, north, with one person assigned only to north. The person's id and
 * personId differ, so that mixing them up is noticed.
 */
function loadStaff() {
  const directory = new Directory('staff')
  directory.addTree([
    node('root', 'RootStruct', 'struct'),
    node('sales', 'SolidStruct', 'Department', 'root'),
    node('north', 'SolidStruct', 'Department', 'sales'),
  ])
  const person = { id: 'i1', personId: 'p1', name: '韩立军', orgName: '', postIds: [], posts: {} }
  directory.addPersons([{ ...person, departmentIds: ['north'], departments: { north: { name: '北区' } } }], 'root')
  return directory
}

test('a person appears in their department and in all departments above it', () => {
  const directory = loadStaff()
  // The department name comes from the person's own data, so it is 北区 even in the lists of root
  // and sales.
  expect(['root', 'sales', 'north'].map((id) => directory.membersOf(id).map(({ depName }) => depName))).toEqual([
    ['北区'],
    ['北区'],
    ['北区'],
  ])
})

test('a selection of departments and persons returns the departments first', () => {
  const directory = loadStaff()
  // The person is passed first on purpose: without sorting, the ids would be i1, sales.
  const { ids, objs } = toResult(sortByKind([directory.find('i1')!, directory.find('sales')!]))
  expect(ids).toEqual(['sales', 'i1'])
  expect(objs[1]).toEqual({ name: '韩立军', sourceId: 'i1', type: 'person', personId: 'p1' })
})
