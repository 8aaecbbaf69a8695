import { pages } from '@/shell/pages'

/** Shows a requirement of the user with the providers that were asked. */
export const showRequirement = (id: string) => pages.open('/pages/bcenterbiz/mine/my-requirement-info/index', { id })
