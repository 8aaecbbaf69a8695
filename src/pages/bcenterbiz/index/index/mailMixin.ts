import { defineComponent } from 'vue'
import { quiet } from '@/http/endpoints'
import { frequentAppsMixin } from '@/static/mixins/frequentAppsMixin'
import type { Tile } from './app-grid.vue'

/** The mail tile, with the number of unread mails, for enterprises that have mail. */
export const mailMixin = defineComponent({
  mixins: [frequentAppsMixin],
  data: () => ({ unread: { place: '', count: 0 } }),
  computed: {
    mailTile(): Tile[] {
      if (!this.known.hasMail) return []
      const num = this.unread.place === this.place ? this.unread.count : 0
      return [{ id: 'mail', showName: '邮件管理', icon: 'youxiang', num }]
    },
  },
  methods: {
    async loadMail() {
      const { place } = this
      const { uniqueCode: systemid, id } = this.vCurrentUnit
      if (!this.vJWT || !systemid) return
      const { bizs, mail } = this.$d.api
      try {
        const tree = await bizs.getMenu({ bindtype: 'GrantBind', systemid }, [], quiet)
        const hasMail = tree.some(({ name }) => name === '企业邮件')
        if (place !== this.place) return
        this.updateKnown(place, { hasMail })
        if (!hasMail) return
        const count = await mail.getCornerMark({}, [id], quiet)
        this.unread = { place, count: count ?? 0 }
      } catch {
        // without a response the tiles stay as they are
      }
    },
  },
})
