import { defineComponent } from 'vue'
import { quiet } from '@/http/endpoints'
import { getImgByCache } from '@/utils/images'
import { openService } from '../../service/detail/open'
import type { LargeTile } from './content-item.vue'

/** The services in the large-text mode: the factory market, then recommendations. */
export const servicesMixin = defineComponent({
  data: () => ({
    /** Undefined before the first response. */
    services: undefined as LargeTile[] | undefined,
    servicesFailed: false,
  }),
  methods: {
    async loadServices() {
      const entries = await this.$d.api.others.getQuickAreaSetting({}, [], quiet).catch(() => undefined)
      this.servicesFailed = !entries
      if (!entries) return
      const services = entries.filter(({ type }) => type === 'SERVICE').slice(0, 6)
      this.services = [
        { id: 'factory', name: '栖梭云集', icon: '/static/img/factory.svg' },
        ...services.map(({ ext2, name, showName, icon }) => ({ id: ext2, name: showName || name, icon: getImgByCache(icon, this) })),
        { id: 'all', name: '更多服务', icon: 'target' },
      ]
    },
    async openService(id: string) {
      const service = await this.$d.api.service.getServiceById({}, [id]).catch(() => undefined)
      if (service) openService(service)
    },
  },
})
