/*
 * Keeps a working copy of the frequently used menus while the user edits them, and shows the
 * stored list otherwise. Editing starts by copying that list and noting its ids; toggling then
 * changes only the copy, and comparing ids tells whether there is anything to save. Saving closes
 * the editor and shows the new list before the server has answered. If the save fails, both the
 * old list and the unfinished edit come back.
 */
import { defineComponent } from 'vue'
import type { AppCenterTile } from '@/components/app-rows/centre-rows'
import type { BizApp, BizMenu } from '@/http/groups/bizs'
import { quiet } from '@/http/endpoints'
import { showToast, toast } from '@/shell/notices'
import { frequentAppsMixin } from '@/static/mixins/frequentAppsMixin'
import { mergeChanges } from '@/submit/merge-changes'
import { submitOnce } from '@/submit/submit-once'
import { askToSaveChanges } from '@/recovery/track-changes'
import { trackInOrder } from '@/utils/track-latest'

const maxMenus = 15
const idsOf = (menus?: BizMenu[] | null) => (menus ?? []).map(({ id }) => id)

/** Drops menus added on another phone first. */
function limitCount(count: number, ids: string[], own: string[]): string[] {
  // Own ids take their places first, and the others fill what is left in their order. With a count
  // of 15, 14 own ids and 3 others, room is 1: the first of the others stays and two are dropped.
  let room = count - ids.filter((id) => own.includes(id)).length
  return ids.filter((id) => own.includes(id) || room-- > 0)
}

/** Edits the frequently used menus; they are saved only when the user confirms. */
export const editingMixin = defineComponent({
  mixins: [frequentAppsMixin],
  persist: ['edited', 'before'],
  data: () => ({
    /** The edited list; undefined while nothing is being edited. */
    edited: undefined as BizMenu[] | undefined,
    /** The ids when editing began. */
    before: [] as string[],
  }),
  computed: {
    frequentlyUsedlist(): BizMenu[] {
      return this.edited ?? this.frequentMenus ?? []
    },
    isFull(): boolean {
      return this.frequentlyUsedlist.length >= maxMenus
    },
    hasChanged(): boolean {
      // The joined ids also differ when only the order does: removing a menu and adding it again
      // puts it last, which counts as a change unless it was last before.
      return Boolean(this.edited) && idsOf(this.edited).join() !== this.before.join()
    },
  },
  onLoad() {
    this.$page.unsaved.add(() => this.hasChanged)
  },
  onBackPress() {
    if (!this.hasChanged) return false
    this.doCancel()
    return true
  },
  methods: {
    isInFrequentlyUsed({ id }: Pick<BizMenu, 'id'>): boolean {
      return this.frequentlyUsedlist.some((menu) => menu.id === id)
    },
    doEdit() {
      // Must be a copy, because toggle splices and pushes in place and would otherwise alter the
      // stored list.
      this.edited = [...(this.frequentMenus ?? [])]
      this.before = idsOf(this.edited)
    },
    toggle(tile: AppCenterTile, app?: BizApp) {
      if (!this.edited) return
      const index = this.edited.findIndex(({ id }) => id === tile.id)
      // Removing comes before the limit check, so it still works when the list is full, and it
      // needs no app.
      if (index >= 0) this.edited.splice(index, 1)
      else if (this.isFull) toast(`常用应用最多${maxMenus}个，请先移除一个`)
      else if (app) {
        const { functionIds = [], pageId } = app
        this.edited.push({ ...tile, bizId: app.id, functionIds: functionIds.slice(0, 1), pageId })
      }
    },
    doCancel() {
      if (!this.hasChanged) return this.discardChanges()
      void askToSaveChanges(this.doSave, this.discardChanges, '编辑内容还未保存，是否需要保存')
    },
    discardChanges() {
      this.edited = undefined
    },
    async doSave() {
      // The old menus are taken here, before updateKnown replaces them, so that a failed save can
      // put them back.
      const { edited, frequentMenus, place } = this
      this.edited = undefined
      if (!edited) return
      // Ignores earlier loads, which contain the old menus.
      trackInOrder(this, 'menus')()
      this.updateKnown(place, { menus: edited.map(this.withPicture) })
      const { bizs } = this.$d.api
      const { uniqueCode: systemid } = this.vCurrentUnit
      const own = idsOf(edited)
      const isStored = await submitOnce(
        this.$page,
        ({ ids }) => bizs.setFrequentlyUsedBizApps({ menuIds: limitCount(maxMenus, ids, own).join() }, [], quiet),
        {
          input: { ids: own },
          idempotent: true,
          ...mergeChanges({
            base: { ids: this.before },
            read: async (options) => ({ ids: idsOf(await bizs.getFrequentlyUsedBizApps({ systemid }, [], options)) }),
          }),
        },
      )
      if (isStored) {
        showToast({ title: '操作成功', type: 'success' })
        // Also loads what was changed on another phone.
        return void this.loadMenus()
      }
      this.updateKnown(place, { menus: frequentMenus })
      // The ids in before were not touched, so the restored edit counts as unsaved again.
      this.edited = edited
    },
  },
})
