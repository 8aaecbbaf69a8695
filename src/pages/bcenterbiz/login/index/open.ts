import type { Page } from '@/shell/page'
import { pages } from '@/shell/pages'

const address = '/pages/bcenterbiz/login/index/index'

/** The next page after the login, if the user doesn't return to the page below. */
export interface NextPage {
  url: string
  params?: Record<string, unknown>
  /** Going back without a login opens the next page ("out"), does nothing ("notOut"), or returns to the page below ("back"). */
  from?: 'out' | 'notOut' | 'back'
}

/** Opens the login page. */
export const logIn = (next?: NextPage) => pages.open(address, next && { routeAfterLogin: next })

/** The login page is directly above this page. */
export const isBelowLogin = (page: Page) => pages.stack[pages.stack.indexOf(page) + 1]?.route === address.slice(1)

/** The login for the chat, which is shown again afterwards. */
export const logInForChat = () => pages.open(address, { fromPage: 'IM' })
