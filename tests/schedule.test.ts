/*
 * Tests the calendar on two levels: through the app in a browser with its sandbox server, and
 * directly on the functions behind the month grid, the day notes and the task form. The browser
 * tests start from a task that the sandbox already holds for today, and its appearance also tells
 * them that the day has loaded. Faults are set before the tap that sends the request, and each one
 * is used up by a call of its path, in the order in which they were set.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { monthGrid } from '../src/components/kolt-calendar/days'
import { noteOf } from '../src/components/kolt-calendar/lunar'
import type { ScheduleRow } from '../src/http/groups/schedule'
import { firstDay, suggestEnd, newForm, toForm, toRecord, toTask, type TaskForm } from '../src/pages/enterprise/schedule/detail/task'
import { openPhone, type Phone } from './phone'
import { clickInDialog, holdRequests, waitForClosedSheets, waitForUnknownResult } from './steps'

const calendar = '#/pages/enterprise/schedule/index/index'
const savePath = '/scheduleTaskInstance/saveUpdateScheduleTask'

/**
 * Exact matching keeps a short name such as 保存 from matching a longer one. Buttons on sheets and
 * in dialogs, such as 修改, are looked up through phone.page instead.
 */
const button = (phone: Phone, name: string | RegExp) => phone.top.getByRole('button', { name, exact: true })
/**
 * The name of a day may go on after a comma. The anchor at the start matters: without it, 1月3日
 * would also match 11月3日.
 */
const dayOf = (phone: Phone, day: dayjs.Dayjs) => phone.top.getByRole('button', { name: new RegExp(`^${day.format('M月D日')}(，|$)`) })
const tasks = (phone: Phone, name: string) => phone.top.locator('.task').filter({ hasText: name })

/**
 * Sends real touch events through the DevTools protocol, which only Chromium offers. The finger
 * moves in eight equal steps, so that the page sees a movement and not a jump: from y 700 to 420,
 * each step is 35 pixels up.
 */
async function swipe(phone: Phone, [fromX, fromY]: number[], [toX, toY]: number[]) {
  const devTools = await phone.page.context().newCDPSession(phone.page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints })
  await send('touchStart', [{ x: fromX!, y: fromY! }])
  for (let i = 1; i <= 8; i++) {
    await send('touchMove', [{ x: fromX! + ((toX! - fromX!) * i) / 8, y: fromY! + ((toY! - fromY!) * i) / 8 }])
  }
  await send('touchEnd', [])
}

/**
 * Waits until the sheet is gone, so that the next tap can't land on it while it closes.
 */
async function confirm(phone: Phone) {
  await phone.page.getByRole('button', { name: '确认', exact: true }).click()
  await waitForClosedSheets(phone)
}

/** Confirms the initial values of both time pickers. */
async function confirmTimes(phone: Phone) {
  // The start comes first, because the end that the second picker offers is derived from it.
  for (const field of ['开始时间', '结束时间']) {
    await phone.top.getByRole('button', { name: field }).click()
    await confirm(phone)
  }
}

/** Fills in a new task. Not for today: late in the evening, its next hour is tomorrow. */
async function startTask(phone: Phone, name: string) {
  const today = dayjs()
  // Takes the 15th, or the 16th if today is the 15th. Both exist in every month.
  await dayOf(phone, today.date(today.date() === 15 ? 16 : 15)).click()
  await button(phone, '新建日程').click()
  await phone.top.getByLabel('事件名称').fill(name)
  await confirmTimes(phone)
}

/** Selects an entry on the only open wheel. */
async function chooseOnWheel(phone: Phone, field: string, entry: string) {
  await phone.top.getByRole('button', { name: field }).click()
  // The same text may also stand on the page behind the wheel. The entry of the wheel comes last
  // in the document.
  await phone.page.getByText(entry, { exact: true }).last().click()
  await confirm(phone)
}

