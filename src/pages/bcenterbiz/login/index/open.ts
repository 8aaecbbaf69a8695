import { pages } from '@/shell/pages'

const address = '/pages/bcenterbiz/login/index/index'

/** Where a login leads that doesn't simply return to the page below. */
export interface NextPage {
  url: string
  params?: Record<string, unknown>
  /** Whoever goes back without a login gets there all the same ("out"), can't go back ("notOut"), or returns to the page below. */
  from?: 'out' | 'notOut' | 'back'
}

/** Lets the user log in. */
export const logIn = (next?: NextPage) => pages.open(address, next && { routeAfterLogin: next })

/** From the chat, which shows again afterwards. */
export const logInForChat = () => pages.open(address, { fromPage: 'IM' })
