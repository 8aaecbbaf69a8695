import { defineComponent } from 'vue'
import { quiet } from '@/http/endpoints'
import type { BizMenu } from '@/http/groups/bizs'
import { storage } from '@/shell/storage'
import { trackInOrder } from '@/utils/track-latest'
import { getImgByCache } from '@/utils/images'
import { chosenIcon } from '@/utils/menus'

export interface FrequentMenu extends BizMenu {
  /** Icon name or address. */
  picture: string
}

interface KnownApps {
  /** The account and enterprise of the menus. */
  place: string
  menus?: FrequentMenu[]
  hasMail?: boolean
}

const key = 'frequentApps'

/** Addresses of pictures may contain credentials, and change once the picture is cached on the device. */
const withoutPictures = (known: KnownApps) => ({ ...known, menus: known.menus?.map(({ picture: _, ...menu }) => menu) })

/** The user's frequent menus in the current enterprise. Shows those of the last visit at once, but never another enterprise's. */
export const frequentAppsMixin = defineComponent({
  data: () => ({ known: { place: '' } as KnownApps, failed: false }),
  computed: {
    place(): string {
      return `${this.vUserInfo.accountId} ${this.vCurrentUnit.uniqueCode ?? ''}`
    },
    /** `undefined` until they are known. */
    frequentMenus(): FrequentMenu[] | undefined {
      return this.vJWT && this.known.place === this.place ? this.known.menus : undefined
    },
  },
  watch: {
    place() {
      this.failed = false
      void this.loadMenus()
    },
  },
  created() {
    const stored = storage.get<KnownApps>(key)
    if (stored) this.known = { ...stored, menus: stored.menus?.map(this.withPicture) }
  },
  methods: {
    withPicture(menu: BizMenu): FrequentMenu {
      return { ...menu, picture: chosenIcon(menu.iconName) || getImgByCache(menu.icon, this) }
    },
    updateKnown(place: string, changes: Partial<KnownApps>) {
      const known = { ...(this.known.place === place ? this.known : { place }), ...changes }
      const stored = withoutPictures(known)
      if (JSON.stringify(stored) === JSON.stringify(withoutPictures(this.known))) return
      this.known = known
      storage.set(key, stored)
    },
    async loadMenus(): Promise<boolean> {
      if (!this.vJWT) return true
      const { place } = this
      const isInTurn = trackInOrder(this, 'menus')
      try {
        const parameters = { systemid: this.vCurrentUnit.uniqueCode }
        const menus = await this.$d.api.bizs.getFrequentlyUsedBizApps(parameters, [], quiet)
        if (place !== this.place || !isInTurn()) return true
        this.updateKnown(place, { menus: menus.slice(0, 16).map(this.withPicture) })
        this.failed = false
        return true
      } catch {
        if (place === this.place) this.failed = true
        return false
      }
    },
  },
})