test('swipes collapse the calendar to a week, change weeks and months, and expand it again', async () => {
  const phone = await openPhone({ path: calendar, as: '李敏' })
  const today = dayjs()
  await tasks(phone, '年度框架合同评审').waitFor()
  expect(await phone.top.locator('.day small').count()).toBe(0)
  const grid = phone.top.locator('.window')
  const monthHeight = (await grid.boundingBox())!.height

  await swipe(phone, [200, 700], [200, 420])
  await button(phone, '展开日历').waitFor()
  // The month has six rows of days, so a single week is a sixth of its height. The precision of 0
  // digits allows a difference of less than half a pixel.
  expect((await grid.boundingBox())!.height).toBeCloseTo(monthHeight / 6, 0)
  // The finger drifts by 5 pixels vertically, and the swipe must still count as horizontal. In the
  // week view it keeps the weekday and moves on by seven days.
  await swipe(phone, [330, 145], [60, 150])
  await phone.top.locator('.date b', { hasText: today.add(1, 'week').format('DD') }).waitFor()

  await swipe(phone, [200, 500], [200, 800])
  await button(phone, '收起日历').waitFor()
  // The swipe has left another day selected, so the test returns to today before it changes the
  // month.
  await button(phone, '回到今天').click()
  await tasks(phone, '年度框架合同评审').waitFor()
  await swipe(phone, [60, 250], [330, 255])
  // dayjs shortens the day where needed, so the 31st of March minus a month is still in February.
  // In the month view a swipe selects the first day, unlike in the week view.
  await phone.top.getByText(today.subtract(1, 'month').format('YYYY年M月')).waitFor()
  await phone.top.locator('.date b', { hasText: '01' }).waitFor()
})

test('the calendar shows the tasks of today on a phone whose clock is a day behind', async () => {
  const phone = await openPhone({ as: '李敏' })
  // 86,400,000 milliseconds are one day. Only the clock in the browser is moved, while the sandbox
  // keeps the real time.
  await phone.page.clock.install({ time: Date.now() - 86_400_000 })
  // Every response of the platform contains its time.
  await phone.open('/pages/mail/mail/index')
  await phone.top.getByText('收件箱').waitFor()
  await phone.open('/pages/enterprise/schedule/index/index')
  await tasks(phone, '年度框架合同评审').waitFor()
})

test('a new task starts without times, and leaving unsaved input needs a confirmation', async () => {
  const phone = await openPhone({ path: calendar, as: '李敏' })
  await button(phone, '新建日程').click()
  await phone.top.getByLabel('事件名称').click()
  await chooseOnWheel(phone, '时间类型', '重复')
  // An empty field that the user has merely touched isn't marked yet. The messages come with the
  // attempt to save.
  expect(await phone.top.getByText('不能为空').count()).toBe(0)
  await chooseOnWheel(phone, '重复方式', '每年')
  await phone.top.getByRole('button', { name: '重复时间' }).click()
  for (const name of ['02月', '29日']) await phone.top.getByRole('listbox').getByText(name).click()
  await confirm(phone)
  await phone.top.getByText('02-29').waitFor()
  await button(phone, '保存').click()
  // The name, the start and the end are missing, the same three fields that startTask fills in for
  // a valid task.
  await expect.poll(() => phone.top.getByText('不能为空').count()).toBe(3)

  await button(phone, '返回').click()
  await phone.page.getByText('继续填写').click()
  await phone.top.getByLabel('事件名称').waitFor()
  await phone.page.goBack()
  await phone.page.getByText('离开', { exact: true }).click()
  await tasks(phone, '年度框架合同评审').waitFor()
  // An unchanged one closes at once.
  await button(phone, '新建日程').click()
  await phone.top.getByLabel('事件名称').waitFor()
  await phone.page.goBack()
  await tasks(phone, '年度框架合同评审').waitFor()
})

test('a task that was changed after a lost response is stored once, with the changes', async () => {
  const phone = await openPhone({ path: calendar, as: '李敏' })
  await startTask(phone, '送检样品')
  await phone.control('fault', { path: savePath, break: 'after' })
  // The look-up after the save fails, too.
  await phone.control('fault', { path: '/schedulePortalet/getDateList', delay: 1 })
  await phone.control('fault', { path: '/schedulePortalet/getDateList', break: 'before' })
  await button(phone, '保存').click()
  await waitForUnknownResult(phone)
  // The server has already stored the task under its first name, though the app doesn't know this.
  // The second save has to change that task instead of adding another.
  await phone.top.getByLabel('事件名称').fill('送检两件样品')
  await button(phone, '保存').click()
  await tasks(phone, '送检两件样品').waitFor()
  // The old name isn't part of the new one, so this count can't include the changed task.
  expect(await tasks(phone, '送检样品').count()).toBe(0)
})

test('a task is created once despite a double tap, a lost request and a lost response', async () => {
  const phone = await openPhone({ path: calendar, as: '李敏' })
  await startTask(phone, '送检样品')
  await phone.control('fault', { path: savePath, break: 'before' })
  await button(phone, '保存').click()
  await waitForUnknownResult(phone)
  expect(await phone.top.getByLabel('事件名称').inputValue()).toBe('送检样品')

  // The first request never reached the server, but this one is stored and only its response is
  // lost. With the double tap, there are two chances for a duplicate.
  await phone.control('fault', { path: savePath, break: 'after' })
  await button(phone, '保存').dblclick()
  await clickInDialog(phone)
  await tasks(phone, '送检样品').waitFor()
  expect(await tasks(phone, '送检样品').count()).toBe(1)
})

