/** The drawing as a picture, a quarter turn to the left: what ran down the screen runs from left to right. */
export async function turned(drawing: HTMLCanvasElement): Promise<File> {
  const canvas = Object.assign(document.createElement('canvas'), { width: drawing.height, height: drawing.width })
  const context = canvas.getContext('2d')!
  context.translate(0, drawing.width)
  context.rotate(-Math.PI / 2)
  context.drawImage(drawing, 0, 0)
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/png'))
  return new File([blob!], 'signature.png', { type: 'image/png' })
}
