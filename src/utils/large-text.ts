import { textScale } from '@/shell/device'
import { dialog, toast } from '@/shell/notices'
import { pages } from '@/shell/pages'
import { storage } from '@/shell/storage'
import type { Store } from '@/store'
import { waitForHome } from './until-home'
import { currentIndexUrl } from './modes'

const key = 'careModeOffered'

/**
 * Offers the large-text mode once if the phone has large text, when the user is logged in and on a tab page: without a login, this mode has
 * no tabs.
 */
export async function offerLargeTextMode(store: Store): Promise<void> {
  const isLarge = (await textScale()) > 1.14
  if (!isLarge || storage.get(key) || store.vMode !== 'default') return
  await waitForHome(store)
  const accepted = await dialog({ content: '手机的字体较大，是否将APP切换到"关怀模式"？', confirmText: '切换', cancelText: '暂不切换' })
  storage.set(key, true)
  if (!accepted) return toast('以后可以在“设置”的“模式切换”中打开')
  store.vModeChange({ value: 'large' })
  await pages.switchTab(currentIndexUrl())
}
