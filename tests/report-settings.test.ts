/*
 * Covers how report settings are edited and stored. The first tests call the conversion functions
 * directly and take a rule to a server condition, back again, and to readable text. The others
 * drive the settings pages in a browser: openSettingsPage opens a page and sends it a record as
 * the report would, the test edits through the interface, and the result is read from the event
 * that the page sends back.
 */
import { expect, test } from 'vitest'
import { blankRule, type ConditionRule } from '../src/pages/enterprise/report-v2/rule-edit/open'
import { isComplete, setColumn, setOperator } from '../src/pages/enterprise/report-v2/rule-edit/rules'
import { toCondition, toRule } from '../src/pages/enterprise/report-v2/report-search/conditions'
import { describeQuery } from '../src/pages/enterprise/report-v2/report-search-list/describe'
import { whereCondition } from '../src/utils/report-conditions'
import { openPhone, type Phone } from './phone'
import { button, waitForMessage } from './steps'

/**
 * Starts from blankRule so that the rule has the fields of a real one; the comparison after the
 * round trip then covers those fields as well.
 */
const rule = (type: string, operator: string, operatorRight: ConditionRule['operatorRight']): ConditionRule => ({
  ...blankRule(),
  type,
  operatorLeft: '列',
  operator,
  operatorRight,
})
/**
 * The complete object goes into the condition as JSON, so toRule can restore objs, and not just
 * the name, from the stored value.
 */
const limin = { name: '李敏', sourceId: 'i103', type: 'person' }

// Each row gives a rule, the stored value, the stored display text and the description. Options
// are stored as joined keys (a,b) with their labels beside them (甲,乙), while a typed value needs
// no label and has null there.
test.each([
  ['a typed value', rule('NUMBER', 'GATHER_THAN', '100'), '100', null, '列 大于 100 '],
  [
    'two options',
    rule('PULL_DOWN', 'EQUALS', [
      { key: 'a', value: '甲' },
      { key: 'b', value: '乙' },
    ]),
    'a,b',
    '甲,乙',
    '列 等于 甲,乙 ',
  ],
  [
    'a person',
    rule('STAFF', 'CONTAINS', [{ key: ['i103'], value: ['李敏'], objs: [limin] }]),
    JSON.stringify([limin]),
    '李敏',
    '列 包含 李敏 ',
  ],
  ['an empty value', rule('STAFF', 'IS', [{ key: 'NULL', value: '空' }]), 'NULL', '空', '列 IS 空 '],
])('a rule with %s is converted to a condition for the server and back without a change', (_, it, columnValue, columnAliasName, text) => {
  const condition = toCondition(it)
  expect(condition.postColumn).toMatchObject({ columnValue, columnAliasName })
  expect(toRule(condition)).toEqual(it)
  expect(describeQuery(JSON.stringify([condition]))).toBe(text)
  // The connector of the first condition appears between the two, and that of the last is not
  // shown: 列 大于 100 或者 列 大于 100.
  expect(describeQuery(JSON.stringify([{ ...condition, conditionConnOperator: 'OR' }, condition]))).toBe(`${text}或者 ${text}`)
})

test.each(['1001', 'CURRENT_USER'])('a preset query for the current user is displayed as 我, and stays stored as %s', (value) => {
  const preset = whereCondition({ columnName: '业务员', columnType: 'STAFF' }, 'EQUALS', value, { label: '我' })
  expect(describeQuery(JSON.stringify([preset]))).toBe('业务员 等于 我 ')
  // The label 我 is for display only. If it replaced the value during the round trip, the stored
  // query would no longer select by user.
  expect(toCondition(toRule(preset)).postColumn.columnValue).toBe(value)
})

test('a new column clears the operator and value of a rule, and a new operator clears an unsuitable value', () => {
  // The steps change one rule in turn, so their order matters: CONTAINS can keep the typed text,
  // but IS can't use it and clears it, which leaves the rule incomplete.
  const it = rule('TEXT', 'EQUALS', '华东')
  setOperator(it, 'CONTAINS')
  expect(isComplete(it)).toBe(true)
  setOperator(it, 'IS')
  expect(it.operatorRight).toBe('')
  expect(isComplete(it)).toBe(false)
  expect(setColumn(it, '金额', { value: '金额', type: 'NUMBER' })).toMatchObject({ type: 'NUMBER', operator: '', operatorRight: '' })
})

/** Opens a settings page as the report does; the returned function reads the last result. */
async function openSettingsPage(
  phone: Phone,
  page: string,
  resultEvent: string,
  [message, record]: [string, object],
): Promise<() => Promise<unknown>> {
  // This text runs inside the page and imports the app's own module, so it works on the live page
  // stack. It waits until the start route ending in judge is gone, and an empty stack counts as
  // that route. The listener is added before the record is sent, so that a quick answer isn't
  // missed.
  await phone.page.evaluate(`import('/src/shell/pages.ts').then(async ({ pages }) => {
    while ((pages.stack.at(-1)?.route ?? 'judge').endsWith('judge')) await new Promise(requestAnimationFrame)
    const port = await pages.open('/pages/enterprise/report-v2/${page}/index', { reportId: 'report-sales' })
    port.on('${resultEvent}', (answer) => (window.answer = answer))
    port.emit('${message}', ${JSON.stringify(record)})
  })`)
  // Gives undefined until the page has answered. A later answer overwrites an earlier one.
  return () => phone.page.evaluate('window.answer')
}
/**
 * Takes the last match because the text may occur more than once in the dialog. Waiting for the
 * dialog to disappear keeps the next click from landing on it while it closes.
 */
