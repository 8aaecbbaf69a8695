import { defineComponent } from 'vue'
import { parseJson } from '@/components/kolt-form/formUtils'
import type { ListRow } from '@/components/records/list-row'
import type { PageRouter, RecordSaveReply } from '@/http/groups/form'
import { hideLoading, showLoading } from '@/shell/notices'
import { afterSave } from '@/utils/after-save'
import { currentPlace } from '@/utils/map-service'
import { runsAtOnce, type ListFunction } from './functions'
import type { Viewer } from './record-pages'
import { sendChanges } from './sending'

interface UpdateConfig {
  /** The server wants to know where the user is. */
  isTransferPositionInfo?: boolean
  pageRouter?: PageRouter
}

/** Changes a record: on its page, or with one tap when the function needs nothing from the user. */
export const updateRecords = defineComponent({
  mixins: [sendChanges],
  methods: {
    update(fn: ListFunction, row: ListRow, viewer?: Viewer) {
      if (runsAtOnce(fn)) void this.updateAtOnce(fn, row, viewer)
      else this.edit(fn, row, viewer)
    },
    edit(fn: ListFunction, row: ListRow, viewer?: Viewer) {
      void this.openRecord({ ...this.recordParams(fn, row), subFormRowNoVersion: row.subFormRowNoVersion }, viewer)
    },
    async updateAtOnce(fn: ListFunction, row: ListRow, viewer?: Viewer) {
      const { isTransferPositionInfo, pageRouter = {} } = parseJson<UpdateConfig>(fn.config, {})
      const { id, version, subFormRowNoVersion, authCode } = row
      const collect = async () => ({
        acture: 'dataUpdateFunctionSaveFormData',
        formData: JSON.stringify({ formElements: [{ un: 'id', sv: id }], version }),
        autoFunction: true,
        subFormRowNoVersionMap: JSON.stringify(subFormRowNoVersion ?? {}),
        authCode,
        ...(isTransferPositionInfo && { currentMapValue: JSON.stringify(await this.findPlace()) }),
      })
      const done = async (reply: RecordSaveReply) => {
        const dataId = reply.formData?.[0]?.id ?? id
        const next = await afterSave(this, [this.option.bizId!, fn.id], dataId, reply, pageRouter)
        if (!next.address) this.say(next.msg || { title: '数据保存成功', type: 'success' }, viewer)
        await Promise.all([next.address && this.$pages.open(next.address, next.query), viewer ? this.saved(dataId, viewer) : this.reload()])
      }
      await this.send(fn, collect, done, viewer)
    },
    async findPlace() {
      const { getMapInstance } = this.$d.api.form
      const map = await getMapInstance<{ gdmap_instance: { configs: { webServiceKey: string } } }>({}, [], { no500Tips: true })
      showLoading('正在定位')
      return currentPlace(map.gdmap_instance.configs.webServiceKey).finally(hideLoading)
    },
  },
})
