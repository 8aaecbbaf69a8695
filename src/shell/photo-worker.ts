/** Makes photos smaller beside the page, which stays quick meanwhile. */
onmessage = async ({ data: { file, quality } }: MessageEvent<{ file: File; quality: number }>) => {
  postMessage(await smaller(file, quality).catch(() => undefined))
}

async function smaller(file: File, quality: number): Promise<Blob> {
  const photo = await createImageBitmap(file)
  const scale = Math.min(1, 2560 / Math.max(photo.width, photo.height))
  const canvas = new OffscreenCanvas(photo.width * scale, photo.height * scale)
  const context = canvas.getContext('2d')!
  context.fillStyle = 'white'
  context.fillRect(0, 0, canvas.width, canvas.height)
  context.drawImage(photo, 0, 0, canvas.width, canvas.height)
  photo.close()
  return canvas.convertToBlob({ type: 'image/jpeg', quality })
}
