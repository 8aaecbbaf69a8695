import { defineComponent } from 'vue'
import type { BizRoute } from '@/http/groups/bizs'
import { fileAddress } from '@/utils/space'
import { openRecords } from './record-pages'

/** Other menus that the list recommends. */
export const recommendMenus = defineComponent({
  mixins: [openRecords],
  data: () => ({ showRecommendList: false }),
  computed: {
    recommended(): { text: string; icon: string }[] {
      const menus = this.formInfo?.recommendMenus ?? []
      return menus.map(({ menuName, menuLogo }) => ({ text: menuName, icon: menuLogo ? fileAddress(menuLogo) : 'form-slash' }))
    },
  },
  methods: {
    async openRecommended(index: number) {
      const { menuId, bizId, pageId, functionIds, menuName, openCreateWindow } = this.formInfo!.recommendMenus[index]!
      const parameters = { functionId: functionIds[0], menuId }
      const way = await this.$d.api.bizs.getBizsRouter<BizRoute | null>(parameters, [bizId, pageId]).catch(() => undefined)
      if (way === undefined) return
      if (!way) return this.say('当前菜单未绑定功能，请联系配置管理员')
      this.isStale = true
      if (way.code.includes('report')) {
        const { reportId, reportVersion } = way.config
        return void this.$pages.open(`/pages/enterprise/${reportVersion === 3 ? 'report-v2' : 'report'}/index/index`, { reportId })
      }
      const page = way.mobilePageName.includes('form-list') ? 'form-list/index' : 'affair/manage'
      const query = { bizId, pageId: way.id, menuId, openCreateWindow, functionId: way.functions[0], showName: menuName, state: 1 }
      void this.$pages.open(`/pages/enterprise/${page}`, query)
    },
  },
})
