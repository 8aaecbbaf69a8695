import { findFile } from '../files'
import { findFunction, mayRun } from '../forms/catalogue'
import { recordsOf } from '../forms/records'
import { found, perWorld, refuse, type AnswersTo, type Controls } from '../frame'

/** Records that chats are about, the newest last. */
const shared = perWorld((): Record<string, string>[] => [])

interface Complaint {
  by: string
  type: string
  targetId: string
  content: string
  pictures: string[]
}
const complaints = perWorld((): Complaint[] => [])

export default {
  'POST /im/complaint': ({ world, person, fields: { type = '', targetId = '', content = '', picture = '' } }) => {
    if (!content.trim()) refuse('请输入投诉内容')
    const pictures = picture.split(',').filter(Boolean)
    if (!pictures.every((id) => findFile(world, id))) refuse('图片不存在，请重新上传')
    complaints(world).push({ by: person.name, type, targetId, content, pictures })
  },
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
  complaints: (world) => complaints(world),
} satisfies Controls
