import { reactive } from 'vue'
import { toast } from './notices'

export interface PickedFile {
  file: File
  name: string
  size: number
  /** An address under which the file can be shown while the app runs. */
  path: string
}

function pick(accept: string, multiple: boolean, camera: boolean): Promise<PickedFile[]> {
  return new Promise((resolve, reject) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple })
    if (camera) input.setAttribute('capture', 'environment')
    input.style.display = 'none'
    document.body.append(input)
    const end = () => input.remove()
    input.onchange = () => {
      end()
      resolve([...(input.files ?? [])].map((file) => ({ file, name: file.name, size: file.size, path: URL.createObjectURL(file) })))
    }
    input.oncancel = () => {
      end()
      reject({ errMsg: 'choose:fail cancel' })
    }
    input.click()
  })
}

/** The device's own picker lets the user take as many as he likes. */
function upTo(count: number, unit: string, picked: PickedFile[]): PickedFile[] {
  const over = picked.length - count
  if (over > 0) toast(`最多还能选 ${count} ${unit}，后面 ${over} ${unit}没有添加`)
  return picked.slice(0, count)
}

const onlyCamera = (sources?: string[]) => sources?.length === 1 && sources[0] === 'camera'

/** Pictures from the camera or the album; rejects when the user cancels. */
export async function chooseImage({ count = 9, sourceType }: { count?: number; sourceType?: string[] } = {}): Promise<PickedFile[]> {
  return upTo(count, '张', await pick('image/*', count > 1 && !onlyCamera(sourceType), onlyCamera(sourceType)))
}

/** A video from the camera or the album. What was recorded longer than `maxDuration` seconds is refused, as no browser ends a recording. */
export async function chooseVideo({ sourceType, maxDuration = Infinity }: { sourceType?: string[]; maxDuration?: number } = {}) {
  const [video] = await pick('video/*', false, onlyCamera(sourceType))
  if (onlyCamera(sourceType) && (await lengthOf(video!.path)) > maxDuration + 1) {
    toast(`视频最长 ${maxDuration} 秒，请重新拍摄`)
    throw { errMsg: 'chooseVideo:fail too long' }
  }
  return video!
}

/** The size of a picture in pixels; nothing for one that the browser can't read. */
export function sizeOf(path: string): Promise<{ width: number; height: number }> {
  return new Promise((done) => {
    const picture = new Image()
    picture.onload = picture.onerror = () => done({ width: picture.naturalWidth, height: picture.naturalHeight })
    picture.src = path
  })
}

/** Of a video or a recording, in seconds; 0 for one that the browser can't read. */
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
  return upTo(count, '个', await pick(accept, count > 1, false))
}

/** The same picture in fewer bytes; quality from 0 to 1. One that does not get smaller, or is no photo, stays as it is. */
export async function compressImage(file: File, quality = 0.8): Promise<File> {
  if (!/^image\/(jpeg|png|webp|heic)$/.test(file.type)) return file
  const bitmap = await createImageBitmap(file).catch(() => undefined)
  if (!bitmap) return file
  const scale = Math.min(1, 2560 / Math.max(bitmap.width, bitmap.height))
  const canvas = Object.assign(document.createElement('canvas'), { width: bitmap.width * scale, height: bitmap.height * scale })
  const context = canvas.getContext('2d')!
  context.fillStyle = 'white'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(bitmap, 0, 0, canvas.width, canvas.height)
  bitmap.close()
  const small = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/jpeg', quality))
  if (!small || small.size >= file.size) return file
  return new File([small], file.name.replace(/(\.\w+)?$/, '.jpg'), { type: small.type, lastModified: file.lastModified })
}

/** The pictures that lie over all pages now; `ImageViewer.vue` draws them. */
export const preview = reactive({ urls: [] as string[], current: 0, isVideo: false, close: () => {} })

/** Shows pictures over the whole screen, beginning with one of them; ends when they are closed. */
export function previewImage(urls: string[], current: string | number = 0): Promise<void> {
  preview.close()
  if (!urls.length) return Promise.resolve()
  preview.urls = urls
  preview.isVideo = false
  preview.current = Math.max(0, typeof current === 'number' ? current : urls.indexOf(current))
  return new Promise((closed) => {
    preview.close = () => {
      preview.urls = []
      closed()
    }
  })
}

/** Plays a video over the whole screen. */
export function previewVideo(url: string): Promise<void> {
  const closed = previewImage([url])
  preview.isVideo = true
  return closed
}
