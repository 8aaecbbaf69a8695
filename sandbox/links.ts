import { perWorld, refuse, type World } from './core'

const links = perWorld(() => new Map<string, { url: string; until: number }>())

/** Returns the code of a new short link; with 0 days it never expires. */
export function shorten(world: World, url: string, days = 0): string {
  if (!URL.canParse(url) || !/^https?:/.test(url)) refuse('链接格式错误')
  const code = Math.random().toString(36).slice(2, 8)
  links(world).set(code, { url, until: days ? Date.now() + days * 86_400_000 : Infinity })
  return code
}

export function resolveLink(world: World, code: string): string {
  const link = links(world).get(code)
  return link && link.until > Date.now() ? link.url : refuse('链接已失效')
}