test('a task can be changed to repeat every week and to end after midnight, and can be deleted', async () => {
  const phone = await openPhone({ path: calendar, as: '李敏' })
  await tasks(phone, '年度框架合同评审').click()
  await button(phone, '更多').click()
  await phone.page.getByRole('button', { name: '修改' }).click()
  await chooseOnWheel(phone, '时间类型', '重复')
  await chooseOnWheel(phone, '重复方式', '每周')
  // day() is 0 on Sunday, which selects 日, and 3 on Wednesday, which selects 三. With today's
  // weekday, the changed task still takes place today.
  const weekday = `星期${'日一二三四五六'[dayjs().day()]}`
  await chooseOnWheel(phone, '重复时间', weekday)
  await button(phone, '确认修改').click()
  // The switch to a repeating task has emptied both times, so this attempt must be refused.
  await phone.top.getByText('不能为空').first().waitFor()
  await confirmTimes(phone)
  // Selecting the same kind again must keep the weekday. The test doesn't choose it a second time,
  // but expects it on the saved task.
  await chooseOnWheel(phone, '重复方式', '每周')
  await button(phone, '确认修改').click()
  await phone.top.getByText('日历', { exact: true }).waitFor()
  await dayOf(phone, dayjs()).click()
  // The previous times are offered again.
  await tasks(phone, '年度框架合同评审').filter({ hasText: '15:00-16:30' }).click()
  await phone.top.getByText(weekday).waitFor()

  await button(phone, '更多').click()
  await phone.page.getByRole('button', { name: '修改' }).click()
  const endTime = phone.top.getByRole('button', { name: '结束时间' })
  // The task lasts from 15:00 to 16:30, so a start at 22:00 moves the end by the same 90 minutes,
  // to 23:30.
  await chooseOnWheel(phone, '开始时间', '22时')
  // The duration stays.
  await expect.poll(() => endTime.innerText()).toContain('23:30:00')
  // A start that was selected by mistake doesn't change the end.
  await chooseOnWheel(phone, '开始时间', '15时')
  await expect.poll(() => endTime.innerText()).toContain('16:30:00')
  await chooseOnWheel(phone, '开始时间', '22时')
  await chooseOnWheel(phone, '结束时间', '06时')
  // Opening the picker and confirming it untouched must keep the end, although 06:30 is earlier
  // than the start at 22:00 and so belongs to the next day.
  await endTime.click()
  await confirm(phone)
  await expect.poll(() => endTime.innerText()).toContain('06:30:00')
  await button(phone, '确认修改').click()
  await tasks(phone, '年度框架合同评审')
    .filter({ hasText: /22:00 至 .* 06:30/ })
    .click()
  await phone.top.getByText(weekday).waitFor()

  // The text about all dates has to be in the dialog, because the task repeats by now.
  const remove = async () => {
    await button(phone, '更多').click()
    await phone.page.getByRole('button', { name: '删除' }).click()
    await phone.page.getByRole('alertdialog').filter({ hasText: '将删除全部日期的安排' }).getByRole('button', { name: '删除' }).click()
  }
  // The deletion doesn't reach the server, and the look-up that follows is answered with an error.
  // The user is asked to try again, and the task still exists.
  await phone.control('fault', { path: '/scheduleTaskInstance/delScheduleTask', break: 'before' })
  await phone.control('fault', { path: '/scheduleTaskInstance/scheduleTaskInstanceById', code: 500, msg: '系统繁忙' })
  await remove()
  await phone.page.getByText('发生错误，请重试').waitFor()
  // Now the task is deleted, but both the response and the look-up get lost, so the result is
  // unknown. The third attempt meets a task that is already gone and must count as a success.
  await phone.control('fault', { path: '/scheduleTaskInstance/delScheduleTask', break: 'after' })
  await phone.control('fault', { path: '/scheduleTaskInstance/scheduleTaskInstanceById', break: 'before' })
  await remove()
  await waitForUnknownResult(phone)
  await remove()
  await phone.top.getByText('日历', { exact: true }).waitFor()
  await expect.poll(() => tasks(phone, '年度框架合同评审').count()).toBe(0)
})

async function invite(phone: Phone, name: string) {
  await phone.top.getByRole('button', { name: '人员' }).click()
  await button(phone, '按部门选').click()
  await phone.top.getByRole('button', { name: '销售部' }).click()
  await phone.top.getByRole('checkbox', { name }).click()
  await button(phone, '确定').click()
}

