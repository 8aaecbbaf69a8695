import { Filesystem, type Directory } from '@capacitor/filesystem'

/** Bytes per message to the plug-in: a longer one would freeze the page. */
const pieceSize = 1 << 20

export const asBase64 = (file: Blob): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result).split(',')[1] ?? '')
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(file)
  })

/** Writes a file into one of the phone's folders and returns its URI; a failure deletes the incomplete file. */
export async function writePhoneFile(directory: Directory, path: string, file: Blob, signal?: AbortSignal): Promise<string> {
  const { uri } = await Filesystem.writeFile({ directory, path, data: await asBase64(file.slice(0, pieceSize)), recursive: true })
  try {
    for (let at = pieceSize; at < file.size; at += pieceSize) {
      signal?.throwIfAborted()
      await Filesystem.appendFile({ directory, path, data: await asBase64(file.slice(at, at + pieceSize)) })
    }
    return uri
  } catch (failure) {
    await Filesystem.deleteFile({ directory, path }).catch(() => {})
    throw failure
  }
}
