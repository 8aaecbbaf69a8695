/** The id in the QR code of a drum, an address whose first query parameter is `qrcodeId`; undefined for other texts. */
export function codeIdOf(scanned: string): string | undefined {
  let text: string
  try {
    text = decodeURIComponent(scanned)
  } catch {
    return undefined
  }
  const query = text.split('?')[1]?.trim().replace(/^[#&]/, '') ?? ''
  const [name, id = ''] = query.split('&')[0]!.split('=')
  // A slash would change the path of the request.
  return name === 'qrcodeId' && !/[\\/]/.test(id) ? id : undefined
}
