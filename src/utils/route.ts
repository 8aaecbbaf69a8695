/*
 * Translates a path or an options object into the matching call of `pages`; each kind of
 * navigation has a short and a long name.
 */
import { pages } from '@/shell/pages'

interface RouteOptions {
  url?: string
  type?: 'to' | 'navigateTo' | 'redirect' | 'redirectTo' | 'tab' | 'switchTab' | 'back' | 'navigateBack' | 'launch' | 'reLaunch'
  params?: object
  delta?: number
}

/** Opens a page by its path, or navigates as the options say. */
export function route(to: string | RouteOptions, parameters?: object): ReturnType<typeof pages.open> | undefined {
  // `params` in the options win over the second argument, which applies only if they are
  // undefined.
  const { url = '', type = 'to', params = parameters, delta = 1 }: RouteOptions = typeof to === 'string' ? { url: to } : to
  const query = params as Record<string, unknown> | undefined
  switch (type) {
    case 'back':
    case 'navigateBack':
      // Going back ignores `url` and `params`; the caller gets nothing to await.
      pages.back('code', delta)
      return undefined
    case 'redirect':
    case 'redirectTo':
      return pages.redirect(url, query)
    case 'tab':
    case 'switchTab':
      // A tab gets no parameters.
      return pages.switchTab(url)
    case 'launch':
    case 'reLaunch':
      return pages.relaunch(url, query)
    default:
      return pages.open(url, query)
  }
}
