import { defineComponent } from 'vue'
import type { BizApp } from '@/http/groups/bizs'
import { chosenIcon, openMenu, type OpenableMenu } from '@/utils/menus'
import { thumbAddress } from '@/utils/space'

/** What the application centre and its search share. */
export const appCenterMixin = defineComponent({
  data: () => ({
    pageTitle: '应用中心',
    /** "IM": a record is looked for that a chat is to be about. */
    fromPage: undefined as string | undefined,
    pageState: 0,
    /** The unit that the page works in; without one the current unit. */
    systemid: undefined as string | undefined,
  }),
  onLoad({ pageTitle, fromPage, pageState, systemid }) {
    if (pageTitle) this.pageTitle = pageTitle
    this.fromPage = fromPage || undefined
    this.pageState = Number(pageState)
    this.systemid = this.$page.access.systemid = systemid || undefined
  },
  methods: {
    /** The address of a menu's picture or the name of its glyph. */
    retIcon({ iconName, icon }: { iconName?: string; icon?: string }): string {
      return chosenIcon(iconName) || (icon ? thumbAddress(icon) : 'form-slash')
    },
    toMenuPage(menu: OpenableMenu, app?: BizApp) {
      const { fromPage, systemid } = this
      return openMenu(this, menu, { app, parameters: { fromPage, systemid, icon: app?.icon } })
    },
  },
})