test('a task that is edited on two phones at once keeps the changes and the invited persons from both phones', async () => {
  const phone = await openPhone({ path: calendar, as: '李敏' })
  const other = await openPhone({ path: calendar, as: '李敏', sameServerAs: phone })
  // Both forms have to be open before either is saved. Otherwise the second would start from the
  // changes of the first, and nothing would need merging.
  for (const it of [phone, other]) {
    await tasks(it, '年度框架合同评审').click()
    await button(it, '更多').click()
    await it.page.getByRole('button', { name: '修改' }).click()
  }
  await other.top.getByLabel('填写地点').fill('多功能厅')
  await invite(other, '冯雅琴')
  await button(other, '确认修改').click()
  await tasks(other, '年度框架合同评审').waitFor()
  await phone.top.getByLabel('事件名称').fill('框架合同终审')
  await invite(phone, '韩立军')
  await button(phone, '确认修改').click()
  await tasks(phone, '框架合同终审').click()
  await phone.top.getByText('多功能厅').waitFor()
  // This phone never loaded the person invited on the other one. The merged list has the stored
  // persons first and the one added here at the end.
  expect(await phone.top.getByRole('button', { name: '人员' }).textContent()).toContain('李敏;冯雅琴;韩立军')
})

test('a task that was deleted elsewhere disappears from the calendar after the user has tried to open it', async () => {
  const phone = await openPhone({ path: calendar, as: '李敏' })
  const row = tasks(phone, '年度框架合同评审')
  await row.waitFor()
  const as = { as: '李敏', systemid: 'velomirask' }
  const list = { ...as, path: '/schedulePortalet/getDateList', day: dayjs().format('YYYY-MM-DD'), pageNum: 1, pageSize: 99 }
  const { aaData } = await phone.control<{ aaData: ScheduleRow[] }>('act', list)
  const { id } = aaData.find(({ project }) => project === '年度框架合同评审')!
  // The id in the list consists of more than the task's own id, which is the part before the @.
  await phone.control('act', { ...as, method: 'POST', path: '/scheduleTaskInstance/delScheduleTask', taskId: id.split('@')[0] })
  await row.click()
  await phone.top.getByText('日程不存在').waitFor()
  await phone.page.goBack()
  await row.waitFor({ state: 'detached' })
})

test('if an edited task is deleted on another phone, the user can save the input as a new task', async () => {
  const phone = await openPhone({ path: calendar, as: '李敏' })
  const other = await openPhone({ path: calendar, as: '李敏', sameServerAs: phone })
  for (const it of [phone, other]) {
    await tasks(it, '年度框架合同评审').click()
    await button(it, '更多').click()
  }
  await phone.page.getByRole('button', { name: '修改' }).click()
  await phone.top.getByLabel('事件名称').fill('框架合同终审')
  await other.page.getByRole('button', { name: '删除' }).click()
  // The deletion has to be finished before the first phone saves, or the save would still find the
  // task.
  await expect.poll(() => tasks(other, '年度框架合同评审').count()).toBe(0)
  await button(phone, '确认修改').click()
  // Declining must leave the form and its input in place, so that the second attempt leads to the
  // same question.
  await clickInDialog(phone, '暂不提交')
  await button(phone, '确认修改').click()
  await clickInDialog(phone, '另存')
  await tasks(phone, '框架合同终审').waitFor()
})

test('a deleted task disappears from the calendar before its day has reloaded', async () => {
  const phone = await openPhone({ path: calendar, as: '李敏' })
  await tasks(phone, '年度框架合同评审').click()
  await button(phone, '更多').click()
  // Set after the list has loaded and before the deletion. The reload can't finish until release,
  // so the row has to vanish without it.
  const release = await holdRequests(phone, /getDateList/)
  await phone.page.getByRole('button', { name: '删除' }).click()
  await phone.top.getByText('日历', { exact: true }).waitFor()
  await expect.poll(() => tasks(phone, '年度框架合同评审').count()).toBe(0)
  release()
})

test('if the tasks of a day fail to load, a tap on the error loads them again', async () => {
  const phone = await openPhone({ path: calendar, as: '李敏' })
  await tasks(phone, '年度框架合同评审').waitFor()
  await phone.control('fault', { path: '/schedulePortalet/getDateList', status: 502 })
  await button(phone, '下个月').click()
  await phone.top.getByRole('alert').click()
  // Which day gets selected depends on the date of the test run, so both a list of tasks and the
  // note for an empty day are accepted.
  await phone.top.locator('.task, .empty').first().waitFor()
  expect(await phone.top.getByRole('alert').count()).toBe(0)
})

