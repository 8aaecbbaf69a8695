import { openSettings } from './device'
import { sources, type MediaKind } from './media'
import { toast, dialog, hideLoading, showLoading } from './notices'
import { pages } from './pages'
import type { SmallerPhoto } from './photo-worker'
import { isNative, onAppState, system } from './system'

export interface PickedFile {
  file: File
  name: string
  size: number
  /** A blob address of the file, valid while the app runs. */
  path: string
  /** The address of a thumbnail. */
  thumb?: string
}

const cancelled = { errMsg: 'choose:fail cancel' }

/** Browsers also let the user choose other types, and don't know the type of some photos. */
const isAccepted = ({ type }: File, accept: string) =>
  !type || accept.split(',').some((kind) => !kind.endsWith('/*') || type.startsWith(kind.slice(0, -1)))

function pick(accept: string, multiple: boolean, camera: boolean): Promise<PickedFile[]> {
  return new Promise((resolve, reject) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple })
    if (camera) input.setAttribute('capture', 'environment')
    input.style.display = 'none'
    document.body.append(input)
    let hasLeftApp = false
    const stop = onAppState((active) => (hasLeftApp ||= !active))
    const end = () => {
      stop()
      input.remove()
    }
    input.onchange = () => {
      end()
      const chosen = [...(input.files ?? [])]
      const acceptedFiles = chosen.filter((file) => isAccepted(file, accept))
      if (acceptedFiles.length < chosen.length)
        toast(`只能添加${accept.includes('image') ? '图片' : ''}${accept.includes('video') ? '视频' : ''}`)
      const nonEmptyFiles = acceptedFiles.filter(({ size }) => size > 0)
      if (nonEmptyFiles.length < acceptedFiles.length) toast(`「${acceptedFiles.find(({ size }) => !size)!.name}」是空文件，没有添加`)
      if (!nonEmptyFiles.length) return reject(cancelled)
      // Rendering many photos takes a while: this lets the browser handle a tap first.
      setTimeout(() => resolve(nonEmptyFiles.map((file) => ({ file, name: file.name, size: file.size, path: URL.createObjectURL(file) }))))
    }
    input.oncancel = () => {
      end()
      reject(cancelled)
      // The app stayed in front: the phone didn't allow the camera.
      if (camera && isNative && !hasLeftApp) void explainRefusal()
    }
    input.click()
  })
}

async function explainRefusal(): Promise<void> {
  const isConfirmed = await dialog({ content: '没有相机权限，无法拍摄。请在设置中允许使用相机。', confirmText: '去设置' })
  if (isConfirmed) await openSettings('app')
}

/** The device's own picker doesn't limit the number of files. */
function limitCount(count: number, unit: string, picked: PickedFile[], refusal = ''): PickedFile[] {
  const excessCount = picked.length - count
  const excessText = excessCount > 0 ? `最多还能选 ${count} ${unit}，后面 ${excessCount} ${unit}没有添加` : ''
  toast([refusal, excessText].filter(Boolean).join('；'))
  return picked.slice(0, count)
}

const onlyCamera = (sources?: string[]) => sources?.length === 1 && sources[0] === 'camera'

/**
 * What to take with the camera, if anything. Browsers offer the camera beside the files; Android's web view opens only one of them, so
 * there the app asks.
 */
async function chooseCameraKind(kinds: MediaKind[], sourceType?: string[]): Promise<MediaKind | undefined> {
  if (onlyCamera(sourceType)) return kinds[0]
  if (!isNative || system.platform !== 'android' || sourceType?.includes('camera') === false) return undefined
  const source = await new Promise<MediaKind | 'album' | undefined>((resolve) =>
    Object.assign(sources, { page: pages.stack.at(-1), isOpen: true, kinds, resolve }),
  )
  if (!source) throw cancelled
  return source === 'album' ? undefined : source
}

/** The first bytes of JPEG, PNG, GIF and WebP, which every browser displays. Names and types of photos are often wrong. */
const commonImageStart = /^(\xFF\xD8\xFF|\x89PNG|GIF8|RIFF.{4}WEBP)/s

async function canBeShown({ file, path }: PickedFile): Promise<boolean> {
  const start = await file
    .slice(0, 12)
    .arrayBuffer()
    .catch(() => undefined)
  // An unreadable file fails in its upload, where it can be retried.
  return !start || commonImageStart.test(String.fromCharCode(...new Uint8Array(start))) || (await sizeOf(path)).width > 0
}

interface ImageChoice {
  count?: number
  sourceType?: string[]
  /** Called with the change in the number of photos being read, which takes a while from a cloud. */
  onReading?: (more: number) => void
}

/** Pictures from the camera or the album, without those that this browser can't show; rejects if the user cancels. */
export async function chooseImage({ count = 9, sourceType, onReading }: ImageChoice = {}): Promise<PickedFile[]> {
  const cameraKind = await chooseCameraKind(['image'], sourceType)
  const picked = await pick('image/*', count > 1 && !cameraKind, Boolean(cameraKind))
  const readingCount = Math.min(picked.length, count)
  onReading?.(readingCount)
  const areShown = await Promise.all(picked.map(canBeShown))
  onReading?.(-readingCount)
  const shown = picked.filter((_, index) => areShown[index])
  const rejectedNames = picked.filter((_, index) => !areShown[index]).map(({ name }) => name)
  // Dozens of names would push the rest of the message off the screen.
  const names = `「${rejectedNames.slice(0, 9).join('、')}」${rejectedNames.length > 9 ? `等 ${rejectedNames.length} 张` : ''}`
  return limitCount(count, '张', shown, rejectedNames.length ? `${names}无法显示，请改选 JPG 图片或它的截图` : '')
}

