import { findFunction, mayRun } from '../forms/catalogue'
import { recordsOf } from '../forms/records'
import { found, perWorld, refuse, type AnswersTo, type Controls } from '../frame'

/** Records that chats are about, the newest last. */
const shared = perWorld((): Record<string, string>[] => [])

export default {
  'POST /im/shareBusinessMsg': (call) => {
    const { toAccount, toGroup, title, dataId, functionId } = call.fields
    const { form, fn } = findFunction(call, functionId)
    if (fn.kind !== 'Show' || !mayRun(call, form, fn)) refuse('您没有查看该数据的权限')
    found(recordsOf(call, form).find(({ id }) => id === dataId))
    if (!toAccount) refuse('请选择聊天')
    shared(call.world).push({ toAccount, toGroup: toGroup!, title: title!, dataId: dataId! })
  },
} satisfies AnswersTo<'im'>

export const controls = {
  sharedRecords: (world) => shared(world),
} satisfies Controls
