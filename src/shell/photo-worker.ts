/** Compresses photos in a worker, so that the page stays responsive. */
onmessage = async ({ data: { file, quality } }: MessageEvent<{ file: File; quality: number }>) => {
  postMessage(await shrink(file, quality).catch(() => undefined))
}

/** The picture to upload, and its thumbnail. */
export interface SmallerPhoto {
  photo: Blob
  thumb: Blob
}

/** Pixels. Some phones render a larger picture blank, without an error. */
const maxPixels = 16_000_000

async function shrink(file: File, quality: number): Promise<SmallerPhoto | undefined> {
  const bitmap = await createImageBitmap(file)
  const isTooLarge = bitmap.width * bitmap.height * scaleTo(2560, bitmap) ** 2 > maxPixels
  const canvas = isTooLarge ? undefined : draw(bitmap, 2560)
  bitmap.close()
  if (!canvas) return undefined
  const [photo, thumb] = await Promise.all([canvas, draw(canvas, 600)].map((it) => it.convertToBlob({ type: 'image/jpeg', quality })))
  return { photo: photo!, thumb: thumb! }
}

/** Keeps long screenshots readable: their shorter side gets as many pixels as that of a 16:9 photo. */
const scaleTo = (longestSide: number, { width, height }: { width: number; height: number }): number =>
  Math.min(1, longestSide / Math.min(Math.max(width, height), (Math.min(width, height) * 16) / 9))

function draw(picture: ImageBitmap | OffscreenCanvas, longestSide: number): OffscreenCanvas {
  const scale = scaleTo(longestSide, picture)
  const canvas = new OffscreenCanvas(picture.width * scale, picture.height * scale)
  const context = canvas.getContext('2d')!
  context.fillStyle = 'white'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas
}
