declare module 'virtual:pages' {
  import type { PageModule } from '@/shell/routes'
  const pages: Record<string, PageModule>
  export default pages
}

declare module 'virtual:closed-pages' {
  const paths: string[]
  export default paths
}
