import { defineComponent } from 'vue'
import { factoryMenu } from '@/utils/models'

/** The way into outsourced manufacturing, as a customer or as a factory. */
export const factoryRouteMixin = defineComponent({
  methods: {
    toFactoryModel(menuId: string) {
      void this.$pages.open(menuId === factoryMenu ? '/pages/trading/server-index/index' : '/pages/trading/custom-index/index')
    },
  },
})
