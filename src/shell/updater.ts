import { openOutside } from './device'
import { dialog } from './notices'
import { isNative } from './system'
import { isTestBuild } from './test-build'

/** "forcibly": the app can't be used without it; "solicit": the user may decline; "silent": no dialog. */
export type UpdateType = 'forcibly' | 'solicit' | 'silent'

export interface AppUpdate {
  downloadUrl: string
  updateType: UpdateType
  versionCode: string | number
  versionName: string
  versionInfo: string
}

let isOffered = false

/** Offers a new version. The phone's own installer checks its signature; in a browser there is nothing to install. */
export async function offerUpdate({ downloadUrl, updateType, versionInfo }: AppUpdate): Promise<void> {
  if (!(isNative || isTestBuild) || isOffered || updateType === 'silent' || !downloadUrl.startsWith('https://')) return
  isOffered = true
  const isForced = updateType === 'forcibly'
  do {
    const accepted = await dialog({
      title: '发现新版本',
      content: versionInfo,
      confirmText: '立即更新',
      cancelText: '以后再说',
      showCancel: !isForced,
    })
    if (accepted) await openOutside(downloadUrl)
  } while (isForced)
  isOffered = false
}
