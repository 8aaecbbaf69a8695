import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { isNative } from './system'

const cacheName = 'saved-files'
const folder = '/saved-files/'

/** The last part of a name that came from somebody else, without anything a path could be made of. */
export function safeFileName(name: string, fallback: string): string {
  const last = name.split(/[\\/]/).at(-1) ?? ''
  // oxlint-disable-next-line no-control-regex
  const clean = last.replace(/[\u0000-\u001f\u007f<>:"|?*]/g, '').trim()
  return /^\.*$/.test(clean) ? fallback : clean
}

const asBase64 = async (file: Blob): Promise<string> => {
  const bytes = new Uint8Array(await file.arrayBuffer())
  let text = ''
  for (let i = 0; i < bytes.length; i += 0x8000) text += String.fromCharCode(...bytes.subarray(i, i + 0x8000))
  return btoa(text)
}

/** In a browser a service worker answers the addresses of saved files, also after a restart. */
async function ready(): Promise<void> {
  if (!('serviceWorker' in navigator) || !('caches' in window)) throw new Error('此浏览器不能保存文件')
  await navigator.serviceWorker.register('/saved-files.js')
  await navigator.serviceWorker.ready
}

/** Keeps a file; the answer is an address that a picture can show, now and after a restart. */
export async function saveFile(file: Blob, name = 'file'): Promise<string> {
  const path = `${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8)}/${safeFileName(name, 'file')}`
  if (isNative) {
    const data = await asBase64(file)
    const { uri } = await Filesystem.writeFile({ path: `saved/${path}`, data, directory: Directory.Data, recursive: true })
    return Capacitor.convertFileSrc(uri)
  }
  await ready()
  const address = folder + encodeURI(path)
  const headers = { 'content-type': file.type || 'application/octet-stream', 'content-security-policy': 'sandbox' }
  await (await caches.open(cacheName)).put(address, new Response(file, { headers }))
  return address
}

/** A saved file, or nothing when it is gone. */
export async function readSavedFile(address: string): Promise<Blob | undefined> {
  if (isNative) return (await fetch(address).catch(() => undefined))?.blob()
  return (await (await caches.open(cacheName)).match(address))?.blob()
}

export async function removeSavedFile(address: string): Promise<void> {
  if (!isNative) await (await caches.open(cacheName)).delete(address)
  else {
    const path = decodeURI(address).split('/saved/')[1]
    if (path) await Filesystem.deleteFile({ path: `saved/${path}`, directory: Directory.Data }).catch(() => {})
  }
}

/** Hands a file to the user: the browser saves it, a phone keeps it among the documents. */
export async function exportFile(file: Blob, name: string): Promise<void> {
  const fileName = safeFileName(name, 'file')
  if (isNative) {
    await Filesystem.writeFile({ path: fileName, data: await asBase64(file), directory: Directory.Documents, recursive: true })
    return
  }
  const link = Object.assign(document.createElement('a'), { href: URL.createObjectURL(file), download: fileName })
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}