async function choose(phone: Phone, text: string) {
  await phone.page.getByRole('dialog').getByText(text, { exact: true }).last().click()
  await phone.page.getByRole('dialog').getByRole('button', { name: '确认' }).click()
  await phone.page.getByRole('dialog').waitFor({ state: 'hidden' })
}

test('after a lost response, a new report query is stored only once, and can be deleted from the list', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top } = phone
  const readResult = await openSettingsPage(phone, 'report-search', 'acceptDataFromSearchPage', [
    'acceptDataFromSearchOpenerPage',
    { whereItem: '[]' },
  ])
  await button(phone, '查询').click()
  // A search without a rule only asks the user to configure one.
  await top.getByText('请配置规则').waitFor()
  await top.getByLabel('查询名称').fill('大额')
  await top.getByLabel('规则').click()
  await top.getByText('选择控件').click()
  await choose(phone, '金额')
  await button(phone, '请选择').click()
  await choose(phone, '大于')
  // Column and operator alone don't make a complete rule, so the search stays disabled until a
  // value is entered.
  expect(await button(phone, '搜索').isDisabled()).toBe(true)
  await top.getByLabel('金额的值').fill('150000')
  // The back key with unsaved input asks first, and 继续填写 returns to the form with the input
  // intact. This is tried once in the rule editor and once on the query page.
  await phone.page.goBack()
  await phone.page.getByText('继续填写').click()
  await button(phone, '搜索').click()
  await top.getByText('已配置').waitFor()
  await phone.page.goBack()
  await phone.page.getByText('继续填写').click()

  // The server stores the query, but its response is lost. The page must still end with a success
  // message, without storing a second copy.
  await phone.control('fault', { path: 'reportcondition/save', break: 'after' })
  await button(phone, '保存并查询').click()
  await waitForMessage(phone, '保存成功')
  const query = (await readResult()) as { name: string; whereItem: string }
  expect(query.name).toBe('大额')
  expect(describeQuery(query.whereItem)).toBe('金额 大于 150000 ')

  // Stores a second query directly on the server, so that the list has one to select and another
  // to delete singly.
  const other = { as: '李敏', systemid: 'velomirask', method: 'POST', path: '/report3/report-sales/reportcondition/save', name: '小额' }
  await phone.control('act', other)
  await openSettingsPage(phone, 'report-search-list', 'acceptDataFromSearchListPage', ['', {}])
  await top.getByText('金额 大于 150000').waitFor()
  // A repeated save that created a new record would show up here as 2.
  expect(await top.getByText('金额 大于 150000').count()).toBe(1)
  await button(phone, '批量删除').click()
  await waitForMessage(phone, '没有勾选数据')
  // 小额 is selected first, then 大额 is deleted through its own menu. The bulk deletion at the end
  // must still apply to 小额.
  await top.getByRole('row', { name: '小额' }).getByRole('checkbox').click()
  await top.getByText('大额').click()
  await phone.page.getByText('删除', { exact: true }).click()
  await waitForMessage(phone, '操作成功')
  await top.getByText('金额 大于 150000').waitFor({ state: 'hidden' })
  // The earlier selection still counts.
  await button(phone, '批量删除').click()
  await top.getByText('小额').waitFor({ state: 'hidden' })
})

test('changed levels and totals of a report are applied even if the user leaves the settings with the back key', async () => {
  const phone = await openPhone({ as: '李敏' })
  const { top, page } = phone
  const column = (columnName: string, columnType = 'TEXT') => ({ columnName, columnType })
  const setting = { mergeColumns: [column('区域')], gatherColumns: [{ gatherColumn: column('金额', 'NUMBER'), aggregateFuncType: 'SUM' }] }
  const readResult = await openSettingsPage(phone, 'merge-gather-list', 'acceptDataFromMergeSettingPage', [
    'acceptDataFromOpenerPage',
    setting,
  ])
  await top.getByText('区域').click()
  await page.getByText('添加行').click()
  await top.getByLabel('分类列').click()
  // 金额 is a NUMBER column and already the one being totalled; the choice of group columns must not
  // offer it.
  expect(await page.getByRole('dialog').getByText('金额').count()).toBe(0)
  await choose(phone, '客户')
  await button(phone, '保存').click()

  await top.getByText('求和').click()
  await page.getByText('修改行').click()
  await top.getByLabel('汇总列').click()
  await choose(phone, '产品')
  await button(phone, '保存').click()
  // Choosing another column discards the old 求和, so the function has to be chosen again before
  // saving.
  await top.getByText('请选择汇总方式').last().waitFor()
  await top.getByLabel('汇总方式').click()
  await choose(phone, '计数')
  await page.goBack()
  await page.getByRole('alertdialog').getByRole('button', { name: '继续填写' }).click()
  await button(phone, '保存').click()
  await top.getByText('计数').waitFor()
  // Leaves the list itself without a save button; this step alone has to deliver the changed
  // setting.
  await page.goBack()
  // Until the answer arrives, JSON.parse gets the text undefined and throws, and poll tries again.
  await expect
    .poll(async () => JSON.parse(String(await readResult())))
    .toMatchObject({
      mergeColumns: [{ columnName: '区域' }, { columnName: '客户' }],
      gatherColumns: [{ gatherColumn: { columnName: '产品' }, aggregateFuncType: 'COUNT' }],
    })
})
