import { defineComponent } from 'vue'
import { notFormSysFields } from '@/components/kolt-form/formUtils'
import { datetime } from '@/utils/datetime'
import type { RecordPageParams, ViewButton } from './open'
import { openRecord } from './record'

export interface HeaderEntry {
  text: string
  run: () => void
}

const extras = {
  imGroup: { text: '讨论', type: 'im' },
  imMeet: { text: '会议', type: 'meeting' },
} as const

/**
 * A record that was opened from a list steps through its rows and offers the list's actions. The list does the work: it
 * hears "newItem", "operate", "upData" and "nextData" and answers with the record to show, a text, or by closing this page.
 */
export const browseList = defineComponent({
  mixins: [openRecord],
  computed: {
    view(): ViewButton | undefined {
      return this.isEdit === 'Show' ? this.params.viewButton : undefined
    },
    canStep(): boolean {
      return Boolean(this.view?.isFormList)
    },
    headerMenu(): HeaderEntry[] {
      if (this.isEdit === 'New' || this.params.fromPage === 'IM') return []
      const list = this.$page.opener
      const { showBtns = [], canNew, newName = '新增', isPenetrate } = this.view ?? {}
      const actions = isPenetrate
        ? []
        : [
            ...(canNew ? [{ text: newName, run: () => list.emit('newItem') }] : []),
            ...showBtns.map((button) => ({
              text: button.title,
              run: () => list.emit('operate', { button, dataId: this.extParam.dataId }),
            })),
          ]
      const flags = this.formDefinition?.extra ?? {}
      const shared = Object.entries(extras).filter(([flag]) => flags[flag])
      return [...actions, ...shared.map(([, { text, type }]) => ({ text, run: () => this.openMeetings(type) }))]
    },
  },
  onLoad() {
    const list = this.$page.opener
    this.$page.on(list, 'listToView', (params: RecordPageParams) => this.openRecord(params))
    this.$page.on(list, 'listTotast', (what: unknown) => this.$page.frame?.toast(what))
    this.$page.on(list, 'listClose', () => this.$page.leave())
    this.$page.on(list, 'listConfirm', ([options, delayed]) => this.$page.frame?.showConfirm(options, delayed))
  },
  methods: {
    /** What the record is called among those who talk about it. */
    groupName(): string {
      const first = this.formDefinition?.formElements.find(({ uniqueName }) => notFormSysFields(uniqueName))
      const value = this.runningData?.formElements.find(({ un }) => un === first?.uniqueName)?.rv
      return first?.elementName !== 'subform' && value ? String(value) : datetime.formatDate(new Date()).replaceAll('-', '')
    },
    openMeetings(type: 'im' | 'meeting') {
      const { dataId } = this.extParam
      void this.$pages.open('/pages/enterprise/im-meeting-list/index', {
        type,
        businessId: dataId,
        dataTitle: this.groupName(),
        systemId: this.systemId,
      })
    },
  },
})
