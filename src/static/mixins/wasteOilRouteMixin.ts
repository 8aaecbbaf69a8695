/*
 * Loads the user's roles for the current enterprise, stores them with the side that the menu
 * stands for, and opens the last waste-oil tab.
 */
import { defineComponent } from 'vue'
import type { Store } from '@/store'
import { wasteProducer, wasteRecycler } from '@/store/state'

const MENU_TO_ENTERPRISE_CLASSIFICATION_ID_MAP: Record<string, string> = {
  '655ec035aedc182e5a662530': wasteRecycler,
  '655ec035aedc182e5a662531': wasteProducer,
}

/** The way into waste-oil collection, as a recycler or as a producer of waste. */
export const wasteOilRouteMixin = defineComponent({
  methods: {
    async toWasteOilModel(menuId: string) {
      const parameters = { systemid: this.vCurrentUnit.uniqueCode }
      const roleList = await this.$d.api.wasteOil.getRoleList<Store['vWRoleList'] | null>(parameters)
      if (!this.$page.isTop) return
      if (!roleList) return this.$d.toast('没有权限！')
      const enterpriseClassificationId = MENU_TO_ENTERPRISE_CLASSIFICATION_ID_MAP[menuId] ?? ''
      // Must come before the next line: the tabs are computed from the roles and the side, so
      // earlier they would be those of the previous entry.
      this.$store.vWUtilsChange({ enterpriseClassificationId, roleList })
      await this.$pages.open(this.vWTabbar.at(-1)!.pagePath)
    },
  },
})
