import { defineComponent } from 'vue'

/** The way into waste-oil collection. */
export const wasteOilRouteMixin = defineComponent({
  methods: {
    toWasteOilModel() {
      void this.$pages.open('/pages/waste-oil/tabs/my-index/index')
    },
  },
})
