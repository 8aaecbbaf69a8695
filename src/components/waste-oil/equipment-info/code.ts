/** The id in the code of a drum, an address whose first query pair is `qrcodeId`; nothing for any other text. */
export function codeIdOf(scanned: string): string | undefined {
  let text: string
  try {
    text = decodeURIComponent(scanned)
  } catch {
    return undefined
  }
  const query = text.split('?')[1]?.trim().replace(/^[#&]/, '') ?? ''
  const [name, id = ''] = query.split('&')[0]!.split('=')
  // With a slash it would name another address of the server.
  return name === 'qrcodeId' && !/[\\/]/.test(id) ? id : undefined
}
