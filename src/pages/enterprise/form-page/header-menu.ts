import type { ComponentCustomProperties } from 'vue'
import { isDataField } from '@/components/kolt-form/formUtils'
import { datetime } from '@/utils/datetime'
import type { OpenedRecord } from './record'

type Host = Pick<ComponentCustomProperties, '$page' | '$pages'>

interface HeaderEntry {
  text: string
  run: () => void
}

/** The title of discussions and meetings about a record. */
function groupNameOf({ formDefinition, runningData }: OpenedRecord): string {
  const first = formDefinition?.formElements.find(({ uniqueName }) => isDataField(uniqueName))
  const value = runningData?.formElements.find(({ un }) => un === first?.uniqueName)?.rv
  return first?.elementName !== 'subform' && value ? String(value) : datetime.formatDate(new Date()).replaceAll('-', '')
}

/** What the title menu of a displayed record offers: the actions of the list that has opened it, which carries them out, and sharing. */
export function headerMenuOf({ $page, $pages }: Host, record: OpenedRecord, share: () => void): HeaderEntry[] {
  const { params, extParam, formDefinition } = record
  if (record.state !== 'ready' || extParam.isEdit !== 'Show' || params.fromPage === 'IM') return []
  const { dataId } = extParam
  const list = $page.opener
  const openMeetings = (type: 'im' | 'meeting') => {
    const query = { type, businessId: dataId, dataTitle: groupNameOf(record), systemId: $page.access.systemid }
    void $pages.open('/pages/enterprise/im-meeting-list/index', query)
  }
  const { showBtns = [], canNew, newName = '新增', isPenetrate } = params.viewButton ?? {}
  const { imGroup, imMeet, dataShare } = formDefinition?.extra ?? {}
  return [
    ...(canNew && !isPenetrate ? [{ text: newName, run: () => list.emit('newItem') }] : []),
    ...(isPenetrate ? [] : showBtns).map((button) => ({ text: button.title, run: () => list.emit('operate', { button, dataId }) })),
    ...(imGroup ? [{ text: '讨论', run: () => openMeetings('im') }] : []),
    ...(imMeet ? [{ text: '会议', run: () => openMeetings('meeting') }] : []),
    ...(dataShare ? [{ text: '分享', run: share }] : []),
  ]
}
