import { expect, test } from 'vitest'
import type { AffairCounts, AffairDraft, AffairItem, AffairMessage, IssuedAffair, NodeGroup, TaskOpinion } from '../src/http/groups/affair'
import type { PagedReply } from '../src/http/groups/form'
import { address } from './test-servers'

/**
 * `waiting` lists who has to act at which step. It may still have entries when `state` is 'done',
 * because a step for information doesn't hold up the affair.
 */
interface Summary {
  id: string
  state: string
  waiting: { step: string; name: string }[]
}

/** A sandbox server of its own, with users of the first enterprise. */
function openServer() {
  // This id goes out with each request as `x-sandbox`, so affairs and counts of one test don't
  // appear in another.
  const world = crypto.randomUUID()
  // Returns the `data` of the answer. A `code` other than 0 becomes an Error with the server's
  // message, which is what the `rejects.toThrow` checks look for.
  async function control<T>(name: string, data: object): Promise<T> {
    const response = await fetch(`${address}kolt_rest/test/${name}`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', 'x-sandbox': world },
      body: JSON.stringify(data),
    })
    const { code, msg, data: result } = await response.json()
    if (code !== 0) throw new Error(msg)
    return result
  }
  const call = <T>(as: string, method: string, path: string, fields: object = {}) =>
    control<T>('act', { as, method, path, systemid: 'velomirask', ...fields })
  const excuter = (functionId: string) => `/bizs/run_office/functions/${functionId}/excuter`

  return {
    control,
    call,
    // Without `as` in `more`, the server determines who acts, so a test can pass a step without
    // knowing its handler.
    act: (affair: string, does: string, more: object = {}) => control<Summary>('affair', { affair, does, ...more }),
    counts: (as: string) => call<AffairCounts>(as, 'GET', '/aggregation/message/num'),
    // Looks up the user's to-do for the affair and fails if there is none among the first 99. The
    // result is a snapshot: `keys` stay the same after the task has been handled, which lets tests
    // try an outdated to-do.
    async todo(as: string, affair: string) {
      const all = { state: 0, title: '', formIds: '', level: '', pageSize: 99 }
      const { aaData } = await call<Required<PagedReply<AffairMessage>>>(as, 'GET', '/affair/affairs/org', all)
      const { id, data } = aaData.find((row) => row.data.instanceId === affair)!
      const [taskId] = Object.keys(data.taskMap!)
      const keys = { subBpmDefId: data.bpmDefId, instanceId: affair, taskId, messageId: id }
      return {
        id,
        keys,
        open: () => call<AffairItem>(as, 'GET', excuter(data.bpmDoneFunctionId), { acture: 'dataDoneFunctionShowBpmDef', ...keys }),
        next: () => call<NodeGroup>(as, 'POST', `/bpm/run_ext/bpmRun/def_${data.bpmDefId}/${affair}/${taskId}/nextNodeInfo`),
        // `to` maps node ids to lists of user ids and is sent as JSON text. Without it no
        // `destinationJson` is sent at all, whereas `{}` sends an empty choice.
        step: (acture: string, to?: object, more: object = {}) =>
          call(as, 'POST', excuter(data.bpmDoneFunctionId), {
            acture,
            ...keys,
            ...(to && { destinationJson: JSON.stringify(to) }),
            ...more,
          }),
      }
    },
    start: (as: string, fields: object) => call(as, 'POST', excuter('leave-start'), { acture: 'dataCreateFunctionSaveBpmData', ...fields }),
  }
}

/**
 * The two values of `acture` with which the tests finish a task or return it to an earlier node.
 */
const save = 'dataDoneFunctionSaveBpmData'
const back = 'dataDoneFunctionBackBpmData'

