import { saveToAlbum } from '@/shell/hand-over'
import { download } from '@/shell/transfer'

/** Saves a picture in full size; tells whether it lies on the device now. */
export async function savePicture(address: string): Promise<boolean> {
  const url = address.split('?')[0]!
  try {
    const { statusCode, file } = await download({ url })
    if (statusCode !== 200) return false
    const type = file.type.match(/^image\/(\w+)/)?.[1] ?? 'jpeg'
    await saveToAlbum(file, `${url.split('/').at(-1)}.${type === 'jpeg' ? 'jpg' : type}`)
    return true
  } catch {
    return false
  }
}
