/*
 * Sends a menu either to the entry of its trade model or to the general menu page. `openMenu` is
 * the guarded way in, and `openModel` picks the route by the menu's ids, relying on the two route
 * mixins for factories and waste oil.
 */
import { defineComponent } from 'vue'
import { openMenuPage, type MenuOptions, type OpenableMenu } from '@/utils/menus'
import { factoryModel, rescueModel, wasteOilModel } from '@/utils/models'
import { factoryRouteMixin } from './factoryRouteMixin'
import { wasteOilRouteMixin } from './wasteOilRouteMixin'

/** Opens the menus of an enterprise's apps and of the trade models. */
export const menuRouteMixin = defineComponent({
  mixins: [factoryRouteMixin, wasteOilRouteMixin],
  data: () => ({ isOpeningMenu: false }),
  methods: {
    async openMenu(menu: OpenableMenu, options: MenuOptions = {}) {
      // A second call while the first still awaits is dropped, not queued, so a double tap can't
      // open two pages.
      if (this.isOpeningMenu) return
      this.isOpeningMenu = true
      try {
        if (menu.type === 'DIGITAL_MALL') await this.openModel(menu, options.fromAppCenter)
        else await openMenuPage(menu, options, this)
      } catch {
        // the call has told the user
      } finally {
        this.isOpeningMenu = false
      }
    },
    async openModel({ id, appId, bizId }: OpenableMenu, fromAppCenter?: boolean): Promise<void> {
      // Either field may name the model, and the first match below wins.
      const isOf = (model: string) => appId === model || bizId === model
      if (isOf(rescueModel)) await this.$pages.open('/pages/rescue/list/index', { id })
      else if (isOf(factoryModel)) await this.toFactoryModel(id, fromAppCenter)
      else if (isOf(wasteOilModel)) await this.toWasteOilModel(id)
    },
  },
})