test('an affair can split into two parallel branches, and the next step begins only when both branches are finished', async () => {
  const server = openServer()
  const { id, waiting } = await server.control<Summary>('startAffair', { as: '周岚', flow: '出差申请' })
  expect(waiting).toEqual([{ step: '部门主管审批', name: '李敏' }])
  // The newest notice is the last one, hence `slice(-1)`.
  const [notice] = (await server.control<{ resultData: { entity: AffairMessage } }[]>('notices', { name: '李敏' })).slice(-1)
  expect(notice?.resultData.entity).toMatchObject({ senderName: '周岚', summary: '请审批', data: { instanceId: id } })

  // The counts are read before the task is handled, because the check below compares differences
  // and not absolute numbers.
  const before = await server.counts('李敏')
  const todo = await server.todo('李敏', id)
  const { targetNodeVoList } = await todo.next()
  expect(targetNodeVoList.map(({ nodeName, branchName, checked }) => [nodeName, branchName, checked])).toEqual([
    ['预订车票与住宿', '行程', true],
    ['发放预支款', '预支', true],
  ])
  // Takes the last candidate of each branch and forms pairs of node id and user list, which
  // `Object.fromEntries` turns into the argument for `step`.
  const [ticket, money] = targetNodeVoList.map(({ nodeId, orgIdentityList }) => [nodeId, [orgIdentityList.at(-1)!.id]] as const)
  // Leaving out one of the parallel branches is refused, and so is a branch with an empty list of
  // persons. Both attempts come before the valid one, since they must leave the task open;
  // afterwards it counts as handled.
  await expect(todo.step(save, Object.fromEntries([ticket!]))).rejects.toThrow('请选择下一节点')
  await expect(todo.step(save, { [ticket![0]]: [], [money![0]]: money![1] })).rejects.toThrow('请为节点（预订车票与住宿）选择处理人')
  await todo.step(save, Object.fromEntries([ticket!, money!]), { opinion: '同意' })
  await expect(todo.step(save)).rejects.toThrow('已处理')
  // Exactly one to-do has become done, so neither the refused attempts nor the repeated one have
  // been counted.
  expect(await server.counts('李敏')).toMatchObject({ todo: before.todo - 1, done: before.done + 1 })

  // The next step waits for both branches.
  const first = await server.act(id, 'submit', { as: '彭丽华' })
  // This submit finishes only the branch with the advance payment. The summary step appears after
  // the other branch has been submitted too.
  expect(first.waiting.map(({ step }) => step)).toEqual(['预订车票与住宿'])
  expect((await server.act(id, 'submit')).waiting).toEqual([{ step: '填写出差总结', name: '周岚' }])
  expect(await server.act(id, 'submit')).toMatchObject({ state: 'done', waiting: [] })
})

test('a countersigned step waits for all its persons', async () => {
  const server = openServer()
  const expense = await server.control<Summary>('startAffair', { as: '周岚', flow: '费用报销' })
  await server.act(expense.id, 'submit')
  const signing = await server.act(expense.id, 'submit')
  expect(signing.waiting.map(({ name }) => name)).toEqual(['孔令仪', '李敏', '陈国栋'])
  // While other signatures are missing there is no next step to choose, so the list is empty and
  // `step` accepts `{}`.
  expect((await (await server.todo('李敏', expense.id)).next()).targetNodeVoList).toEqual([])
  await (await server.todo('李敏', expense.id)).step(save, {})
  // The submit without a name was made for the first of the two remaining persons; one is left.
  expect((await server.act(expense.id, 'submit')).waiting.map(({ name }) => name)).toEqual(['陈国栋'])
  expect((await server.act(expense.id, 'submit')).waiting).toEqual([{ step: '出纳付款', name: '彭丽华' }])
})

test('a competing step waits only for the first person', async () => {
  const server = openServer()
  const seal = await server.control<Summary>('startAffair', { as: '周岚', flow: '用章申请' })
  await server.act(seal.id, 'submit')
  expect((await server.act(seal.id, 'submit')).waiting.map(({ name }) => name)).toEqual(['卫思琪', '邹婷'])
  // The second person's to-do has to be fetched before the first one submits. Opening it
  // afterwards must report that the step is already handled.
  const slow = await server.todo('邹婷', seal.id)
  await server.act(seal.id, 'submit', { as: '卫思琪' })
  await expect(slow.open()).rejects.toThrow('已处理')
})

