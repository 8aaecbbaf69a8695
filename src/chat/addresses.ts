import { dEnv } from '@/edition'

const space = /^\/space\/[\w-]+$/

/** Where a file of a message lies. What others write there leads to our file space or to a safe address, else nowhere. */
export function addressOf(url: unknown): string {
  if (typeof url !== 'string') return ''
  const isOurs = url.startsWith(`${dEnv.BASE_URL}/`)
  const path = isOurs ? url.slice(dEnv.BASE_URL.length) : url
  if (space.test(path)) return dEnv.BASE_URL + path
  return !isOurs && /^https:\/\/[^/]/.test(url) ? url : ''
}
