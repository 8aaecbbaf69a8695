import { saveToAlbum } from '@/shell/hand-over'
import { download } from '@/shell/transfer'
import { wholePicture } from './space'

/** Saves a picture in full size; tells whether it lies on the device now. */
export async function savePicture(address: string): Promise<boolean> {
  try {
    const { statusCode, file } = await download({ url: wholePicture(address) })
    if (statusCode !== 200 || /^(application\/pdf|text\/)/.test(file.type)) return false
    const type = file.type.match(/^image\/(\w+)/)?.[1] ?? 'jpeg'
    await saveToAlbum(file, `${address.split('?')[0]!.split('/').at(-1)}.${type === 'jpeg' ? 'jpg' : type}`)
    return true
  } catch {
    return false
  }
}
