/*
 * Takes the user from a menu to the first tab page they may use on that side of the factory model.
 * Checks run from cheap to costly: membership of an enterprise, then, for the customer side, a
 * request for its settled state, then a request for the granted menus. The tab bar pages get their
 * state through the store, so it is filled before the first page opens.
 */
import { defineComponent } from 'vue'
import { customerSide, factorySide } from '@/store/state'
import { customerMenu, factoryMenu, factoryModel, factoryTabs } from '@/utils/models'

const MENU_TO_ECID: Record<string, string> = { [customerMenu]: customerSide, [factoryMenu]: factorySide }

/** The way into outsourced manufacturing, as a customer or as a factory. */
export const factoryRouteMixin = defineComponent({
  methods: {
    /** `fromAppCenter`: whoever belongs to no enterprise is not asked to join one first. */
    async toFactoryModel(menuId: string, fromAppCenter = false): Promise<void> {
      if (!this.vUnits.length && !fromAppCenter) return this.offerToJoin()
      // Only the customer menu costs the extra request; other ids go straight on.
      if (MENU_TO_ECID[menuId] !== customerSide || (await this.isCustomer())) return this.enterFactoryModel(menuId)
      const content = '请先到PC端申请入驻"栖梭云集"交易模型的"委托企业"身份'
      this.$page.frame?.showConfirm({ content, maskCloseAble: true, showCancelButton: false })
    },
    offerToJoin() {
      this.$page.frame?.showConfirm({
        content: '使用栖梭云坊前，您需要先入驻成为企业并申请加入交易模型',
        maskCloseAble: true,
        confirmText: '加入组织',
        confirm: () => this.$pages.open('/pages/bcenterbiz/mine/my-org/index', { pageTitle: '加入组织', pageState: 3 }),
        cancelText: '企业入驻',
        cancelStyle: { color: 'rgb(50, 112, 255)' },
        cancel: () => this.$pages.open('/pages/bcenterbiz/enterprise-settlement/index'),
      })
    },
    /** The enterprise has settled as a customer. */
    async isCustomer(): Promise<boolean> {
      const parameters = { systemid: this.vCurrentUnit.uniqueCode }
      const { aaData } = await this.$d.api.trading.getAllInitModelList4Page(parameters)
      // A model or side absent from the answer counts as not settled.
      const sides = aaData.find(({ id }) => id === factoryModel)?.classificationVOList
      return Boolean(sides?.find(({ id }) => id === customerSide)?.isEnter)
    },
    async enterFactoryModel(menuId: string) {
      const parameters = { systemid: this.vCurrentUnit.uniqueCode }
      const menus = await this.$d.api.trading.getFactoryModelMenus(parameters)
      // The user may have opened another page during the requests; entering now would pull them
      // away from it.
      if (!menus || !this.$page.isTop) return
      const side = factoryTabs[menuId] ?? {}
      const held = menus.map(({ id }) => id).filter((id) => id in side)
      // Tabs follow the order of `factoryTabs`, not the server's. An id without a tab stays in
      // `held` only: with a, b (no tab) and c defined and c, b granted, `held` is c, b and `tabs`
      // has just c's.
      const tabs = Object.entries(side).flatMap(([id, tab]) => (tab && held.includes(id) ? tab : []))
      // Leaves before the first store write, so a refusal keeps the previous side's state intact.
      if (!tabs[0]) return this.$d.toast('没有权限！')
      this.$d.setStore('vtCurrentRoleMenu', held)
      this.$d.setStore('vtEnterpriseInfoState', '')
      this.$d.setStore('vtTabbar', tabs)
      // Must match the page opened below, `tabs[0]`.
      this.$d.setStore('vtCurrentTabbar', 0)
      this.$d.setStore('vtCurrentEcId', MENU_TO_ECID[menuId])
      await this.$pages.open(tabs[0].pagePath)
    },
  },
})
