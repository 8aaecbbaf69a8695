/*
 * Gives a page a reload signal, plate adding and scrolling to the top. Showing the page sets a
 * store flag and triggers a reload; hiding it clears the flag. `portalDefine` starts undefined,
 * and until it is filled, adding a plate only shows a toast.
 */
import { defineComponent } from 'vue'
import type { PortalConfig } from '@/http/groups/portal'
import { addPlate } from '@/pages/enterprise/portal/open'
import { toast } from '@/shell/notices'
import { scrollBehavior } from '@/shell/system'

/** Mixin for pages that show the portal. */
export const portalHost = defineComponent({
  data: () => ({ pageOpenParam: false, portalDefine: undefined as PortalConfig | undefined }),
  onShow() {
    this.$d.setStore('vAddIndexListening', true)
    this.reloadPortal()
  },
  onHide() {
    this.$d.setStore('vAddIndexListening', false)
  },
  methods: {
    reloadPortal() {
      // The flip itself is the signal; neither true nor false has a meaning of its own.
      this.pageOpenParam = !this.pageOpenParam
    },
    addPortal() {
      if (this.portalDefine) void addPlate(this.portalDefine)
      else toast('门户还没有加载成功，请稍后再试')
    },
    scrollToTop() {
      this.$page.scroller?.scrollTo({ top: 0, behavior: scrollBehavior })
    },
  },
})
