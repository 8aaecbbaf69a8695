import { defineComponent } from 'vue'
import { parseJson } from '@/components/kolt-form/formUtils'
import type { ListRow } from '@/components/records/list-row'
import { dEnv } from '@/edition'
import type { ImBridgeMessage } from '@/store'
import { fileAddress } from '@/utils/space'
import { selectRows } from './selecting'

/** Lets a chat be about a record: the chat host opens the list for that, and takes the user back. */
export const shareRecords = defineComponent({
  mixins: [selectRows],
  computed: {
    isShared(): boolean {
      return this.option.fromPage === 'IM'
    },
  },
  methods: {
    async share({ id: dataId }: ListRow) {
      const chat = parseJson<Partial<ImBridgeMessage>>(this.vImCacheParams, {})
      if (!chat.id) return this.say('关联业务参数不足，无法发送')
      if (!this.shows) return this.say('无权限查看表单，无法发送')
      if (this.sending) return
      this.sending = true
      const { bizId, showName: title, icon } = this.option
      const message = {
        toAccount: chat.id,
        title,
        picUrl: icon ? fileAddress(icon) : `${dEnv.H5_BASE_URL.split('view')[0]}assets/img/im-icon/app-icon.png`,
        dataId,
        bizId,
        functionId: this.shows.id,
        toGroup: chat.subAction !== 'C2C',
      }
      try {
        await this.$d.api.im.shareBusinessMsg(message)
        const callback = () => this.$d.setStore('vImUniToAppData', { action: 'backToApp' })
        this.$page.frame?.toast({ title: '发送成功', type: 'success', callback })
      } catch {
        // the call has told the user
      } finally {
        this.sending = false
      }
    },
  },
})
