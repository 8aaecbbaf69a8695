import { defineComponent } from 'vue'
import type { BizApp } from '@/http/groups/bizs'
import { chosenIcon, openMenu, type OpenableMenu } from '@/utils/menus'
import { thumbAddress } from '@/utils/space'

/** Shared by the application centre and its search. */
export const appCenterMixin = defineComponent({
  data: () => ({
    pageTitle: '应用中心',
    /** "IM": the user selects a record to share in a chat. */
    fromPage: undefined as string | undefined,
    pageState: 0,
    /** The enterprise of the page; default: the current one. */
    systemid: undefined as string | undefined,
  }),
  onLoad({ pageTitle, fromPage, pageState, systemid }) {
    if (pageTitle) this.pageTitle = pageTitle
    this.fromPage = fromPage || undefined
    this.pageState = Number(pageState)
    this.systemid = this.$page.access.systemid = systemid || undefined
  },
  methods: {
    /** The address of a menu's picture, or the name of its icon. */
    retIcon({ iconName, icon }: { iconName?: string; icon?: string }): string {
      return chosenIcon(iconName) || (icon ? thumbAddress(icon) : 'form-slash')
    },
    toMenuPage(menu: OpenableMenu, app?: BizApp) {
      const { fromPage, systemid } = this
      return openMenu(this, menu, { app, parameters: { fromPage, systemid, icon: app?.icon } })
    },
  },
})
