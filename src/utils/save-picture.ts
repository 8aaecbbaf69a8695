import { saveToAlbum } from '@/shell/export-file'
import { isNative } from '@/shell/system'
import { fetchPicture } from './images'
import { wholePicture } from './space'

/** In a browser, the page can't find out whether the file was saved. */
export const pictureSaved = isNative ? '图片已保存到相册' : '图片已开始下载'

/** Saves a picture in full size; returns whether that succeeded. */
export async function savePicture(address: string): Promise<boolean> {
  try {
    const file = await fetchPicture(wholePicture(address))
    const type = file.type.match(/^image\/(\w+)/)?.[1] ?? 'jpeg'
    await saveToAlbum(file, `${address.split('?')[0]!.split('/').at(-1)}.${type === 'jpeg' ? 'jpg' : type}`)
    return true
  } catch {
    return false
  }
}
