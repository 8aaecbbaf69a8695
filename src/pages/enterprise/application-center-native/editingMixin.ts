import { defineComponent } from 'vue'
import type { AppCenterTile } from '@/components/app-rows/rows'
import type { BizApp, BizMenu } from '@/http/groups/bizs'
import { frequentAppsMixin } from '@/static/mixins/frequentAppsMixin'

const most = 15

/** Chooses the frequently used menus; nothing is kept before the user says so. */
export const editingMixin = defineComponent({
  mixins: [frequentAppsMixin],
  data: () => ({
    /** What the list would be; none while it is not edited. */
    edited: undefined as BizMenu[] | undefined,
  }),
  computed: {
    frequentlyUsedlist(): BizMenu[] {
      return this.edited ?? this.frequentMenus ?? []
    },
    disabledAll(): boolean {
      return this.frequentlyUsedlist.length >= most
    },
    hasChanged(): boolean {
      const ids = (menus: BizMenu[] = []) => menus.map(({ id }) => id).join()
      return Boolean(this.edited) && ids(this.edited) !== ids(this.frequentMenus)
    },
  },
  onBackPress() {
    if (!this.edited) return false
    this.doCancel()
    return true
  },
  methods: {
    isInFrequentlyUsed({ id }: Pick<BizMenu, 'id'>): boolean {
      return this.frequentlyUsedlist.some((menu) => menu.id === id)
    },
    doEdit() {
      this.edited = [...(this.frequentMenus ?? [])]
    },
    toggle(tile: AppCenterTile, app?: BizApp) {
      if (!this.edited) return
      const index = this.edited.findIndex(({ id }) => id === tile.id)
      if (index >= 0) this.edited.splice(index, 1)
      else if (app && !this.disabledAll) {
        const { functionIds, pageId } = app
        this.edited.push({ ...tile, bizId: app.id, functionIds: functionIds.slice(0, 1), pageId })
      }
    },
    doCancel() {
      if (!this.hasChanged) return this.cancelSave()
      this.$page.frame?.showConfirm({
        content: '编辑内容还未保存，是否需要保存',
        confirmText: '保存',
        cancelText: '不保存',
        confirm: this.doSave,
        cancel: this.cancelSave,
      })
    },
    cancelSave() {
      this.edited = undefined
    },
    async doSave() {
      const { edited, frequentMenus, place } = this
      this.edited = undefined
      if (!edited) return
      this.learn(place, { menus: edited.map(this.withPicture) })
      try {
        await this.$d.api.bizs.setFrequentlyUsedBizApps({ menuIds: edited.map(({ id }) => id).join() })
        this.$page.frame?.toast({ title: '操作成功', type: 'success' })
      } catch {
        // The call has told the user.
        this.learn(place, { menus: frequentMenus })
      }
    },
  },
})