test("a step for information doesn't delay the affair", async () => {
  const server = openServer()
  const leaveRequest = await server.control<Summary>('startAffair', { as: '周岚', flow: '请假申请' })
  const approved = await server.act(leaveRequest.id, 'submit')
  // The affair is done although someone still has a to-do, because that step is only for
  // information.
  expect(approved).toMatchObject({ state: 'done', waiting: [{ step: '人事备案', name: '卫思琪' }] })
})

test('an affair can be sent back, recalled and transferred', async () => {
  const server = openServer()
  const { id } = await server.control<Summary>('startAffair', { as: '周岚', flow: '用章申请' })
  const todo = await server.todo('李敏', id)
  const { bpmCurrentNodeVo, pdfStream } = await todo.open()
  const [start] = bpmCurrentNodeVo.PreviousNode!.targetNodeVoList
  expect(start).toMatchObject({ nodeId: 'start', orgIdentityList: [{ name: '周岚' }] })
  expect(pdfStream).toBeTruthy()
  // Returning a task uses the same kind of destination as submitting it: the start node with the
  // person who started the affair.
  await todo.step(back, { start: [start!.orgIdentityList[0]!.id] }, { opinion: '请补充合同' })
  const returned = await server.todo('周岚', id)
  // The returned to-do offers the step that had sent it back as its next step.
  expect((await returned.open()).nextNodeInfo).toMatchObject({ currentNodeType: 4, targetNodeVoList: [{ nodeName: '部门主管审批' }] })

  expect((await server.act(id, 'submit')).waiting).toEqual([{ step: '部门主管审批', name: '李敏' }])
  // A recall works while the next person hasn't acted, and puts the affair back to its start.
  // After the transfer and the submit below, the next step has been handled and the same recall is
  // refused.
  expect((await server.act(id, 'recall', { as: '周岚' })).waiting).toEqual([{ step: '发起', name: '周岚' }])
  await server.act(id, 'submit')
  expect((await server.act(id, 'transfer', { to: '何静' })).waiting).toEqual([{ step: '部门主管审批', name: '何静' }])
  await server.act(id, 'submit')
  await expect(server.act(id, 'recall', { as: '周岚' })).rejects.toThrow('下一节点已处理')
})

test('only the user who has started an affair can revoke it', async () => {
  const server = openServer()
  const { id } = await server.control<Summary>('startAffair', { as: '周岚', flow: '用章申请' })
  const { aaData } = await server.call<Required<PagedReply<IssuedAffair>>>('周岚', 'GET', '/bpm/run_ext/bpmRun/instances/issued_list')
  // The id of the function that stops an affair comes from the starter's own list, but the others
  // call it with the same id.
  const { bpmStopFunctionId } = aaData.find((row) => row.instanceId === id)!
  const stop = (as: string) =>
    server.call(as, 'POST', `/bizs/run_office/functions/${bpmStopFunctionId}/excuter`, {
      acture: 'dataDoneFunctionStopBpmData',
      instanceId: id,
    })
  await expect(stop('王强')).rejects.toThrow('权限')
  // The current handler gets past the check of rights but is still refused for not being the
  // starter. Both refusals come first, since a successful stop removes the to-do.
  await expect(stop('李敏')).rejects.toThrow('只有发起人')
  await stop('周岚')
  await expect(server.act(id, 'submit')).rejects.toThrow('没有这项待办')
})

test('a batch skips to-dos that need a decision', async () => {
  const server = openServer()
  const leaveRequest = await server.control<Summary>('startAffair', { as: '周岚', flow: '请假申请' })
  const repair = await server.control<Summary>('startAffair', { as: '周岚', flow: '设备维修' })
  const todos = await Promise.all([leaveRequest, repair].map(({ id }) => server.todo('李敏', id)))
  const ids = todos.map(({ id }) => id)
  // The ids are joined with commas. The repair is skipped because its next step needs a choice
  // between two branches, and the unknown id 'gone' yields false without making the whole batch
  // fail.
  const batch = { acture: 'batchDataDoneFunctionSaveBpmData', messageIds: [...ids, 'gone'].join() }
  const result = await server.call('李敏', 'POST', '/bizs/run_office/functions/leave-handle/excuter', batch)
  expect(result).toEqual({ messageIdsResult: { [ids[0]!]: true, [ids[1]!]: false, gone: false } })
})

