/*
 * Lists the rows for pages under /pages/im, most of them with a custom navigation style. Each
 * path, with /src before it and .vue after it, becomes the key under which the page's loader is
 * looked up.
 */
import type { RouteEntry } from '@/shell/routes'

/**
 * Capitals count in that lookup: ImChat and addressBook must be spelled as in the file path, or
 * the row opens NoPage instead. Only ImConversation carries the isTabBar and isQuit flags.
 */
export default [
  { path: '/pages/im/components/ImChat/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/im/components/ImChat/video-play', meta: {}, window: { navigationBarTitleText: 'IM' } },
  { path: '/pages/im/components/ImChatSystem/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/im/components/ImConversation/index', meta: { isTabBar: true, isQuit: true }, window: { navigationStyle: 'custom' } },
  { path: '/pages/im/components/addressBook/myAddBook', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/im/components/addressList/companyItemInfo', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/im/components/addressList/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/im/components/card-list/index', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/im/components/chatSettings/chat-item', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/im/components/chatSettings/chat-settings', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/im/components/chatSettings/chat-view', meta: {}, window: { navigationStyle: 'custom' } },
  { path: '/pages/im/components/chatSettings/remove-group', meta: {}, window: { navigationStyle: 'custom' } },
] satisfies RouteEntry[]