// March 2026 begins on a Sunday, so the first cell is the 1st, and the last of the 42 cells is 41
// days later, on April 11. January begins on a Thursday, so the cell at index 3 is still December
// 31. Days of other months are disabled.
test('monthGrid starts on a Sunday and covers six weeks', () => {
  const march = monthGrid('2026-03-31')
  expect([march[0], march[41]]).toEqual([
    { fullDate: '2026-03-01', date: 1, disable: false },
    { fullDate: '2026-04-11', date: 11, disable: true },
  ])
  expect(monthGrid('2026-01-30')[3]?.fullDate).toBe('2025-12-31')
})

// The first day of a lunar month shows the name of the month, and a solar term replaces the lunar
// day. 班 marks a weekend day on which people work: February 28 is a Saturday.
test.each([
  ['2026-02-17', { lunar: '正月', holiday: '春节', rest: '休' }],
  ['2026-02-28', { lunar: '十二', holiday: '', rest: '班' }],
  ['2026-04-05', { lunar: '清明', holiday: '清明节', rest: '休' }],
])('noteOf returns the lunar day and the holiday of %s', (day, note) => expect(noteOf(day)).toEqual(note))

// For a repeating task, timeType is repeatKind plus 1, and 0 means no repetition. The form counts
// from 0 and the server from 1, so week 6 is sent as '7' and month 30 as '31'. Values that belong
// to another kind, such as month in the weekly case, must not be sent.
test.each<[Partial<TaskForm>, object]>([
  [{ repeatKind: 1, week: 3 }, { timeType: 0 }],
  [{ isRepeated: true }, { timeType: 1 }],
  [
    { isRepeated: true, repeatKind: 1, week: 6, month: 4 },
    { timeType: 2, week: '7' },
  ],
  [
    { isRepeated: true, repeatKind: 2, month: 30 },
    { timeType: 3, month: '31' },
  ],
  [
    { isRepeated: true, repeatKind: 3, year: '03-05' },
    { timeType: 4, year: '03-05' },
  ],
  [
    { isRepeated: true, repeatKind: 4, intervalDay: '3' },
    { timeType: 5, intervalDay: '3' },
  ],
])('a task with the input %j is sent as %j, even after it was read back into the form', (fields, sent) => {
  const form = { ...newForm([{ name: '李敏', sourceId: 'i103' }]), project: '盘点', ...fields }
  const task = toRecord(toTask(form))
  // Takes out the fields that all kinds share, so that the comparison shows exactly which fields
  // depend on the kind.
  const { project, startTime, endTime, place, person, remindType, ...kind } = task
  expect(kind).toEqual(sent)
  expect(JSON.parse(person)).toEqual([{ type: 'person', name: '李敏', sourceId: 'i103' }])
  // A stored record also has an id and a creator, which the form needs but the record made from it
  // doesn't contain.
  expect(toRecord(toTask(toForm({ ...task, taskId: 't', createIdentity: 'i103' })))).toEqual(task)
})

// Without a previous task, the end is one hour after the start. A full date moves on into the next
// year, while a bare time wraps around at midnight.
test.each([
  ['2026-12-31 23:30:00', '2027-01-01 00:30:00'],
  ['22:00:00', '23:00:00'],
  ['23:30:00', '00:30:00'],
])('after a start at %s the suggested end is %s', (start, end) => expect(suggestEnd(start)).toBe(end))

test('if the start of a task is changed, the suggested end keeps the duration', () => {
  const before = { startTime: '2026-12-28 15:00:00', endTime: '2026-12-28 16:30:00' }
  expect(suggestEnd('2026-12-31 23:00:00', before)).toBe('2027-01-01 00:30:00')
  // An end that is earlier than the start belongs to the next day, so this shift lasts 8 hours and
  // not minus 16.
  const nightShift = { startTime: '22:00:00', endTime: '06:00:00' }
  expect(suggestEnd('2026-12-31 22:00:00', nightShift)).toBe('2027-01-01 06:00:00')
})

// December 25, 2026 is a Friday, so the next Monday is the 28th. The 5th has passed in December,
// which leads to January. February 29 is missing in 2027, so the result is in 2028.
test('firstDay returns the next day on which a repeating task takes place', () => {
  const day = (fields: object) => firstDay({ ...toTask(newForm()), ...fields }, dayjs('2026-12-25'))
  expect([day({ timeType: 2, week: '1' }), day({ timeType: 3, month: '5' }), day({ timeType: 4, year: '02-29' })]).toEqual([
    '2026-12-28',
    '2027-01-05',
    '2028-02-29',
  ])
})