test("a step with an unpaid amount can't be submitted", async () => {
  const server = openServer()
  const repair = await server.control<Summary>('startAffair', { as: '周岚', flow: '设备维修' })
  const plan = await server.todo('李敏', repair.id)
  const { targetNodeVoList } = await plan.next()
  // Neither branch is preselected, so submitting without a choice is refused.
  expect(targetNodeVoList.map(({ branchName, checked }) => [branchName, checked])).toEqual([
    ['自行维修', false],
    ['外协维修', false],
  ])
  await expect(plan.step(save, {})).rejects.toThrow('请选择下一节点')
  const { nodeId, orgIdentityList } = targetNodeVoList[0]!
  // Two persons get the step, and it ends only after both have submitted: the first submit leaves
  // one waiting, the second leads on to the payment.
  await plan.step(save, { [nodeId]: orgIdentityList.slice(1, 3).map(({ id }) => id) })
  expect((await server.act(repair.id, 'submit')).waiting).toHaveLength(1)
  expect((await server.act(repair.id, 'submit')).waiting).toEqual([{ step: '验收付款', name: '周岚' }])
  await expect((await server.todo('周岚', repair.id)).step(save)).rejects.toThrow('费用尚未支付')
})

test('starting an affair from a draft deletes the draft', async () => {
  const server = openServer()
  const item = await server.call<AffairItem>('王强', 'GET', '/bizs/run_office/functions/leave-start/excuter', {
    acture: 'dataCreateFunctionShowBpmDef',
  })
  const { formElements } = item.defaultFormData
  const reason = { un: 'inputbox1', sv: '办理手续', rv: '办理手续' }
  const kind = { un: 'pull_down1', sv: '1', rv: '年假' }
  const formData = JSON.stringify({
    version: null,
    formElements: [...formElements.filter(({ un }) => un !== 'inputbox1' && un !== 'pull_down1'), reason, kind],
  })
  await server.call('王强', 'POST', '/bpm/run_drafts/bpmDraftss', { biz: 'office', functionId: 'leave-start', formData, opinion: '请批准' })
  const { aaData } = await server.call<Required<PagedReply<AffairDraft>>>('王强', 'GET', '/bpm/run_drafts/bpmDraftss')
  expect(aaData).toMatchObject([{ bpmDefName: '请假申请', ext: { opinion: '请批准' } }])

  const destinations = { 'leave-head': ['i117'] }
  // `draftId` ties the new affair to the draft, which is how the count of drafts drops to 0.
  await server.start('王强', {
    formDataJson: formData,
    draftId: aaData[0]!.id,
    destinationJson: JSON.stringify(destinations),
    opinion: '请批准',
  })
  expect(await server.counts('王强')).toMatchObject({ drafts: 0 })
  // The destination is valid here, so the refusal comes from the empty form alone.
  await expect(
    server.start('王强', { formDataJson: '{"formElements":[]}', destinationJson: JSON.stringify(destinations) }),
  ).rejects.toThrow('不能为空')
})

test('only the author of a reply can delete it', async () => {
  const server = openServer()
  const { id } = await server.control<Summary>('startAffair', { as: '王强', flow: '请假申请' })
  const { bpmTaskOpinionVoList } = await (await server.todo('朱明辉', id)).open()
  // The first opinion is that of the starter, who therefore becomes the receiver of the reply.
  const [{ opinionId }] = bpmTaskOpinionVoList as [TaskOpinion]
  const path = '/bpm/run_ext/bpmRun/taksReply/'
  await server.call('朱明辉', 'POST', `${path}createBpmTaskReply`, { bpmTaskOpinionId: opinionId, message: '哪天回来？' })
  const opinion = await server.call<TaskOpinion>('王强', 'GET', `/bpm/run_ext/bpmRun/taskOpinion/${opinionId}`)
  expect(opinion.bpmTaskReplyVos).toMatchObject([{ senderName: '朱明辉', receiverName: '王强', message: '哪天回来？' }])
  // Receiving a reply gives no right to delete it.
  await expect(server.call('王强', 'POST', `${path}deleteMessage`, { id: opinion.bpmTaskReplyVos[0]!.id })).rejects.toThrow('自己的回复')
})
