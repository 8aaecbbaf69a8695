import { defineComponent } from 'vue'
import { isDataField } from '@/components/kolt-form/formUtils'
import { hideLoading, showLoading } from '@/shell/notices'
import { datetime } from '@/utils/datetime'
import type { RecordPageParams, ViewButton } from './open'
import { openRecordMixin } from './record'

export interface HeaderEntry {
  text: string
  run: () => void
}

const extras = {
  imGroup: { text: '讨论', type: 'im' },
  imMeet: { text: '会议', type: 'meeting' },
  dataShare: { text: '分享', type: 'formShare' },
} as const

/** Steps through the rows of the list that has opened the record, and offers its actions. The list carries them out. */
export const browseListMixin = defineComponent({
  mixins: [openRecordMixin],
  data: () => ({
    /** The list is loading the next or previous record. */
    isStepping: false,
    /** The `refreshNum` of the record that the form shows; 0 while there is none. */
    renderedNum: 0,
    showFormShare: false,
    cancelLoadingOverlay: () => {},
  }),
  computed: {
    listActions(): ViewButton | undefined {
      return this.isEdit === 'Show' ? this.params.viewButton : undefined
    },
    canStep(): boolean {
      return Boolean(this.listActions?.isFormList)
    },
    /** Another record or version is about to replace the one on the screen: neither can be used. */
    isSwitching(): boolean {
      const isOutdated = this.renderedNum > 0 && this.renderedNum !== this.extParam.refreshNum
      return this.isStepping || (this.state === 'ready' && (this.isFetching || isOutdated))
    },
    headerMenu(): HeaderEntry[] {
      if (this.state !== 'ready' || this.isSwitching || this.isEdit !== 'Show' || this.params.fromPage === 'IM') return []
      const list = this.$page.opener
      const { showBtns = [], canNew, newName = '新增', isPenetrate } = this.listActions ?? {}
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
      const enabledExtras = Object.entries(extras).filter(([flag]) => flags[flag])
      return [
        ...actions,
        ...enabledExtras.map(([, { text, type }]) => ({
          text,
          run: () => (type === 'formShare' ? (this.showFormShare = true) : this.openMeetings(type)),
        })),
      ]
    },
  },
  watch: {
    isSwitching(isSwitching: boolean) {
      this.cancelLoadingOverlay()
      // No overlay for a record that appears at once.
      if (isSwitching) this.cancelLoadingOverlay = this.$page.after(200, () => showLoading('正在重新获取数据', false))
      else hideLoading()
    },
  },
  onLoad() {
    const list = this.$page.opener
    this.$page.on(list, 'listToView', (params: RecordPageParams) => {
      this.isStepping = false
      void this.openRecord(params)
    })
    this.$page.on(list, 'listAtEnd', () => (this.isStepping = false))
    this.$page.on(list, 'listBusy', (isBusy: boolean) => (this.$page.state.submitting = isBusy))
    this.$page.on(list, 'listClose', () => this.$page.leave())
  },
  onUnload() {
    if (this.isSwitching) hideLoading()
  },
  methods: {
    step(direction: 'upData' | 'nextData') {
      this.isStepping = true
      this.$page.opener.emit(direction)
    },
    /** The title of discussions and meetings about the record. */
    groupName(): string {
      const first = this.formDefinition?.formElements.find(({ uniqueName }) => isDataField(uniqueName))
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
