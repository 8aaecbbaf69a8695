/*
 * Holds one row outside /pages; its file is
 * /src/corvex-ui/components/d-avatar-cropper/d-avatar-cropper.vue.
 */
import type { RouteEntry } from '@/shell/routes'

export default [
  {
    path: '/corvex-ui/components/d-avatar-cropper/d-avatar-cropper',
    meta: {},
    window: { navigationBarTitleText: '头像裁剪', navigationBarBackgroundColor: '#000000', navigationBarTextStyle: 'white' },
  },
] satisfies RouteEntry[]
