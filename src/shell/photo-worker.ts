/** Makes photos smaller beside the page, which stays quick meanwhile. */
onmessage = async ({ data: { file, quality } }: MessageEvent<{ file: File; quality: number }>) => {
  postMessage(await shrink(file, quality).catch(() => undefined))
}

/** What is sent, and what a tile shows. */
export interface SmallerPhoto {
  photo: Blob
  thumb: Blob
}

async function shrink(file: File, quality: number): Promise<SmallerPhoto> {
  const taken = await createImageBitmap(file)
  const whole = draw(taken, 2560)
  taken.close()
  const [photo, thumb] = await Promise.all([whole, draw(whole, 600)].map((it) => it.convertToBlob({ type: 'image/jpeg', quality })))
  return { photo: photo!, thumb: thumb! }
}

function draw(picture: ImageBitmap | OffscreenCanvas, longestSide: number): OffscreenCanvas {
  const scale = Math.min(1, longestSide / Math.max(picture.width, picture.height))
  const canvas = new OffscreenCanvas(picture.width * scale, picture.height * scale)
  const context = canvas.getContext('2d')!
  context.fillStyle = 'white'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas
}
