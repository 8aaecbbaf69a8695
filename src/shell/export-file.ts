import { registerPlugin } from '@capacitor/core'
import { FileViewer } from '@capacitor/file-viewer'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { Share } from '@capacitor/share'
import { needsNewTap } from './device'
import { safeFileName, displayableTypes, withFileExtension } from './files'
import { previewImage } from './media'
import { dialog } from './notices'
import { writePhoneFile } from './phone-files'
import { isNative, system } from './system'

/** Saves a file for the user: as a browser download, or in the phone's documents. */
export async function exportFile(file: Blob, name: string): Promise<void> {
  const fileName = safeFileName(name, 'file')
  if (isNative) return void (await writePhoneFile(Directory.Documents, fileName, file))
  const link = Object.assign(document.createElement('a'), { href: URL.createObjectURL(file), download: fileName })
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}

/** No app on the phone can open the file. */
export class NoViewer extends Error {
  constructor(readonly path: string) {
    super()
  }
}

/**
 * UTF-8 or GB 18030, which PCs in China write: the one with fewer unreadable characters. Checks only the text from the first non-ASCII
 * character on.
 */
async function charsetOf(text: Blob): Promise<string> {
  const bytes = new Uint8Array(await text.arrayBuffer())
  const start = bytes.findIndex((byte) => byte > 127)
  const sample = bytes.subarray(Math.max(0, start), start + 100_000)
  // As a stream, it ignores a character that is cut off at the end.
  const count = (charset: string, sign = '\uFFFD') => new TextDecoder(charset).decode(sample, { stream: true }).split(sign).length - 1
  // Logs may contain the replacement character itself, as these three bytes.
  return count('gb18030') < count('utf-8') - count('latin1', 'ï¿½') ? 'gb18030' : 'utf-8'
}

/** Opens a file with an app of the phone; rejects if there is none. A browser shows the file, or downloads it if showing it isn't safe. */
export async function openFile(file: Blob, name: string): Promise<void> {
  const fileName = withFileExtension(safeFileName(name, 'file'), file)
  if (isNative) {
    const path = await writePhoneFile(Directory.Cache, `open/${fileName}`, file)
    return FileViewer.openDocumentFromLocalPath({ path }).catch(() => {
      throw new NoViewer(path)
    })
  }
  const type = displayableTypes[fileName.split('.').at(-1)!.toLowerCase()]
  if (!type) return exportFile(file, fileName)
  const charset = type === 'text/plain' ? `;charset=${await charsetOf(file)}` : ''
  const address = URL.createObjectURL(new Blob([file], { type: type + charset }))
  const revokeAddress = () => URL.revokeObjectURL(address)
  if (type.startsWith('image/')) return void previewImage([address]).then(revokeAddress)
  setTimeout(revokeAddress, 600_000)
  // iPhones open no window right after a response, but from a timer, for some time after the tap.
  await new Promise((done) => setTimeout(done))
  const open = () => window.open(address, '_blank')
  if (open()) return
  if (needsNewTap() && (!(await dialog({ content: '链接已准备好', confirmText: '打开' })) || open())) return
  await exportFile(file, fileName)
}

interface AlbumPlugin {
  save(picture: { uri: string; name: string; type: string }): Promise<void>
}

const album = registerPlugin<AlbumPlugin>('Album')

/** Saves a picture in the phone's album; browsers and iPhones save it as a file. */
export async function saveToAlbum(file: Blob, name: string): Promise<void> {
  const fileName = safeFileName(name, 'picture')
  if (!isNative || system.platform === 'ios') return exportFile(file, fileName)
  const fileLocation = { directory: Directory.Cache, path: `album/${fileName}` }
  const uri = await writePhoneFile(fileLocation.directory, fileLocation.path, file)
  try {
    // The plug-in accepts only images.
    await album.save({ uri, name: fileName, type: file.type.startsWith('image/') ? file.type : 'image/jpeg' })
  } finally {
    void Filesystem.deleteFile(fileLocation).catch(() => {})
  }
}

/** Closing the share sheet isn't a failure. */
const isShared = (sharing: Promise<unknown>): Promise<boolean> =>
  sharing.then(
    () => true,
    ({ name, message }: Error) => name === 'AbortError' || /cancel/i.test(message),
  )

/** Shares a picture with the system's share sheet; `false` if there is none or it doesn't open. */
export async function sharePicture(file: Blob, name: string): Promise<boolean> {
  const fileName = safeFileName(name, 'picture')
  if (isNative) {
    const uri = await writePhoneFile(Directory.Cache, `shared/${fileName}`, file)
    return isShared(Share.share({ files: [uri] }))
  }
  const shareData = { files: [new File([file], fileName, { type: file.type })] }
  return Boolean(navigator.canShare?.(shareData)) && isShared(navigator.share(shareData))
}
