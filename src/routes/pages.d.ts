/**
 * Types the page list that the route table imports on demand.
 */
declare module 'virtual:pages' {
  import type { PageModule } from '@/shell/routes'
  // Keys are file paths such as /src/pages/visit/list.vue.
  const pages: Record<string, PageModule>
  export default pages
}
