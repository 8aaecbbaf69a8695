import { defineComponent } from 'vue'
import { openMenuPage } from '@/utils/menus'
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
      const { menuId: id, menuName: showName, ...menu } = this.formInfo!.recommendMenus[index]!
      // The records may be other ones when the user comes back.
      this.isStale = true
      await openMenuPage({ ...menu, id, showName }, {}, this).catch(() => {})
    },
  },
})