/** A single picture, for a place that shows nothing until it has been read: the overlay prevents other actions until then. */
export async function choosePhoto(): Promise<PickedFile | undefined> {
  let overlayTimer: ReturnType<typeof setTimeout> | undefined
  const onReading = (more: number) => {
    clearTimeout(overlayTimer)
    // Most photos are read at once: the overlay would only flash.
    if (more > 0) overlayTimer = setTimeout(showLoading, 200, '上传中')
    else hideLoading()
  }
  return (await chooseImage({ count: 1, onReading }).catch(() => []))[0]
}

/** A video from the camera or the album. A recording longer than `maxDuration` seconds is refused, because browsers can't limit it. */
export async function chooseVideo({ sourceType, maxDuration = Infinity }: { sourceType?: string[]; maxDuration?: number } = {}) {
  const cameraKind = await chooseCameraKind(['video'], sourceType)
  const [video] = await pick('video/*', false, Boolean(cameraKind))
  if (cameraKind && (await lengthOf(video!.path)) > maxDuration + 1) {
    toast(`视频最长 ${maxDuration} 秒，请重新拍摄`)
    throw { errMsg: 'chooseVideo:fail too long' }
  }
  return video!
}

export async function chooseMedia(count: number): Promise<PickedFile[]> {
  const cameraKind = await chooseCameraKind(['image', 'video'])
  return limitCount(
    count,
    '个',
    await pick(cameraKind ? `${cameraKind}/*` : 'image/*,video/*', count > 1 && !cameraKind, Boolean(cameraKind)),
  )
}

/** The size of a picture in pixels; 0 × 0 if the browser can't read it. */
export function sizeOf(path: string): Promise<{ width: number; height: number }> {
  return new Promise((done) => {
    const picture = new Image()
    picture.onload = picture.onerror = () => done({ width: picture.naturalWidth, height: picture.naturalHeight })
    picture.src = path
  })
}

/** The length of a video or recording in seconds; 0 if the browser can't read it. */
export function lengthOf(path: string): Promise<number> {
  return new Promise((done) => {
    const video = document.createElement('video')
    video.preload = 'metadata'
    video.onloadedmetadata = () => done(video.duration)
    video.onerror = () => done(0)
    video.src = path
  })
}

export async function chooseFile({ count = 1, accept = '' }: { count?: number; accept?: string } = {}): Promise<PickedFile[]> {
  return limitCount(count, '个', await pick(accept, count > 1, false))
}

/** Files from another app, such as a cloud, may be unavailable. */
export const canBeRead = (file: File): Promise<boolean> =>
  file
    .slice(0, 1)
    .arrayBuffer()
    .then(Boolean, () => false)

let worker: Worker | undefined
/** One photo at a time, because each needs about 50 MB of memory. */
let lastCompression: Promise<SmallerPhoto | undefined> = Promise.resolve(undefined)

/** Returns nothing if the file isn't a photo or doesn't get smaller. */
async function shrink(file: File, quality: number): Promise<{ file: File; thumb: Blob } | undefined> {
  const isPhoto = /^image\/(jpeg|png|webp|heic)$/.test(file.type) && 'OffscreenCanvas' in window
  lastCompression = lastCompression.then(
    () =>
      new Promise((done) => {
        // Other files wait for their turn too, behind the photos that were chosen before them.
        if (!isPhoto) return done(undefined)
        worker ??= new Worker(new URL('./photo-worker.ts', import.meta.url), { type: 'module' })
        worker.onmessage = ({ data }) => done(data)
        // The worker's code may have failed to load; the next photo loads it again.
        worker.onerror = () => {
          worker = undefined
          done(undefined)
        }
        worker.postMessage({ file, quality })
      }),
  )
  const { photo, thumb } = (await lastCompression) ?? {}
  if (!photo || !thumb || photo.size >= file.size) return undefined
  return { file: new File([photo], file.name.replace(/(\.\w+)?$/, '.jpg'), { type: photo.type, lastModified: file.lastModified }), thumb }
}

/** Compresses a picture if possible; `quality` from 0 to 1. */
export async function compressImage(file: File, quality = 0.8): Promise<File> {
  return (await shrink(file, quality))?.file ?? file
}

/** Compresses a chosen picture; the page then shows the compressed one. */
export async function compressPickedImage(picked: PickedFile, quality = 0.8): Promise<PickedFile> {
  const small = await shrink(picked.file, quality)
  if (!small) return picked
  URL.revokeObjectURL(picked.path)
  const [path, thumb] = [small.file, small.thumb].map((it) => URL.createObjectURL(it)) as [string, string]
  return { file: small.file, name: picked.name, size: small.file.size, path, thumb }
}
